/*
 * Runs the live editor on real elements and checks what it reports, which nodes it keeps and where
 * the caret stands. `open` fills the shared `live` and `reported`, so it comes first in each test;
 * `type` then edits as a person would, while `live.load` brings text from outside. After each test
 * the last editor is destroyed and the page emptied.
 */
import {
  $getRoot,
  $getSelection,
  $isRangeSelection,
  DELETE_CHARACTER_COMMAND,
  UNDO_COMMAND,
} from 'lexical'
import { afterEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { liveMarkdownEditor, type LiveMarkdownEditor } from './live-editor.ts'
import { $documentText, $insertLines, $selectAt } from './lines.ts'

let live: LiveMarkdownEditor
let reported: string[]

function open(text: string, isReadOnly = false): void {
  reported = []
  // The root needs a parent: without one the editor has neither cell fields nor a window of drawn
  // lines.
  const host = document.body.appendChild(document.createElement('div'))
  const root = host.appendChild(document.createElement('div'))
  const fail = (error: Error) => {
    throw error
  }
  live = liveMarkdownEditor(
    root,
    (changed) => reported.push(changed),
    fail,
    () => 'en-US',
    { readOnly: () => isReadOnly },
  )
  live.load(text)
  live.editor.setEditable(true)
}

function type(line: number, column: number, text: string): void {
  const change = () => {
    $selectAt({ line, column })
    $insertLines(text)
  }
  // A discrete update is committed at once, so `reported` can be checked on the next line.
  live.editor.update(change, { discrete: true })
}

const read = <Value>($read: () => Value) => live.editor.getEditorState().read($read)
const keys = () => read(() => $getRoot().getChildrenKeys())

afterEach(() => {
  live.destroy()
  document.body.replaceChildren()
})

test('reports edits in the line endings of the text', () => {
  open('one\r\ntwo')
  expect(reported).toEqual([])
  type(0, 3, '!\n')
  expect(reported).toEqual(['one!\r\n\r\ntwo'])
  // A text without line breaks leaves the ending as it was, so the break typed next is still \r\n.
  live.load('alone')
  type(0, 5, '\n')
  expect(reported.at(-1)).toBe('alone\r\n')
  live.load('one\ntwo')
  type(1, 0, '\r\n')
  expect(reported.at(-1)).toBe('one\n\ntwo')
})

test('leaves every line break that nobody edits as it is', () => {
  open('one\ntwo\r\nthree\r\nfour\nfive\r\n')
  type(2, 5, '!\nmore')
  expect(reported).toEqual(['one\ntwo\r\nthree!\nmore\r\nfour\nfive\r\n'])
  type(0, 0, 'A')
  expect(reported.at(-1)).toBe('Aone\ntwo\r\nthree!\nmore\r\nfour\nfive\r\n')
})

test('keeps the lines that a new text leaves as they were', () => {
  open('one\ntwo\nthree\nfour')
  const before = keys()
  live.load('one\ntwo\n3\nfour')
  const after = keys()
  // Only the line that differs gets a new node; an unchanged key means the same node.
  expect(after.map((key, line) => key === before[line])).toEqual([true, true, false, true])
})

test('undoes what was written here, and nothing past a new text', async () => {
  open('one')
  type(0, 3, '!')
  // This equals what was just reported, so the load is ignored and the undo history survives.
  // Loading `other` below starts the history afresh.
  live.load('one!')
  live.editor.dispatchCommand(UNDO_COMMAND)
  await nextTick()
  expect(reported.at(-1)).toBe('one')
  type(0, 3, '?')
  live.load('other')
  live.editor.dispatchCommand(UNDO_COMMAND)
  await nextTick()
  expect(read($documentText)).toBe('other')
})

test('deletes nothing before the start of the text', () => {
  open(' \none')
  live.editor.update(() => $selectAt({ line: 0, column: 0 }), { discrete: true })
  live.editor.dispatchCommand(DELETE_CHARACTER_COMMAND, true)
  expect(read($documentText)).toBe(' \none')
})

test.each([
  ['before it', 'new\none\ntwo', [2, 1]],
  ['in its line', 'one\n+two', [1, 2]],
  ['behind it', 'one\ntwo!', [1, 1]],
  ['around it', 'one', [0, 3]],
])('keeps the caret at its place when others write %s', (_where, text, place) => {
  open('one\ntwo')
  live.editor.update(() => $selectAt({ line: 1, column: 1 }), { discrete: true })
  live.load(text)
  const caret = read(() => {
    const selection = $getSelection()
    if (!$isRangeSelection(selection)) return undefined
    const { focus } = selection
    return [focus.getNode().getTopLevelElementOrThrow().getIndexWithinParent(), focus.offset]
  })
  expect(caret).toEqual(place)
})

test('draws all of a long text that is only read, for the browser to copy', () => {
  // This makes 2999 lines, far beyond the 400 up to which everything is drawn anyway.
  const text = Array<string>(1500).fill('a').join('\n\n')
  const far = () => live.editor.getRootElement()!.querySelectorAll('[data-state=far]').length
  open(text, true)
  expect(far()).toBe(0)
  // The clean-up after a test reaches only the editor opened last, so the first is destroyed here.
  live.destroy()
  open(text)
  expect(far()).toBeGreaterThan(1000)
})
