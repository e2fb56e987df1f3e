/*
 * Pins down the plain-text table helpers: how a line splits into cells, which lines count as rows
 * or delimiters, and how cells are escaped, measured and written. The small helpers run on literal
 * strings first, then formatTable, which builds on them, runs on whole tables.
 */
import { expect, test } from 'vitest'
import { markdownTable } from './markdown-table.ts'

const {
  escapeTableCell,
  formatTable,
  isTableDelimiter,
  isTableRow,
  tableAlignment,
  tableCells,
  tableCellSpans,
  tableDelimiter,
  tableTextWidth,
} = markdownTable

// In these literals `\\|` is one backslash and an escaped pipe, while `\\\\|` is an escaped
// backslash, after which the pipe parts cells again.
test.each([
  ['| a | b |', ['a', 'b']],
  ['a | b', ['a', 'b']],
  ['  | a | b', ['a', 'b']],
  ['a \\| b | c', ['a \\| b', 'c']],
  ['a \\\\| b', ['a \\\\', 'b']],
  ['|', ['']],
  ['||', ['']],
  ['a', ['a']],
  ['  ', []],
])('%j has the cells %j', (line, cells) => {
  expect(tableCells(line)).toEqual(cells)
})

test('a cell tells where it lies, and an empty one where a caret goes', () => {
  // An empty cell puts its caret at start + 1, capped at end: 7 to 10 gives 8, and the cell
  // without width stays at 11.
  expect(tableCellSpans(' | ab |   ||')).toEqual([
    { start: 2, end: 6, from: 3, to: 5 },
    { start: 7, end: 10, from: 8, to: 8 },
    { start: 11, end: 11, from: 11, to: 11 },
  ])
})

test('an escaped pipe makes no row', () => {
  expect([isTableRow('a | b'), isTableRow('a \\| b'), isTableRow('')]).toEqual([true, false, false])
})

test.each([
  ['| --- | :-: |', true],
  ['---', true],
  ['| - | |', false],
  ['| a- |', false],
  ['', false],
])('%j as a delimiter row: %s', (line, expected) => {
  expect(isTableDelimiter(line)).toBe(expected)
})

test.each([
  [':--', 'left', 2, ':--'],
  ['--:', 'right', 5, '----:'],
  [':-:', 'center', 2, ':-:'],
  ['---', '', 4, '----'],
  [':', 'left', 3, ':--'],
] as const)('%s declares the alignment %j', (cell, alignment, width, delimiter) => {
  expect(tableAlignment(cell)).toBe(alignment)
  // Colons count towards the width, and widths below three are raised: 2 still gives `:--`.
  expect(tableDelimiter(alignment, width)).toBe(delimiter)
})

// In the last case the backslash stands before a line break, which `.` does not match, so the pipe
// after it still gets its own.
test.each([
  ['a|b', 'a\\|b'],
  ['a\\|b', 'a\\|b'],
  ['a\\\\|b', 'a\\\\\\|b'],
  ['a\\\n|b', 'a\\\n\\|b'],
])('%j is written into a cell as %j', (text, escaped) => {
  expect(escapeTableCell(text)).toBe(escaped)
})

test.each([
  ['añ', 2],
  ['e\u0301', 1],
  ['表', 2],
  ['👩‍👩‍👧', 2],
  ['🇧🇷', 1],
])('%s is as wide as %i letters', (text, width) => {
  expect(tableTextWidth(text)).toBe(width)
})

test('formatting lines up the pipes and loses no cell', () => {
  expect(formatTable(['|a|b|', '|:-|-:|', '|xx|y|'])).toEqual([
    '| a   |   b |',
    '| :-- | --: |',
    '| xx  |   y |',
  ])
  // The header's indent goes to every row, and `more`, beyond the header's columns, is added
  // without padding.
  expect(formatTable(['  a|b', '-|:-:', '表表|z|more', 'only'])).toEqual([
    '  | a    |  b  |',
    '  | ---- | :-: |',
    '  | 表表 |  z  | more |',
    '  | only |     |',
  ])
})

test.each([[['a|b', 'c|d']], [['a|b', '-|-|-']], [['a|b']], [['', '-']], [[]]])(
  'what is no table stays as it is: %j',
  (lines) => {
    expect(formatTable(lines)).toEqual(lines)
  },
)
