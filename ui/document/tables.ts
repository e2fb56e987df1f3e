/**
 * Keeps tables to what Markdown can write: a header only as the first row, one alignment a column,
 * and no widths, colours or merged cells.
 */
import {
  $createTableCellNode,
  $createTableNode,
  $createTableRowNode,
  $findCellNode,
  $insertTableRowAtNode,
  $isTableCellNode,
  $isTableRowNode,
  TableCellHeaderStates,
  TableCellNode,
  TableNode,
} from '@lexical/table'
import {
  $createLineBreakNode,
  $createParagraphNode,
  $createTextNode,
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_CRITICAL,
  KEY_TAB_COMMAND,
  type LexicalEditor,
  mergeRegister,
} from 'lexical'

/**
 * Keeps tables in a form that Markdown can hold, and adds a row when Tab is pressed in the last
 * cell; the returned function takes these registrations off again. A changed cell marks its table
 * dirty, which sends the whole table through $normalizeTable. That function compares before it
 * writes, so a table already in order is left untouched and the transforms come to rest. The other
 * functions read the cells of a table for this work and for the table actions, or build a new
 * table from texts.
 */
export function registerTableTools(editor: LexicalEditor): () => void {
  return mergeRegister(
    editor.registerNodeTransform(TableNode, $normalizeTable),
    // A table is not told when only the form of a cell has changed.
    editor.registerNodeTransform(TableCellNode, (cell) =>
      cell.getParent()?.getParent()?.markDirty(),
    ),
    editor.registerCommand(KEY_TAB_COMMAND, $growAtEnd, COMMAND_PRIORITY_CRITICAL),
  )
}

/** A table's cells, row by row. */
export function $tableRows(table: TableNode): TableCellNode[][] {
  // A row without cells stays as an empty list, so an index here is still the index among the
  // table's rows.
  return table
    .getChildren()
    .filter($isTableRowNode)
    .map((row) => row.getChildren().filter($isTableCellNode))
}

export function $isHeaderCell(cell: TableCellNode): boolean {
  // A header of a column counts as well as one of a row.
  return cell.getHeaderStyles() !== TableCellHeaderStates.NO_STATUS
}

function $normalizeTable(table: TableNode): void {
  if (table.getColWidths()) table.setColWidths(undefined)
  for (const row of table.getChildren().filter($isTableRowNode)) {
    if (row.getHeight() !== undefined) row.setHeight(undefined)
  }
  const rows = $tableRows(table)
  // One header cell in whatever row makes the first row the header: a mark found in row 1 is
  // cleared there, and row 0 gets it.
  const header = rows.some((cells) => cells.some($isHeaderCell))
    ? TableCellHeaderStates.ROW
    : TableCellHeaderStates.NO_STATUS

  for (const [rowIndex, cells] of rows.entries()) {
    for (const [column, cell] of cells.entries()) {
      const state = rowIndex === 0 ? header : TableCellHeaderStates.NO_STATUS
      // A write marks the cell dirty, which brings the table back here. Without the comparisons
      // the transforms would never settle.
      if (cell.getHeaderStyles() !== state) cell.setHeaderStyles(state)
      // The first row decides. A cell beyond its end, such as a third one below a first row of
      // two, is compared with itself and keeps its alignment.
      const alignment = (rows[0]?.[column] ?? cell).getFormatType()
      if (cell.getFormatType() !== alignment) cell.setFormat(alignment)
      if (cell.getWidth() !== undefined) cell.setWidth(undefined)
      if (cell.getBackgroundColor() !== null) cell.setBackgroundColor(null)
      if (cell.getVerticalAlign() !== undefined) cell.setVerticalAlign(undefined)
    }
  }
}

/** Tab in the last cell goes on in a new row. */
function $growAtEnd(event: KeyboardEvent): boolean {
  const selection = $getSelection()
  // False passes the key on, so Shift+Tab and selections are left to other handlers.
  if (event.shiftKey || !$isRangeSelection(selection) || !selection.isCollapsed()) return false
  const cell = $findCellNode(selection.anchor.getNode())
  if (!cell || cell.getNextSibling() || cell.getParent()?.getNextSibling()) return false
  // Keeps the browser from moving the focus out of the editor.
  event.preventDefault()
  const first = $insertTableRowAtNode(cell)?.getFirstChild()
  if ($isTableCellNode(first)) first.selectStart()
  return true
}

/** A table of plain texts, without a header. */
export function rowsTable(rows: readonly (readonly string[])[]): TableNode {
  const cell = (text: string) => {
    const paragraph = $createParagraphNode()
    for (const [index, line] of text.split('\n').entries()) {
      if (index > 0) paragraph.append($createLineBreakNode())
      // An empty line adds no text, just the break before it: "a\n\nb" becomes a, two breaks and
      // b. An empty string leaves an empty paragraph in its cell.
      if (line !== '') paragraph.append($createTextNode(line))
    }
    return $createTableCellNode().append(paragraph)
  }
  return $createTableNode().append(
    ...rows.map((texts) => $createTableRowNode().append(...texts.map(cell))),
  )
}
