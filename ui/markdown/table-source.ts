/**
 * Tables as the lines of their source: the header, the delimiter row, then the body. Rows count the
 * header as 0 and leave the delimiter out; lines count from the table's first.
 */
import { markdownTable } from '@zarvo/content-domain/markdown-table'

const { escapeTableCell, formatTable, tableCells, tableCellSpans } = markdownTable

export function lineOfTableRow(row: number): number {
  return row === 0 ? 0 : row + 1
}

/** Nothing for the delimiter, which belongs to no row. */
export function tableRowOfLine(line: number): number | undefined {
  if (line === 1) return undefined
  return line === 0 ? 0 : line - 1
}

export function tableRowCount(lines: readonly string[]): number {
  return Math.max(1, lines.length - 1)
}

export function tableColumnCount(lines: readonly string[]): number {
  return tableCells(lines[0] ?? '').length
}

/** The cell that a column of a line falls into. */
export function cellAtColumn(line: string, column: number): number {
  const spans = tableCellSpans(line)
  const found = spans.findIndex(({ end }) => end >= column)
  return found < 0 ? Math.max(0, spans.length - 1) : found
}

/** Where a caret after a cell's text stands; the line's end when there is no such cell. */
export function cellEnd(line: string, cell: number): number {
  return tableCellSpans(line)[cell]?.to ?? line.length
}

export function isEmptyTableRow(line: string): boolean {
  return tableCells(line).every((cell) => cell === '')
}

export function emptyTableRow(columns: number): string {
  return `|${' |'.repeat(Math.max(1, columns))}`
}

/** The table with an empty row after another one. */
export function insertTableRow(lines: readonly string[], row: number): string[] {
  // An empty first body row stands after the delimiter.
  const at = lineOfTableRow(row + 1)
  return formatTable([
    ...lines.slice(0, at),
    emptyTableRow(tableColumnCount(lines)),
    ...lines.slice(at),
  ])
}

export function newTable(): string[] {
  return formatTable([emptyTableRow(3), '| - | - | - |', emptyTableRow(3)])
}

/** What a cell says, as people type it: pipes without escapes, breaks as line breaks. */
export function cellText(lines: readonly string[], row: number, column: number): string {
  const cell = tableCells(lines[lineOfTableRow(row)] ?? '')[column] ?? ''
  return cell.replaceAll('\\|', '|').replaceAll(/<br\s*\/?>/gi, '\n')
}

/** The table with another text in one cell; rows and cells that are missing are made. */
export function writeTableCell(
  lines: readonly string[],
  row: number,
  column: number,
  text: string,
): string[] {
  const at = lineOfTableRow(row)
  const missing = Math.max(0, at + 1 - lines.length)
  const written = [
    ...lines,
    ...Array.from({ length: missing }, () => emptyTableRow(tableColumnCount(lines))),
  ]
  const cells = tableCells(written[at]!)
  while (cells.length <= column) cells.push('')
  cells[column] = escapeTableCell(text.trim()).replaceAll(/\r?\n/g, '<br>')
  written[at] = `| ${cells.join(' | ')} |`
  return formatTable(written)
}
