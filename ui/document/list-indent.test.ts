/*
 * Presses Tab and Shift+Tab in small Markdown lists and compares the Markdown that comes back.
 * Every case goes through one helper, which opens a document, selects from one word to another,
 * sends the key and answers the new body and whether the key was taken. A case that gives no
 * result of its own expects its Markdown back unchanged, with the key taken all the same.
 */
import { $getRoot, KEY_TAB_COMMAND, type TextNode } from 'lexical'
import { expect, test } from 'vitest'
import { openDocument } from './testing.ts'

/** Presses Tab with everything selected from one word to another, and answers the new document. */
function press(markdown: string, from: string, to: string, shiftKey = false) {
  const { editor, getContent } = openDocument(markdown)
  // Without `cancelable`, `preventDefault` would do nothing and `defaultPrevented` would stay
  // false.
  const event = new KeyboardEvent('keydown', { key: 'Tab', shiftKey, cancelable: true })
  editor.update(
    () => {
      const texts = $getRoot().getAllTextNodes()
      // A word has to be the whole text of its node, and the first match wins, so the words of a
      // case must differ.
      const find = (word: string) =>
        texts.find((node) => node.getTextContent() === word) as TextNode
      // The anchor stays at offset 0 of the first word and only the focus moves, to offset 1 of
      // the last. As the words have one letter, 'b' to 'd' covers both of them whole.
      find(from).select(0, 0).focus.set(find(to).getKey(), 1, 'text')
    },
    { discrete: true },
  )
  editor.dispatchCommand(KEY_TAB_COMMAND, event)
  // The command's changes may still be pending here; an empty discrete update commits them before
  // the content is read.
  editor.update(() => {}, { discrete: true })
  return { body: getContent().body, taken: event.defaultPrevented }
}

const outline = (...lines: string[]) => lines.join('\n')

test.each([
  {
    name: 'an item takes its sub-items along',
    markdown: outline('- a', '- b', '    - c'),
    keys: ['b', 'b'],
    after: outline('- a', '    - b', '        - c'),
  },
  {
    name: 'an item joins the sub-items before it',
    markdown: outline('- a', '    - b', '- c'),
    keys: ['c', 'c'],
    after: outline('- a', '    - b', '    - c'),
  },
  {
    name: 'selected items move together, sub-items once',
    markdown: outline('- a', '- b', '    - c', '- d'),
    keys: ['b', 'd'],
    after: outline('- a', '    - b', '        - c', '    - d'),
  },
  { name: 'the first item stays', markdown: outline('- a', '- b'), keys: ['a', 'a'] },
  {
    name: 'what follows an item that moves out goes below it',
    markdown: outline('- a', '    - b', '    - c', '    - d'),
    keys: ['c', 'c'],
    shift: true,
    after: outline('- a', '    - b', '- c', '    - d'),
  },
  {
    name: 'an only sub-item leaves nothing behind',
    markdown: outline('1. a', '    1. b'),
    keys: ['b', 'b'],
    shift: true,
    after: outline('1. a', '2. b'),
  },
  { name: 'a top item stays', markdown: outline('- a', '- b'), keys: ['b', 'b'], shift: true },
])('$name', ({ markdown, keys: [from = '', to = ''], shift, after = markdown }) => {
  expect(press(markdown, from, to, shift)).toEqual({ body: after, taken: true })
})

test('a selection that reaches out of the list leaves Tab to others', () => {
  const markdown = outline('- a', '- b', '', 'c')
  // The paragraph 'c' has no list item above it, which is enough to drop 'b' from the move as
  // well.
  expect(press(markdown, 'b', 'c')).toEqual({ body: markdown, taken: false })
})
