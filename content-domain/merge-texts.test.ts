/*
 * Merges two edits of one base; where both insert at the same place, the first edit's words come
 * first.
 */
import { expect, test } from 'vitest'
import { mergeTexts } from './merge-texts.ts'

test.each([
  ['a c', 'a b c', 'a c d', 'a b c d'],
  ['one two', 'two', 'one two!', 'two!'],
  ['a', 'a one', 'a two', 'a one two'],
  ['にほ', '日本', 'oにほ', 'o日本'],
  ['same', 'same', 'other', 'other'],
])('%j changed to %j and to %j is %j', (base, one, other, merged) => {
  expect(mergeTexts(base, one, other)).toBe(merged)
})
