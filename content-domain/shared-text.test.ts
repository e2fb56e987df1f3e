/*
 * Checks that applyTextDiff turns one text into another through a single Yjs change event that
 * carries the caller's origin.
 */
import { expect, test } from 'vitest'
import { Doc } from 'yjs'
import { applyTextDiff, TEXT_ROOT } from './shared-text.ts'

// The last two rows share half a surrogate pair, first the high unit and then the low, yet the
// whole emoji has to be replaced.
test.each([
  ['aa', 'aaa', [{ retain: 2 }, { insert: 'a' }]],
  ['abc', '', [{ delete: 3 }]],
  ['one two', 'one three two', [{ retain: 5 }, { insert: 'hree t' }]],
  ['a😀', 'a😁', [{ retain: 1 }, { delete: 2 }, { insert: '😁' }]],
  ['\u{1f600}b', '\u{1fa00}b', [{ delete: 2 }, { insert: '\u{1fa00}' }]],
])('%j becomes %j by one replacement', (before, after, delta) => {
  const text = new Doc().getText(TEXT_ROOT)
  text.insert(0, before)
  const seen: unknown[] = []
  text.observe((event, { origin }) => seen.push([origin, event.delta]))
  applyTextDiff(text, after, 'typing')
  expect(text.toString()).toBe(after)
  expect(seen).toEqual([['typing', delta]])
  // Equal text returns before a transaction starts, so no second event arrives.
  applyTextDiff(text, after, 'typing')
  expect(seen).toHaveLength(1)
})
