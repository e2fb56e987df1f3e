/*
 * Exercises the canvas record checks and the file upload check at their limits, with values just
 * inside that must pass and values just outside that must throw a given sentence. Valid base
 * records are spread into each case, so that a refusal comes from the field that the case changes.
 * The accepting tests mostly have no `expect`: these checks throw on bad input, and a throw fails
 * the test.
 */
import { describe, expect, it } from 'vitest'
import {
  canvasCard,
  canvasConnection,
  cardLimits,
  eventReference,
  presentation,
  preset,
  upload,
} from './canvas.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
/**
 * `x` and both sizes sit on limits: a width of 239.5 is refused below, and coordinates end at
 * 100,000 either side in the cases here. The fractional `y` shows that positions need not be
 * whole.
 */
const card = {
  id,
  target: { storeId: id, resourceId: id },
  layout: { x: -100_000, y: 0.5, width: 240, height: 240 },
}
/**
 * Both ends name the same card, and the empty label is valid, whereas an undefined one is refused.
 */
const connection = { id, from: id, to: id, label: '' }
const points = (count: number) => Array.from({ length: count }, () => ({ x: 0, y: 0 }))

describe('canvas records', () => {
  it('accepts the bounds of every record', () => {
    preset('research')
    canvasCard({ ...card, compact: true, compactPosition: { x: 0, y: 0 }, fontSize: 9 })
    presentation({})
    canvasConnection({
      ...connection,
      fromPort: { side: 'top', offset: 0 },
      toPort: { side: 'left', offset: 1 },
      toTarget: { kind: 'mermaid', target: { kind: 'node', diagram: 'class', id: 'A' } },
      waypoints: points(16),
    })
    // Only the YYYY-MM-DD shape counts here: 30 February passes, while `2025-2-3` is refused for
    // its missing zeros.
    eventReference({ storeId: id, resourceId: id, date: '2025-02-30' })
  })

  // Each check is wrapped in a function so that it runs inside `toThrow`; called while the table
  // is built, it would throw before any test started.
  it.each<[string, () => void]>([
    ['Choose a supported canvas preset.', () => preset(undefined)],
    ['Unsupported content fields.', () => canvasCard({ ...card, color: 'red' })],
    ['Content identities must be opaque UUIDs.', () => canvasCard({ ...card, id: 'a' })],
    [
      'Invalid canvas card layout.',
      () => canvasCard({ ...card, layout: { ...card.layout, width: 239.5 } }),
    ],
    [
      'Invalid canvas card layout.',
      () => canvasCard({ ...card, layout: { ...card.layout, x: NaN } }),
    ],
    ['Invalid canvas card presentation.', () => presentation({ compact: 'true' })],
    ['Invalid canvas point.', () => presentation({ compactPosition: { x: 0, y: 100_001 } })],
    ['Invalid Markdown font size.', () => presentation({ fontSize: 8.5 })],
    ['Invalid Markdown font size.', () => presentation({ fontSize: 73 })],
    [
      'Content text must contain 0–240 characters.',
      () => canvasConnection({ ...connection, label: undefined }),
    ],
    [
      'Unsupported canvas content target.',
      () => canvasConnection({ ...connection, toTarget: { kind: 'html', target: {} } }),
    ],
    [
      'A connection supports up to 16 routing points.',
      () => canvasConnection({ ...connection, waypoints: points(17) }),
    ],
    [
      'Invalid canvas connection port.',
      () => canvasConnection({ ...connection, fromPort: { side: 'top', offset: 1.1 } }),
    ],
    [
      'An event note names its event’s day as YYYY-MM-DD.',
      () => eventReference({ storeId: id, resourceId: id, date: '2025-2-3' }),
    ],
  ])('refuses with "%s"', (sentence, check) => {
    expect(check).toThrow(new Error(sentence))
  })

  it('lets only native images be small', () => {
    expect(cardLimits({ kind: 'image' })).toMatchObject({ minWidth: 16, maxWidth: 2000 })
    expect(cardLimits({ kind: 'page' }).minHeight).toBe(240)
  })
})

describe('file uploads', () => {
  const file = (base64: string, mediaType = 'text/plain') => upload({ mediaType, base64 })
  // Base64 length of 16 MiB: 16,777,216 bytes make 5,592,405 groups of three and one byte over, so
  // 5,592,406 groups of four characters.
  const largest = 22_369_624

  it('accepts canonical bytes up to the largest file', () => {
    // The last case is exactly 16 MiB, as its final group holds a single byte and needs two
    // padding signs.
    for (const base64 of ['', 'QQ==', 'QUE=', `${'A'.repeat(largest - 2)}==`]) file(base64)
  })

  // `QR==` and `QUF=` decode to the same bytes as `QQ==` and `QUE=`, but leave non-zero bits
  // unused in the last character, so they are not canonical. A string of `largest` characters
  // without padding has an allowed length yet holds 16,777,218 bytes, two too many; four more
  // characters already fail on length, with the other sentence.
  it.each([
    ['Choose a valid file media type.', 'QQ==', 'text/plain; charset=utf-8'],
    ['File bytes must be base64 (16 MiB maximum).', 'QQ=', 'text/plain'],
    ['File bytes must be base64 (16 MiB maximum).', 'A'.repeat(largest + 4), 'text/plain'],
    ['File bytes must use canonical base64 (16 MiB maximum).', 'QR==', 'text/plain'],
    ['File bytes must use canonical base64 (16 MiB maximum).', 'QUF=', 'text/plain'],
    ['File bytes must use canonical base64 (16 MiB maximum).', 'A'.repeat(largest), 'text/plain'],
  ])('refuses with "%s"', (sentence, base64, mediaType) => {
    expect(() => file(base64, mediaType)).toThrow(new Error(sentence))
  })
})
