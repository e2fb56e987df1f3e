/*
 * Plays short scenes in two windows of one page, without a browser's layout, and checks the text
 * that comes of them. A window learns what the other did only when `hear` is called, so the place
 * of these calls decides which edits happen at the same time. The first table checks that both
 * windows and the document end alike, the second that a caret keeps its place while somebody else
 * edits, and the last test that undo puts it back.
 */
import { $createTableSelectionFrom, $isTableNode } from '@lexical/table'
import {
  $createTabNode,
  $getRoot,
  $setSelection,
  INSERT_PARAGRAPH_COMMAND,
  UNDO_COMMAND,
} from 'lexical'
import { expect, onTestFinished, test } from 'vitest'
import { $chooseBlock } from './blocks.ts'
import { $tableRows } from './tables.ts'
import { savedPage, SharedWindow } from './shared-windows.ts'

function openWindows(markdown: string): [SharedWindow, SharedWindow] {
  const saved = savedPage(markdown)
  const windows: [SharedWindow, SharedWindow] = [
    new SharedWindow(saved, 1),
    new SharedWindow(saved, 2),
  ]
  // Registered with the test, so that the windows leave the page even when an expectation fails.
  onTestFinished(() => windows.forEach((window) => window.close()))
  return windows
}

/** Puts the caret behind some words. */
function click(window: SharedWindow, words: string): void {
  window.change(() => {
    const text = $getRoot()
      .getAllTextNodes()
      .find((node) => node.getTextContent().includes(words))
    // Offsets count from the start of the text: for "second" in "First second third." this is 6 +
    // 6 = 12. The words have to stand within one text node to be found.
    const end = (text?.getTextContent().indexOf(words) ?? 0) + words.length
    text?.select(end, end)
  })
}

/** Deletes some words, as a step of its own. */
function erase(window: SharedWindow, words: string): void {
  click(window, words)
  window.select((selection) => {
    // The click left both ends behind the words, and moving the anchor back selects them. For
    // "cde" in "abcdef" the caret is at 5 and the anchor goes to 2, which leaves "abf".
    selection.anchor.offset -= words.length
    selection.removeText()
  })
  window.pause()
}

const enter = (window: SharedWindow) => window.command(INSERT_PARAGRAPH_COMMAND, undefined)
const undo = (window: SharedWindow) => window.command(UNDO_COMMAND, undefined)

/**
 * The first window is the one that acts, which in the second table is the one without the watched
 * caret.
 */
type Scene = (one: SharedWindow, other: SharedWindow) => Promise<void>

test.each<[name: string, act: Scene, before: string, after: string]>([
  [
    'what two people type into lists that they begin at one place',
    async (one, other) => {
      // Both begin a list in the same empty page before they hear of each other. The lists must
      // stay two, and each must go on growing by its own items.
      await one.type('- one')
      await other.type('- other')
      one.hear(other)
      other.hear(one)
      await enter(one)
      await one.type('more')
      await enter(other)
      await other.type('even more')
    },
    '',
    '- one\n- more\n\n- other\n- even more',
  ],
  [
    'what undo brings back in its order',
    async (one) => {
      // The text goes from "abcdef" to "abf", back, to "abc" and into a list. The last two undos
      // take back the list and then the second deletion.
      erase(one, 'cde')
      await undo(one)
      erase(one, 'def')
      one.change(() => $chooseBlock('bullet'))
      await undo(one)
      await undo(one)
    },
    'abcdef',
    'abcdef',
  ],
  [
    'what is typed after somebody deleted the cells that were selected',
    async (one, other) => {
      one.change(() => {
        const table = $getRoot().getLastChild()
        // All the cells, from the heading "a" to "b", so that nothing of the selection is left
        // once the table is gone.
        const cells = $isTableNode(table) ? $tableRows(table).flat() : []
        const [first, last] = [cells.at(0), cells.at(-1)]
        if ($isTableNode(table) && first && last) {
          $setSelection($createTableSelectionFrom(table, first, last))
        }
      })
      other.change(() => $getRoot().getLastChild()?.remove())
      one.hear(other)
      // Typing needs a caret, which must have come to stand behind "Words" when the selected cells
      // went away.
      await one.type('!')
    },
    'Words\n\n| a |\n| --- |\n| b |',
    'Words!',
  ],
  [
    'what one types where the other sets a tab',
    async (one, other) => {
      // Neither hears of the other before both have written behind "Words". The tab and the
      // letters must both survive.
      one.select((selection) => selection.insertNodes([$createTabNode()]))
      await other.type('ab')
    },
    '| a |\n| --- |\n| b |\n\nWords',
    '| a |\n| --- |\n| b |\n\nWords\tab',
  ],
])('%s is in both windows and in the document', async (_, act, before, after) => {
  const [one, other] = openWindows(before)
  await act(one, other)
  // Only what was not heard yet is taken in, so a scene may have exchanged some of it already.
  other.hear(one)
  one.hear(other)
  expect(other.content).toEqual(one.content)
  expect(one.saved).toEqual(one.content)
  // Checking one window is enough here, as the other was found equal to it above.
  expect(one.content.body).toBe(after)
})

/** What the other window does to the line "First second third." while the caret is behind "second". */
test.each<[name: string, act: Scene, after: string]>([
  [
    'writes before it',
    async (other) => {
      click(other, 'First')
      await other.type('ly')
    },
    'Firstly second! third.',
  ],
  [
    'splits its line',
    async (other) => {
      click(other, 'First ')
      await enter(other)
    },
    'First \n\nsecond! third.',
  ],
  [
    'makes a heading of it',
    async (other) => other.change(() => $chooseBlock('h1')),
    '# First second! third.',
  ],
  [
    'makes a list of it',
    async (other) => other.change(() => $chooseBlock('bullet')),
    '- First second! third.',
  ],
])('the caret stays behind its word when somebody else %s', async (_, act, after) => {
  const [one, other] = openWindows('First second third.')
  click(one, 'second')
  // The windows change places: the scene acts in the other one, while the caret waits in the
  // first.
  await act(other, one)
  one.hear(other)
  // The caret is not set again after hearing, so the place of this sign shows where it went.
  await one.type('!')
  other.hear(one)
  expect(one.content.body).toBe(after)
  expect(other.content).toEqual(one.content)
})

test.each(['- ', '1. ', '# ', '> '])(
  'undo brings the caret back behind "%s", whatever was typed into the block since',
  async (sign) => {
    const [window] = openWindows('Above\n\nHere')
    // The caret goes before "Here", so that the block has text behind what is typed.
    window.change(() => void $getRoot().getAllTextNodes().at(-1)?.select(0, 0))
    await window.type(`${sign}item`)
    // One undo takes back "item" and what the sign made of the block. For "- " this leaves the
    // plain text "- Here" with the caret at 2, and the "x" makes "- xHere" of it.
    await undo(window)
    await window.type('x')
    expect(window.editor.read(() => $getRoot().getTextContent())).toBe(`Above\n\n${sign}xHere`)
  },
)
