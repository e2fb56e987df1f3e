/**
 * Tables while their source shows: Tab and Enter move through the cells, and a table that was
 * changed is lined up again when the caret leaves it.
 */
import {
  $addUpdateTag,
  $getNodeByKey,
  $getRoot,
  $getSelection,
  $isRangeSelection,
  HISTORY_MERGE_TAG,
  SKIP_DOM_SELECTION_TAG,
  type LexicalEditor,
} from 'lexical'
import { markdownTable } from '@zarvo/content-domain/markdown-table'
import type { LineDisplay } from './line-display.ts'
import { $lineTexts, $pointPosition, $replaceLines, type LinePosition } from './lines.ts'
import type { MarkdownBlock } from './render.ts'
import {
  cellAtColumn,
  cellEnd,
  insertTableRow,
  isEmptyTableRow,
  lineOfTableRow,
  newTable,
  tableColumnCount,
  tableRowCount,
  tableRowOfLine,
} from './table-source.ts'

const { formatTable } = markdownTable

/** The table that the caret is in: its lines, and the caret counted from the first of them. */
interface CaretTable {
  from: number
  to: number
  lines: string[]
  caret: LinePosition
}

export interface LiveTables {
  /** Each answers whether the caret was in a table, and does nothing otherwise. */
  $moveCell(backward: boolean): boolean
  $newRow(): boolean
  /** Puts an empty table at the caret, or where the caret was last. */
  $insert(): void
  /** Follows the caret after each change. */
  follow(): void
}

/** `isWriting` answers whether the caret is one that the person is using. */
export function liveTables(
  editor: LexicalEditor,
  display: LineDisplay,
  isWriting: () => boolean,
): LiveTables {
  /** The table that the caret is in, by the key of its first line, as it was when it got there. */
  let entered: { key: string; text: string } | undefined
  let lastCaret: LinePosition | undefined

  function $caretTable(): CaretTable | undefined {
    const selection = $getSelection()
    if (!$isRangeSelection(selection)) return undefined
    const { line, column } = $pointPosition(selection.focus)
    const block = display.$blockAt(line)
    if (!block?.table) return undefined
    const { from, to } = block
    return { from, to, lines: $blockTexts(block), caret: { line: line - from, column } }
  }

  /** Writes the table's lines and puts the caret behind the text of one cell. */
  function $edit({ from, to }: CaretTable, lines: string[], row: number, cell: number): void {
    const line = lineOfTableRow(row)
    $replaceLines(from, to, lines)
    display.$moveCaret({ line: from + line, column: cellEnd(lines[line]!, cell) })
  }

  /** Lines up a table that was changed and left, as part of the change itself. */
  function $realign({ key, text }: { key: string; text: string }): void {
    const from = $getNodeByKey(key)?.getIndexWithinParent()
    const block = from === undefined ? undefined : display.$blockAt(from)
    if (!block?.table || block.from !== from) return
    const lines = $blockTexts(block)
    if (lines.join('\n') === text) return
    $addUpdateTag(HISTORY_MERGE_TAG)
    $addUpdateTag(SKIP_DOM_SELECTION_TAG)
    $replaceLines(block.from, block.to, formatTable(lines))
  }

  return {
    $moveCell(backward) {
      const table = $caretTable()
      if (!table) return false
      const { lines, caret } = table
      const columns = tableColumnCount(lines)
      const rowOfCaret = tableRowOfLine(caret.line)
      let row = rowOfCaret ?? 1
      let cell = cellAtColumn(lines[caret.line]!, caret.column)
      // The delimiter lies between the header's last cell and the body's first.
      if (rowOfCaret === undefined) cell = backward ? 0 : -1
      cell += backward ? -1 : 1
      if (cell >= columns) [row, cell] = [row + 1, 0]
      else if (cell < 0) [row, cell] = [row - 1, columns - 1]
      if (row < 0) [row, cell] = [0, 0]

      const aligned = formatTable(lines)
      const isNew = row >= tableRowCount(lines)
      $edit(table, isNew ? insertTableRow(aligned, row - 1) : aligned, row, cell)
      return true
    },

    $newRow() {
      const table = $caretTable()
      if (!table) return false
      const { to, lines, caret } = table
      const row = tableRowOfLine(caret.line) ?? 0
      if (row > 0 && caret.line === lines.length - 1 && isEmptyTableRow(lines[caret.line]!)) {
        // Another Enter in an empty last row ends the table, with one blank line below it.
        const next = $lineTexts()[to]
        const isBlankBelow = next !== undefined && next.trim() === ''
        $replaceLines(to - 1, to, isBlankBelow ? [''] : ['', ''])
        display.$moveCaret({ line: to, column: 0 })
        return true
      }
      $edit(table, insertTableRow(lines, row), row + 1, 0)
      return true
    },

    $insert() {
      const lines = $lineTexts()
      const last = lines.length - 1
      const selection = $getSelection()
      const caret = $isRangeSelection(selection) ? $pointPosition(selection.focus) : lastCaret
      const line = Math.min(caret?.line ?? last, last)
      const takesLine = lines[line]?.trim() === ''
      const from = takesLine ? line : line + 1
      const to = line + 1
      const isApart = (other: string | undefined) => other === undefined || other.trim() === ''

      const before = isApart(lines[from - 1]) ? [] : ['']
      const after = isApart(lines[to]) ? [] : ['']
      const table = newTable()
      $replaceLines(from, to, [...before, ...table, ...after])
      const first = from + before.length
      display.$moveCaret({ line: first, column: cellEnd(table[0]!, 0) })
    },

    follow() {
      const left = editor.getEditorState().read(() => {
        const selection = $getSelection()
        const caret =
          isWriting() && $isRangeSelection(selection) ? $pointPosition(selection.focus) : undefined
        if (caret) lastCaret = caret
        const block = caret && display.$blockAt(caret.line)
        const table = block?.table && block
        const key = table && $getRoot().getChildAtIndex(table.from)?.getKey()
        if (key === entered?.key) return undefined
        const previous = entered
        entered = table && key ? { key, text: $blockTexts(table).join('\n') } : undefined
        return previous
      })
      if (left) editor.update(() => $realign(left), { discrete: true })
    },
  }
}

function $blockTexts({ from, to }: MarkdownBlock): string[] {
  return $lineTexts().slice(from, to)
}
