/*
 * Feeds hand-made clipboards to the two readers of plain text and checks which of them claims it.
 * A refusal is `undefined` in both, and a richer format beside the text mostly decides it.
 */
import { expect, test } from 'vitest'
import { markdownPasteText, tabSeparatedRows } from './clipboard-text.ts'

function clipboard(data: Record<string, string>): DataTransfer {
  const transfer = new DataTransfer()
  for (const [type, text] of Object.entries(data)) transfer.setData(type, text)
  return transfer
}

// In the unclosed case the quoted part runs to the end of the text, so `"d` gives `d`. With
// `a\tb\nc` the first row sets a width of 2, the second has 1 cell, and the whole text is refused.
test.each([
  [
    'two by two',
    'a\tb\r\nc\td\r\n',
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  ],
  [
    'tabs, lines and quotes in a quoted cell',
    'a\t"b\tc\nd ""e"""\nf\tg',
    [
      ['a', 'b\tc\nd "e"'],
      ['f', 'g'],
    ],
  ],
  [
    'a quote within a cell',
    'a\tb"c\n5" pipe\td',
    [
      ['a', 'b"c'],
      ['5" pipe', 'd'],
    ],
  ],
  [
    'empty cells',
    '\t\na\t',
    [
      ['', ''],
      ['a', ''],
    ],
  ],
  [
    'a quote that nobody closed',
    'a\tb\nc\t"d',
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  ],
  ['one line', 'a\tb', undefined],
  ['lines of unequal length', 'a\tb\nc', undefined],
  ['no tabs', 'a\nb', undefined],
])('rows of %s', (_, text, rows) => {
  expect(tabSeparatedRows(clipboard({ 'text/plain': text }))).toEqual(rows)
})

test('a table that comes in a richer form is not read from its text', () => {
  expect(
    tabSeparatedRows(clipboard({ 'text/plain': 'a\tb\nc\td', 'text/html': '<b>a</b>' })),
  ).toBeUndefined()
})

// The code editor's note outranks HTML: with mode `markdown` the text counts although `text/html`
// is there too. A note that is not JSON counts as another language.
test.each([
  ['plain text', {}, true],
  ['text of a web page', { 'text/html': '<h1>a</h1>' }, false],
  ['a copy from an editor like this', { 'application/x-lexical-editor': '{}' }, false],
  [
    'Markdown from a code editor',
    { 'text/html': 'x', 'vscode-editor-data': '{"mode":"markdown"}' },
    true,
  ],
  ['a program from a code editor', { 'vscode-editor-data': '{"mode":"rust"}' }, false],
  ['an unreadable note', { 'vscode-editor-data': 'mode' }, false],
])('%s may be Markdown: %o', (_, others, isText) => {
  const text = markdownPasteText(clipboard({ 'text/plain': '# a', ...others }))
  expect(text).toBe(isText ? '# a' : undefined)
})
