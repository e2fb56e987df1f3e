/**
 * Markdown tables as plain text: where the cells of a row lie, how columns are aligned, and the
 * writing of whole tables with their pipes lined up. Positions count the UTF-16 units of a line,
 * widths the columns of a monospaced font.
 */

export type TableAlignment = 'left' | 'center' | 'right' | ''

/** Where one cell of a row lies. */
export interface TableCellSpan {
  /** After the cell's left pipe, or where the row begins when it has none. */
  start: number
  /** At the cell's right pipe, or where the row ends. */
  end: number
  /** The text itself without the blanks around it; in an empty cell, where a caret belongs. */
  from: number
  to: number
}

const MIN_WIDTH = 3

/** Characters that fill two columns, the way terminals and editors draw them. */
const wide =
  /[\u1100-\u115f\u2e80-\u303e\u3041-\u33ff\u3400-\u4dbf\u4e00-\u9fff\ua000-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe4f\uff00-\uff60\uffe0-\uffe6]|\p{Extended_Pictographic}/u

const segmenter = 'Segmenter' in Intl ? new Intl.Segmenter() : undefined

/** The pipes that part cells. A backslash makes whatever follows it plain. */
function pipes(line: string): number[] {
  return Array.from(line.matchAll(/\\.|\|/gs))
    .filter(([found]) => found === '|')
    .map(({ index }) => index)
}

function isTableRow(line: string): boolean {
  return pipes(line).length > 0
}

/** The cells of a row; its outer pipes may be left out. */
function tableCellSpans(line: string): TableCellSpan[] {
  const first = line.length - line.trimStart().length
  const last = line.trimEnd().length
  if (first >= last) return []
  const edges = pipes(line)
  if (edges[0] !== first) edges.unshift(first - 1)
  if (edges.length === 1 || edges.at(-1) !== last - 1) edges.push(last)
  return edges.slice(1).map((end, index) => cellSpan(line, edges[index]! + 1, end))
}

function cellSpan(line: string, start: number, end: number): TableCellSpan {
  const cell = line.slice(start, end)
  const text = cell.trim()
  const from = text ? end - cell.trimStart().length : Math.min(start + 1, end)
  return { start, end, from, to: from + text.length }
}

/** The texts of a row's cells as they are written, escapes included. */
function tableCells(line: string): string[] {
  return tableCellSpans(line).map(({ from, to }) => line.slice(from, to))
}

/** Whether a line can stand under a table's header; dashes without any pipe are one column. */
function isTableDelimiter(line: string): boolean {
  return line.includes('-') && tableCells(line).every((cell) => /^:?-+:?$/.test(cell))
}

/** The alignment that a cell of the delimiter row declares. */
function tableAlignment(cell: string): TableAlignment {
  const left = cell.startsWith(':')
  const right = cell.length > 1 && cell.endsWith(':')
  if (left && right) return 'center'
  if (right) return 'right'
  return left ? 'left' : ''
}

/** One cell of the delimiter row. */
function tableDelimiter(alignment: TableAlignment, width = MIN_WIDTH): string {
  const opening = alignment === 'left' || alignment === 'center' ? ':' : ''
  const closing = alignment === 'right' || alignment === 'center' ? ':' : ''
  const dashes = Math.max(MIN_WIDTH, width) - opening.length - closing.length
  return opening + '-'.repeat(dashes) + closing
}

/** Makes a text safe inside one cell and keeps what is escaped already. */
function escapeTableCell(text: string): string {
  return text.replace(/\\.|\|/g, (found) => (found === '|' ? '\\|' : found))
}

function tableTextWidth(text: string): number {
  const characters = segmenter
    ? Array.from(segmenter.segment(text), ({ segment }) => segment)
    : Array.from(text)
  return characters.reduce((width, character) => width + (wide.test(character) ? 2 : 1), 0)
}

function padded(text: string, width: number, alignment: TableAlignment): string {
  const room = Math.max(0, width - tableTextWidth(text))
  const before = alignment === 'right' ? room : alignment === 'center' ? Math.floor(room / 2) : 0
  return ' '.repeat(before) + text + ' '.repeat(room - before)
}

/** Lines up the pipes of a table: its header, its delimiter row, then its body. */
function formatTable(lines: readonly string[]): string[] {
  const [header = '', delimiter = ''] = lines
  const rows = lines.map(tableCells)
  const alignments = tableCells(delimiter).map(tableAlignment)
  const columns = rows[0]?.length ?? 0
  if (!isTableDelimiter(delimiter) || columns === 0 || alignments.length !== columns) {
    return [...lines]
  }

  const indent = header.slice(0, header.length - header.trimStart().length)
  const texts = rows.filter((_, index) => index !== 1)
  const widths = alignments.map((_, column) =>
    texts.reduce((width, row) => Math.max(width, tableTextWidth(row[column] ?? '')), MIN_WIDTH),
  )
  return rows.map((row, index) => {
    const cells = alignments.map((alignment, column) =>
      index === 1
        ? tableDelimiter(alignment, widths[column])
        : padded(row[column] ?? '', widths[column]!, alignment),
    )
    // What a row has beyond the header's columns stays as it is, after the others.
    return `${indent}| ${[...cells, ...row.slice(columns)].join(' | ')} |`
  })
}

export const markdownTable = {
  escapeTableCell,
  formatTable,
  isTableDelimiter,
  isTableRow,
  tableAlignment,
  tableCellSpans,
  tableCells,
  tableDelimiter,
  tableTextWidth,
}
