/** What the table menu shows of the selected cells, and what it does to them. */
import {
  $deleteTableColumnAtSelection,
  $deleteTableRowAtSelection,
  $findCellNode,
  $insertTableColumnAtNode,
  $insertTableRowAtSelection,
  $isTableCellNode,
  $isTableNode,
  $isTableSelection,
  TableCellHeaderStates,
  type TableCellNode,
  type TableNode,
} from '@lexical/table'
import {
  $createParagraphNode,
  $getRoot,
  $getSelection,
  $isElementNode,
  $isRangeSelection,
  type ElementFormatType,
  type NodeKey,
} from 'lexical'
import { $isHeaderCell, $tableRows } from './tables.ts'

/**
 * Reads the selection as a rectangle of cells within one table, then either describes that
 * rectangle or changes the table by it. Both tableState and applyTableAction start from
 * tableCellRange and stop when it gives nothing. They work on the editor's current selection, so
 * they have to run inside a Lexical read or update, and applyTableAction inside an update.
 * Alignment is read from the first row alone, because the table transform in tables.ts copies that
 * row's alignment down the columns.
 */
const TABLE_ACTIONS = [
  'row-above',
  'row-below',
  'column-left',
  'column-right',
  'header-row',
  'align-left',
  'align-center',
  'align-right',
  'delete-row',
  'delete-column',
  'delete-table',
] as const

export type TableAction = (typeof TABLE_ACTIONS)[number]

export interface TableState {
  /** The cell that holds the moving end of the selection. */
  cell: NodeKey
  /**
   * True when at least one cell of the table's first row is a header, wherever the selection
   * stands.
   */
  header: boolean
  /** What the selected columns have in common; empty is left, and absent when they differ. */
  alignment?: ElementFormatType
  /** How many rows and columns are selected. */
  rows: number
  columns: number
}

/**
 * The ends keep the direction of the selection, while the index pairs are sorted and include both
 * ends: columns [1, 2] means two columns.
 */
interface CellRange {
  table: TableNode
  anchor: TableCellNode
  focus: TableCellNode
  /** First and last index. */
  rows: [number, number]
  columns: [number, number]
}

function tableCellRange(): CellRange | undefined {
  const selection = $getSelection()
  // A caret or a text selection counts too: a caret has both ends in one cell, which makes a range
  // of one row and one column.
  if (!$isRangeSelection(selection) && !$isTableSelection(selection)) return undefined
  const anchor = $findCellNode(selection.anchor.getNode())
  const focus = $findCellNode(selection.focus.getNode())
  const table = anchor?.getParent()?.getParent()
  if (!anchor || !focus || !$isTableNode(table)) return undefined
  // Both ends have to lie in the same table, otherwise their indices would belong to different
  // grids.
  if (!table.is(focus.getParent()?.getParent())) return undefined
  const rowOf = (cell: TableCellNode) => cell.getParentOrThrow().getIndexWithinParent()
  return {
    table,
    anchor,
    focus,
    rows: span(rowOf(anchor), rowOf(focus)),
    columns: span(anchor.getIndexWithinParent(), focus.getIndexWithinParent()),
  }
}

/**
 * Sorts the ends, as a selection may run backwards: from row 2 to row 1 gives [1, 2].
 */
function span(one: number, other: number): [number, number] {
  return [Math.min(one, other), Math.max(one, other)]
}

/** Nothing when the selection is not within one table. */
export function tableState(): TableState | undefined {
  const range = tableCellRange()
  if (!range) return undefined
  const { table, focus, rows, columns } = range
  const [firstRow = []] = $tableRows(table)
  // Distinct alignments of the selected columns. With one column left and one centred the set
  // holds '' and 'center', so its size is 2 and the alignment is left out of the state.
  const alignments = new Set($columnsOf(firstRow, columns).map((cell) => cell.getFormatType()))
  const [alignment = ''] = alignments
  return {
    cell: focus.getKey(),
    header: firstRow.some($isHeaderCell),
    ...(alignments.size <= 1 && { alignment }),
    rows: rows[1] - rows[0] + 1,
    columns: columns[1] - columns[0] + 1,
  }
}

