/*
 * Runs the table actions, the table state and the Tab key on editors filled from Markdown, and
 * compares the Markdown, state or DOM that comes out. openTable picks cells by the words in them,
 * and act applies one action and gives back the document's body, so that a case needs just a word
 * or two and the expected text. Updates are discrete, which commits them at once, so the next line
 * can already read the result.
 */
import {
  $createTableSelectionFrom,
  $findCellNode,
  $findTableNode,
  $isTableNode,
} from '@lexical/table'
import { $getRoot, $getSelection, $isRangeSelection, $setSelection, KEY_TAB_COMMAND } from 'lexical'
import { expect, test } from 'vitest'
import { applyTableAction, tableState, type TableAction } from './table-actions.ts'
import { openDocument } from './testing.ts'

/**
 * The middle column alone is centred, which shows whether an alignment stays with its column. The
 * letters are unique, as cells are found by them.
 */
const TABLE = '| a | b | c |\n| --- | :-: | --- |\n| d | e | f |\n| g | h | i |'

/** Opens a table with the cells selected from one word to another. */
function openTable(from: string, to = from, markdown = TABLE) {
  const handle = openDocument(markdown)
  handle.editor.update(
    () => {
      const texts = $getRoot().getAllTextNodes()
      const cellOf = (word: string) => {
        const text = texts.find((node) => node.getTextContent() === word)
        return text && $findCellNode(text)
      }
      const [anchor, focus] = [cellOf(from), cellOf(to)]
      // A word that is not in the table fails here, before an untouched table could be compared.
      if (!anchor || !focus) throw new Error('No such cell.')
      // One word sets a caret, two words select whole cells. The order counts: from "f" to "e"
      // gives a selection that runs backwards.
      if (from === to) anchor.selectStart()
      else {
        const table = $findTableNode(anchor)
        if ($isTableNode(table)) $setSelection($createTableSelectionFrom(table, anchor, focus))
      }
    },
    { discrete: true },
  )
  return handle
}

/**
 * Without a second word the action meets a caret in one cell, and without Markdown it meets TABLE.
 */
function act(action: TableAction, from: string, to?: string, markdown?: string): string {
  const { editor, getContent } = openTable(from, to, markdown)
  editor.update(() => applyTableAction(action), { discrete: true })
  return getContent().body
}

// The cases cover edges as well as plain use. A row above the first becomes the header and has to
// keep the centred column. From "d" to "h" the first row is not selected, yet the alignment of
// columns 0 and 1 changes there. From "a" to "f" the selection spans columns 0 to 2, so deleting
// them takes the table away.
test.each<{ action: TableAction; from: string; to?: string; after: string }>([
  {
    action: 'row-above',
    from: 'a',
    after: '|  |  |  |\n| --- | :-: | --- |\n| a | b | c |\n| d | e | f |\n| g | h | i |',
  },
  {
    action: 'row-below',
    from: 'd',
    after: '| a | b | c |\n| --- | :-: | --- |\n| d | e | f |\n|  |  |  |\n| g | h | i |',
  },
  {
    action: 'column-left',
    from: 'f',
    to: 'e',
    after: '| a |  | b | c |\n| --- | --- | :-: | --- |\n| d |  | e | f |\n| g |  | h | i |',
  },
  {
    action: 'column-right',
    from: 'e',
    to: 'd',
    after: '| a | b |  | c |\n| --- | :-: | --- | --- |\n| d | e |  | f |\n| g | h |  | i |',
  },
  {
    action: 'align-right',
    from: 'd',
    to: 'h',
    after: TABLE.replace('| --- | :-: | --- |', '| --: | --: | --- |'),
  },
  { action: 'align-left', from: 'h', after: TABLE.replace(':-:', '---') },
  {
    action: 'delete-row',
    from: 'd',
    to: 'g',
    after: '| a | b | c |\n| --- | :-: | --- |',
  },
  { action: 'delete-column', from: 'a', to: 'e', after: '| c |\n| --- |\n| f |\n| i |' },
  { action: 'delete-table', from: 'e', after: '' },
  { action: 'delete-column', from: 'a', to: 'f', after: '' },
])('$action with $from to $to', ({ action, from, to, after }) => {
  expect(act(action, from, to)).toBe(after)
})

test('the state tells of the selected cells, and of their columns what they share', () => {
  const state = (from: string, to?: string) => {
    const { editor } = openTable(from, to)
    return editor.getEditorState().read(tableState)
  }
  expect(state('e')).toMatchObject({ header: true, alignment: 'center', rows: 1, columns: 1 })
  // "h" is in row 2 and column 1, "d" in row 1 and column 0: two rows and two columns, though the
  // selection runs backwards. Column 0 is left and column 1 centred, so the next line expects no
  // alignment.
  expect(state('h', 'd')).toMatchObject({ rows: 2, columns: 2 })
  expect(state('h', 'd')).not.toHaveProperty('alignment')
  expect(openDocument('a').editor.getEditorState().read(tableState)).toBeUndefined()
})

test('the header is switched off and on for the whole first row', () => {
  // The caret is in the second row, which shows that the action reaches the first row from
  // elsewhere.
  const { editor } = openTable('e')
  const headers = () => editor.getRootElement()?.querySelectorAll('th').length
  const toggle = () => editor.update(() => applyTableAction('header-row'), { discrete: true })
  expect(headers()).toBe(3)
  toggle()
  expect(headers()).toBe(0)
  toggle()
  expect(headers()).toBe(3)
})

test('deleting the only content leaves a paragraph with the caret in it', () => {
  const { editor } = openTable('a')
  editor.update(() => applyTableAction('delete-table'), { discrete: true })
  const block = editor.getEditorState().read(() => {
    const selection = $getSelection()
    // Gives false when there is no range selection, so a lost caret fails the comparison too.
    return $isRangeSelection(selection) && selection.anchor.getNode().getType()
  })
  expect(block).toBe('paragraph')
})

test('Tab in the last cell goes on in a new row', () => {
  const { editor, getContent } = openTable('i')
  const event = new KeyboardEvent('keydown', { key: 'Tab', cancelable: true })
  editor.dispatchCommand(KEY_TAB_COMMAND, event)
  // The text lands where the caret is, so its place in the first cell of the new row shows that
  // the caret has moved there.
  editor.update(() => $getSelection()?.insertText('new'), { discrete: true })
  expect(event.defaultPrevented).toBe(true)
  expect(getContent().body).toBe(`${TABLE}\n| new |  |  |`)
})
