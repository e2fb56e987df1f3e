/*
 * Follows one text through useTypedText on a fake clock, so that typing can be stopped halfway.
 * Time adds up from step to step, and an effect scope stands in for a component.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useTypedText } from './index.ts'

beforeEach(() => {
  vi.useFakeTimers()
})

afterEach(() => {
  vi.useRealTimers()
})

async function change(action: () => void, passed: number) {
  action()
  // The watcher runs here and requests its first frame before the clock moves.
  await nextTick()
  vi.advanceTimersByTime(passed)
}

it('types a change out after a calm moment, and shows everything else at once', async () => {
  const text = ref('New chat')
  const subject = ref('a')
  const scope = effectScope()
  const shown = scope.run(() => useTypedText(() => text.value, { subject: () => subject.value }))!

  await change(() => (text.value = 'Too soon'), 0)
  expect(shown.text.value).toBe('Too soon')

  vi.advanceTimersByTime(1000)
  // Ten characters take 320 ms, so 160 ms show about five; the emoji counts as two in length.
  await change(() => (text.value = 'Ten 🌿 long'), 160)
  expect(shown.typing.value).toBe(true)
  expect(shown.text.value.length).toBeGreaterThan(2)
  expect(shown.text.value.length).toBeLessThan(9)
  vi.advanceTimersByTime(220)
  expect(shown.text.value).toBe('Ten 🌿 long')
  expect(shown.typing.value).toBe(true)
  vi.advanceTimersByTime(900)
  expect(shown.typing.value).toBe(false)

  vi.advanceTimersByTime(1000)
  await change(() => {
    text.value = 'Another chat'
    subject.value = 'b'
  }, 0)
  expect(shown.text.value).toBe('Another chat')

  vi.advanceTimersByTime(1000)
  await change(() => (text.value = 'Interrupted by the next'), 100)
  // Only 100 ms after the last change, this one shows at once and cancels the running typing.
  await change(() => (text.value = 'The next'), 0)
  expect(shown.text.value).toBe('The next')
  expect(shown.typing.value).toBe(false)
  scope.stop()
})
