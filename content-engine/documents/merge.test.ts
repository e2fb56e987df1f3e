/*
 * Runs the three-way merge on a table of cases: words stand for blocks, become three documents,
 * and the merged one is read back as words.
 */
import { contentDocument, contentDocumentText } from '@zarvo/contracts/daemon/content/rich-document'
import { expect, test } from 'vitest'
import { mergeDocuments } from './merge.ts'

// Columns are name, base, ours, theirs, expected. In 'deleted by both', theirs removes two blocks
// from index 1 and moves on to 3; ours, ending at 2, must not move back, or c would return.
test.each([
  ['neither changed', 'a b', 'a b', 'a b', 'a b'],
  ['one side changed', 'a b c', 'a b2 c', 'a b c', 'a b2 c'],
  ['different blocks', 'a b c', 'a2 b c', 'a b c2', 'a2 b c2'],
  ['blocks beside each other', 'a b', 'a b2', 'a2 b', 'a2 b2'],
  ['the same block', 'a b c', 'a ours c', 'a theirs c', 'a theirs ours c'],
  ['the same block alike', 'a b', 'a new', 'a new', 'a new'],
  ['added at the same place', 'a b', 'a ours b', 'a theirs b', 'a theirs ours b'],
  ['added before a changed block', 'a b', 'a new b', 'a b2', 'a new b2'],
  ['deleted what the other changed', 'a b c', 'a c', 'a b2 c', 'a b2 c'],
  ['deleted by both', 'a b c', 'a c', 'a', 'a'],
  ['several in place of one', 'a b c', 'a x y c', 'a b2 c', 'a b2 x y c'],
])('%s', (_, base, ours, theirs, expected) => {
  const written = (words: string) => contentDocument(words.replaceAll(' ', '\n'))
  const merged = mergeDocuments(written(base), written(ours), written(theirs))
  expect(contentDocumentText(merged).replaceAll('\n', ' ')).toBe(expected)
})
