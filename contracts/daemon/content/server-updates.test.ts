/*
 * Checks how answers from servers of differing ages are read. An unreadable state becomes
 * undefined, whereas an unreadable review or apply answer throws. The shared `review` fixture
 * holds just the fields the parser returns, so it serves as both input and expected result.
 */
import { expect, it } from 'vitest'
import {
  parseServerUpdateApplied,
  parseServerUpdateReview,
  parseServerUpdateState,
  remoteCompatibility,
} from './server-updates.ts'

// These rows depend on `REMOTE_PROTOCOL` being 5 and must move with it. A protocol that is not a
// whole number from 1 up counts as 1, so 5.5 means an outdated server, not an outdated client.
it.each<[unknown, string]>([
  [{ protocol: 5 }, 'ok'],
  [{ protocol: 6 }, 'client-outdated'],
  [{ protocol: 0 }, 'server-outdated'],
  [{ protocol: 5.5 }, 'server-outdated'],
  [{ protocol: '5' }, 'server-outdated'],
  [{}, 'server-outdated'],
  [null, 'server-outdated'],
])('compares the interface of %j', (status, answer) => {
  expect(remoteCompatibility(status)).toBe(answer)
})

it('reads a state, leaving out what this device does not know', () => {
  const state = { phase: 'waiting', channel: 'beta', version: '1.2.0' }
  const known = { available: '1.3.0', checkedAt: '2027-01-01T00:00:00Z' }
  expect(parseServerUpdateState({ ...state, ...known, blocked: 'weather', later: 1 })).toEqual({
    ...state,
    ...known,
  })
  // Phase, channel and version are required, so one bad value discards the whole state; a version
  // may have 80 units at most.
  const unreadable = [{ version: 'a'.repeat(81) }, { phase: 'resting' }, { channel: 'nightly' }]
  for (const change of unreadable) {
    expect(parseServerUpdateState({ ...state, ...change })).toBeUndefined()
  }
  expect(parseServerUpdateState(undefined)).toBeUndefined()
})

const terminal = { id: 'one', title: '', quiet: true }
const review = {
  instanceId: 'instance',
  version: '1.2.0',
  available: '1.3.0',
  terminals: [terminal],
  agents: 0,
  processes: 2,
  operations: 0,
}

it('keeps of a reviewed terminal what can be shown', () => {
  // The title is cut to 200 units, and `work` is dropped because it lacks a `workId`.
  const given = { ...terminal, title: 'a'.repeat(300), work: { storeId: 'store' } }
  expect(parseServerUpdateReview({ ...review, terminals: [given] }).terminals).toEqual([
    { ...terminal, title: 'a'.repeat(200) },
  ])
})

it.each([
  { agents: 1.5 },
  { operations: -1 },
  { terminals: Array.from({ length: 1025 }, () => terminal) },
  { terminals: [{ ...terminal, quiet: 'yes' }] },
  { instanceId: '' },
])('refuses a review with %j', (change) => {
  const refused = { ...review, ...change }
  const sentence = 'The server answered the update review in another format.'
  // An Error makes `toThrow` compare the whole message, while a string matches a part.
  expect(() => parseServerUpdateReview(refused)).toThrow(new Error(sentence))
  expect(() => parseServerUpdateApplied({ applied: false, review: refused })).toThrow(sentence)
})

it('reads whether an update was applied', () => {
  // Once applied, the review is left out of the result and not even parsed.
  expect(parseServerUpdateApplied({ applied: true, review })).toEqual({ applied: true })
  expect(parseServerUpdateApplied({ applied: false, review })).toEqual({ applied: false, review })
  expect(() => parseServerUpdateApplied({ applied: 'yes' })).toThrow(
    new Error('The server answered the update in another format.'),
  )
})
