/*
 * Drives a title editor through its handle and through Lexical commands, and checks the title and
 * the mentions that it reads back. openTitle sets up the editor with mocked callbacks, loads a
 * value and adds two helpers, edit and type, which commit a change at once and return the title it
 * leaves.
 */
import { $getRoot, FORMAT_TEXT_COMMAND, KEY_ENTER_COMMAND, PASTE_COMMAND } from 'lexical'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createTitleEditor, type TitleValue } from './title-editor.ts'

/**
 * A title keeps a mention of this address, while one of the file below is read back as mere words.
 */
const ITEM = 'zarvo:00000000-0000-4000-8000-000000000001'
const FILE = 'file:///tmp/a.pdf'

function openTitle(value: TitleValue, maxLength = 240) {
  const [onChange, onSubmit] = [vi.fn(), vi.fn()]
  const element = document.createElement('div')
  document.body.append(element)
  const handle = createTitleEditor({
    element,
    editable: true,
    maxLength,
    onChange,
    onSubmit,
    onError(error) {
      throw error
    },
  })
  onTestFinished(() => {
    handle.destroy()
    element.remove()
  })
  handle.load(value)
  const { editor } = handle
  const edit = (change: () => void) => {
    editor.update(change, { discrete: true })
    return handle.read().title
  }
  // The caret is put at the end first, because the cut to the length is made at a caret.
  const type = (text: string) => edit(() => $getRoot().selectEnd().insertText(text))
  return { ...handle, edit, type, onChange, onSubmit }
}

const plain = (title: string): TitleValue => ({ title, titleMentions: [] })

test('mentions are found again where their words stand, and files stay as words', () => {
  // The given starts need not be right: "Plan" is said to be at 9 and is found at 4, and "Gone" is
  // not in the title and is dropped. "Planning" must not be taken for the mention.
  const { read, load, onChange } = openTitle({
    title: 'Ask Plan about a.pdf, and Planning',
    titleMentions: [
      { start: 9, label: 'Plan', href: ITEM, kind: 'page' },
      { start: 15, label: 'a.pdf', href: FILE },
      { start: 0, label: 'Gone', href: ITEM },
    ],
  })
  expect(read()).toEqual({
    title: 'Ask Plan about a.pdf, and Planning',
    titleMentions: [{ start: 4, label: 'Plan', href: ITEM, kind: 'page' }],
  })
  load(plain(''))
  expect(read()).toEqual(plain(''))
  // Loading twice has not called it, since a load is no edit.
  expect(onChange).not.toHaveBeenCalled()
})

test.each([
  ['lines', 'one \r\n\n two\nthree', 'one two three'],
  ['nothing but line breaks', '\n\n', ' '],
])('pasted %s become one line', (_, text, title) => {
  const { editor, edit, read } = openTitle(plain(''))
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', text)
  edit(() => void $getRoot().selectEnd())
  editor.dispatchCommand(PASTE_COMMAND, new ClipboardEvent('paste', { clipboardData }))
  // What a dispatched command changes is committed a moment later; an empty discrete update
  // commits it now.
  edit(() => {})
  expect(read().title).toBe(title)
})

// Nine characters with room for ten: "x" fits, and "y" would make eleven, so one is cut at the
// caret. "ab" at the start makes twelve, and both go again. The emoji counts as two and exceeds by
// one, but is removed whole, which leaves nine.
test('a title never grows over its length, and no emoji is cut in two', () => {
  const { type, edit } = openTitle(plain('123456789'), 10)
  expect(type('x')).toBe('123456789x')
  expect(type('y')).toBe('123456789x')
  expect(edit(() => $getRoot().select(0, 0).insertText('ab'))).toBe('123456789x')
  expect(openTitle(plain('123456789'), 10).type('😀')).toBe('123456789')
})

test('Enter submits, with Shift too, and formats are refused', () => {
  const { editor, read, edit, onSubmit } = openTitle(plain('Plan'))
  // Selects the text, so that the bold command would have something to format.
  edit(() => void $getRoot().select(0, 1))
  editor.dispatchCommand(
    KEY_ENTER_COMMAND,
    new KeyboardEvent('keydown', { key: 'Enter', shiftKey: true }),
  )
  editor.dispatchCommand(FORMAT_TEXT_COMMAND, 'bold')
  edit(() => {})
  expect(onSubmit).toHaveBeenCalledOnce()
  expect(read()).toEqual(plain('Plan'))
  expect(editor.getRootElement()?.querySelector('strong')).toBeNull()
})
