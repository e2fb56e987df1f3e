/*
 * Holds `usageEvent` to its two outcomes: a fitting event comes back equal to what was given, and
 * anything else throws a sentence naming the fault.
 */
import { expect, test } from 'vitest'
import { usageEvent } from './usage-events.ts'

test('events of the catalog pass as they are given', () => {
  expect(usageEvent('app_opened')).toEqual({ name: 'app_opened', properties: {} })
  const added = { name: 'file_added', properties: { files: 1000, kind: 'pdf' } }
  // 1000 is the highest count that `files` takes; the table below refuses 1001.
  expect(usageEvent(added.name, added.properties)).toEqual(added)
})

// The `toString` rows cover names that plain objects inherit, which only an own-property lookup
// refuses.
test.each([
  ['toString', undefined, 'Unknown usage event.'],
  ['app_opened', [], 'Usage properties must be an object.'],
  ['app_opened', { title: 'Diary' }, 'app_opened has no property title.'],
  ['app_opened', { toString: true }, 'app_opened has no property toString.'],
  ['file_added', { files: 1001 }, 'file_added.files is out of range.'],
  ['file_added', { files: 2.5 }, 'file_added.files is out of range.'],
  ['file_added', { kind: 'video' }, 'file_added.kind is out of range.'],
  [
    'agent_session_started',
    { provider: 'Codex' },
    'agent_session_started.provider is out of range.',
  ],
])('%s with %j is refused', (name, properties, sentence) => {
  expect(() => usageEvent(name, properties)).toThrow(sentence)
})
