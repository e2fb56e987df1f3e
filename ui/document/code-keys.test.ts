/*
 * Presses Tab in a fenced code block over a given selection and compares the Markdown written
 * afterwards.
 */
import { $isCodeNode } from '@lexical/code'
import { $getRoot, $getSelection, $isRangeSelection, $isTextNode, KEY_TAB_COMMAND } from 'lexical'
import { expect, test } from 'vitest'
import { openDocument } from './testing.ts'

// In the fourth case `c` starts at 9, just where the selection ends, so only the lines at 0 and 3
// are outdented.
test.each([
  ['a\nb\n\nc', 0, 3, false, '\ta\n\tb\n\nc'],
  ['a\nb', 0, 2, false, '\ta\nb'],
  ['a b', 2, 3, false, 'a \t'],
  ['\ta\n    b\nc', 1, 9, true, 'a\nb\nc'],
  ['x\n  a', 4, 4, true, 'x\na'],
])('code %j selected from %i to %i, with Shift %o', (code, from, to, shiftKey, indented) => {
  const { editor, getContent } = openDocument(`\`\`\`\n${code}\n\`\`\``)
  const $select = () => {
    const block = $getRoot().getFirstChild()
    const texts = $isCodeNode(block) ? block.getChildren().filter($isTextNode) : []
    // Selecting a text first makes sure that there is a range selection whose ends can be moved.
    const selection = (texts[0]?.select(), $getSelection())
    for (const [point, offset] of [
      ['anchor', from],
      ['focus', to],
    ] as const) {
      // Offsets count through all texts of the block; one on a boundary belongs to the end of the
      // earlier text.
      let left = offset
      const text = texts.find((each) => {
        if (left <= each.getTextContentSize()) return true
        left -= each.getTextContentSize()
        return false
      })
      if (text && $isRangeSelection(selection)) selection[point].set(text.getKey(), left, 'text')
    }
  }
  editor.update($select, { discrete: true })
  const key = new KeyboardEvent('keydown', { key: 'Tab', shiftKey, cancelable: true })
  editor.dispatchCommand(KEY_TAB_COMMAND, key)
  expect(key.defaultPrevented).toBe(true)
  // An empty discrete update commits what the command left pending, before the content is read.
  editor.update(() => {}, { discrete: true })
  expect(getContent().body).toBe(`\`\`\`\n${indented}\n\`\`\``)
})