function $columnsOf(cells: TableCellNode[], [first, last]: CellRange['columns']): TableCellNode[] {
  return cells.slice(first, last + 1)
}

export function applyTableAction(action: TableAction): void {
  const range = tableCellRange()
  if (!range) return
  const { table, anchor, focus, rows, columns } = range
  // Columns are added at the outer edge of the selection, whichever way it was drawn: from the
  // third column back to the second, "column-left" goes before the second.
  const [leftmost, rightmost] =
    anchor.getIndexWithinParent() <= focus.getIndexWithinParent()
      ? [anchor, focus]
      : [focus, anchor]
  switch (action) {
    case 'row-above':
      return $insertRowAbove(table)
    case 'row-below':
      $insertTableRowAtSelection(true)
      return
    case 'column-left':
      // The last argument leaves the selection where it is instead of moving it into the new
      // column.
      $insertTableColumnAtNode(leftmost, false, false)
      return
    case 'column-right':
      $insertTableColumnAtNode(rightmost, true, false)
      return
    case 'header-row':
      return $toggleHeader(table)
    case 'align-left':
      return $align(table, columns, '')
    case 'align-center':
      return $align(table, columns, 'center')
    case 'align-right':
      return $align(table, columns, 'right')
    case 'delete-row':
      // When the selection covers all the rows, the whole table goes: rows 0 to 2 of three give 2
      // - 0 + 1 = 3. removeTable then also finds a place for the caret.
      if (rows[1] - rows[0] + 1 === table.getChildrenSize()) return removeTable(table)
      return $deleteTableRowAtSelection()
    case 'delete-column':
      if (columns[1] - columns[0] + 1 === table.getColumnCount()) return removeTable(table)
      return $deleteTableColumnAtSelection()
    case 'delete-table':
      return removeTable(table)
  }
}

/** Columns take their alignment from the first row, which the new one may be. */
function $insertRowAbove(table: TableNode): void {
  // Read before the insertion: a row put above the first takes its place, and the transform would
  // then spread its empty alignment over the columns.
  const [firstRow = []] = $tableRows(table)
  const row = $insertTableRowAtSelection(false)
  for (const [column, cell] of (row?.getChildren() ?? []).entries()) {
    const alignment = firstRow[column]?.getFormatType()
    if (alignment && $isTableCellNode(cell)) cell.setFormat(alignment)
  }
}

function $toggleHeader(table: TableNode): void {
  const [firstRow = []] = $tableRows(table)
  // One header cell is enough to count as on, so a partly marked row is first switched off as a
  // whole.
  const state = firstRow.some($isHeaderCell)
    ? TableCellHeaderStates.NO_STATUS
    : TableCellHeaderStates.ROW
  for (const cell of firstRow) cell.setHeaderStyles(state)
}

function $align(table: TableNode, columns: CellRange['columns'], format: ElementFormatType): void {
  // Goes through all the rows, though the selection may cover fewer, since an alignment belongs to
  // the whole column. The first row has to be among them, or the transform would set the old value
  // again.
  for (const cell of $tableRows(table).flatMap((cells) => $columnsOf(cells, columns))) {
    if (cell.getFormatType() !== format) cell.setFormat(format)
  }
}

/** The caret goes on after the table, before it, or into a paragraph that takes its place. */
function removeTable(table: TableNode): void {
  // Both neighbours are looked up before the removal, after which the table has none.
  const next = table.getNextSibling()
  const previous = table.getPreviousSibling()
  table.remove()
  if ($isElementNode(next)) next.selectStart()
  else if ($isElementNode(previous)) previous.selectEnd()
  else {
    const paragraph = $createParagraphNode()
    $getRoot().append(paragraph)
    paragraph.select()
  }
}
