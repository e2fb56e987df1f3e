/** Editing the cells of previewed tables: a click on one lays a field over it. */
import { $getNodeByKey, $getRoot, SKIP_DOM_SELECTION_TAG, type LexicalEditor } from 'lexical'
import { tableCellEditor, type CellField, type CellPosition } from './cell-field.ts'
import type { LineDisplay } from './line-display.ts'
import { lineParts } from './line-node.ts'
import { $lineTexts, $replaceLines, type LinePosition } from './lines.ts'
import { markdownMessages } from './messages.ts'
import {
  cellEnd,
  cellText,
  isEmptyTableRow,
  lineOfTableRow,
  tableColumnCount,
  tableRowCount,
  writeTableCell,
} from './table-source.ts'

interface CellOwner {
  editor: LexicalEditor
  display: LineDisplay
  /** The positioned element around the editor. */
  host: HTMLElement
  locale(): string
  /** Opens the source at a place. */
  reveal(position: LinePosition): void
  save?(): void
}

/**
 * Gives the shared cell field its view of this editor's tables. A cell is named by the key of its
 * table's first line plus a row and a column, and each callback that needs the table's lines looks
 * them up anew through `$table`, so lines added or removed above it do no harm.
 */
export function previewedCells({
  editor,
  display,
  host,
  locale,
  reveal,
  save,
}: CellOwner): CellField {
  /** A table by its first line's key, as long as a table begins there. */
  function $table(key: string): { from: number; to: number; lines: string[] } | undefined {
    const from = $getNodeByKey(key)?.getIndexWithinParent()
    const block = from === undefined ? undefined : display.$blockAt(from)
    // A key can outlive its table: once a line above joins the block, this line is no longer its
    // first, and the callbacks find no table.
    if (!block?.table || block.from !== from) return undefined
    return { from, to: block.to, lines: $lineTexts().slice(from, block.to) }
  }

  // The person stays in the field, so the page's selection is left alone.
  const write = ($change: () => void) =>
    editor.update($change, { discrete: true, tag: SKIP_DOM_SELECTION_TAG })
  const read = <Value>($read: () => Value) => editor.getEditorState().read($read)

  return tableCellEditor({
    host,
    cell({ table, row, column }) {
      const line = editor.getElementByKey(table)
      // Only a drawn preview has cells to lay a field over; while the source shows or the line is
      // far there is none.
      if (line?.dataset.state !== 'preview') return undefined
      const cells = lineParts(line).preview.querySelector('table')?.rows[row]?.cells
      return cells?.[column]
    },
    read: ({ table, row, column }) =>
      read(() => {
        const found = $table(table)
        return (
          found && {
            text: cellText(found.lines, row, column),
            rows: tableRowCount(found.lines),
            columns: tableColumnCount(found.lines),
          }
        )
      }),
    write({ table, row, column }, text) {
      write(() => {
        const found = $table(table)
        if (!found) return
        // `$replaceLines` rewrites the first line in place, so its key still names the table after
        // the write.
        $replaceLines(found.from, found.to, writeTableCell(found.lines, row, column, text))
      })
    },
    trim({ table, row }) {
      write(() => {
        const found = $table(table)
        const line = lineOfTableRow(row)
        if (!found || row === 0 || line !== found.lines.length - 1) return
        if (isEmptyTableRow(found.lines[line]!)) $replaceLines(found.to - 1, found.to, [])
      })
    },
    reveal({ table, row, column }) {
      const place = read(() => {
        const found = $table(table)
        const line = lineOfTableRow(row)
        // `line` counts within the table, hence the added `from`. A row that is gone counts as
        // empty text.
        return (
          found && { line: found.from + line, column: cellEnd(found.lines[line] ?? '', column) }
        )
      })
      // The caret moves after the read has ended, because `reveal` starts an update of its own.
      if (place) reveal(place)
    },
    label: ({ row, column }) => markdownMessages(locale()).cell(row + 1, column + 1),
    save,
  })
}

/** The cell of a previewed table that an event happened on. */
export function cellUnderPointer(
  editor: LexicalEditor,
  root: HTMLElement,
  target: EventTarget | null,
): CellPosition | undefined {
  const cell = target instanceof Element ? target.closest<HTMLTableCellElement>('td, th') : null
  const line = cell?.closest<HTMLElement>('.md-line')
  if (!cell || line?.parentElement !== root || line.dataset.state !== 'preview') return undefined
  // A line's element stands among the root's children where its node stands in the document, so
  // the index leads to the key.
  const index = Array.prototype.indexOf.call(root.children, line)
  const row = (cell.parentElement as HTMLTableRowElement).rowIndex
  return editor.getEditorState().read(() => {
    const table = $getRoot().getChildAtIndex(index)?.getKey()
    return table === undefined ? undefined : { table, row, column: cell.cellIndex }
  })
}
