/*
 * Checks which backspaces and new text an edit of the field turns into, and when they are held
 * back.
 */
import { expect, test } from 'vitest'
import { KeyboardEdits } from './index.ts'

const DEL = '\x7f'

test.each([
  ['a new letter', 'hel', 'hell', 'l'],
  ['a corrected word', 'helo', 'hello ', `${DEL}lo `],
  ['a deleted letter', 'hello', 'hell', DEL],
  ['a replaced emoji', 'a😀b', 'a🎉b', `${DEL}${DEL}🎉b`],
  ['a shorter start', 'abc', 'xabc', `${DEL.repeat(3)}xabc`],
  ['no change', 'abc', 'abc', ''],
])('%s', (_case, before, after, sent) => {
  const edits = new KeyboardEdits()
  edits.before(before)
  expect(edits.after(after, after)).toBe(sent)
  // The first call used up the remembered text, so a change without a new start sends nothing.
  expect(edits.after(`${after}!`)).toBe('')
})

test('what is put together from several keys is sent when it is finished', () => {
  const edits = new KeyboardEdits()
  edits.before('ls ')
  expect(edits.after('ls に', 'に')).toBe('')
  // The text from before the first key is kept, so the end compares with 'ls '.
  edits.before('ls に')
  expect(edits.after('ls にほ', 'にほ')).toBe('')
  expect(edits.end('ls 日本')).toBe('日本')

  edits.before('')
  edits.after('に', 'に')
  edits.reset()
  expect(edits.end('')).toBe('')
})
