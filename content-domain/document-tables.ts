/** Tables of rich documents as Markdown tables. */

import {
  $convertToMarkdownString,
  $generateNodesFromMarkdownString,
  type MultilineElementTransformer,
  type Transformer,
} from '@lexical/markdown'
import {
  $createTableCellNode,
  $createTableNode,
  $createTableRowNode,
  $isTableCellNode,
  $isTableNode,
  $isTableRowNode,
  TableCellHeaderStates,
  TableCellNode,
  TableNode,
  TableRowNode,
} from '@lexical/table'
import { $createParagraphNode, type ElementFormatType, type LexicalNode } from 'lexical'
import { markdownTable, type TableAlignment } from './markdown-table.ts'

const {
  escapeTableCell,
  isTableDelimiter,
  isTableRow,
  tableAlignment,
  tableCells,
  tableDelimiter,
} = markdownTable

/** The format that a cell keeps of its column's alignment; left is how a cell stands anyway. */
export function tableCellFormat(alignment: TableAlignment): ElementFormatType {
  return alignment === 'center' || alignment === 'right' ? alignment : ''
}

/**
 * Reads and writes whole tables; a row that is being typed stays text. `transformers` gives what
 * the cells themselves are read and written with.
 */
export function tableTransformer(transformers: () => Transformer[]): MultilineElementTransformer {
  // The list of transformers holds this one too, so it is asked for only when a table is read or
  // written, by which time it is complete.
  return {
    type: 'multiline-element',
    dependencies: [TableNode, TableRowNode, TableCellNode],
    regExpStart: /\|/,
    // An end that has to be there keeps the editor from trying this on typed text.
    regExpEnd: /$/,
    // Declines, because reading is done by the handler below.
    replace: () => false,

    handleImportAfterStartMatch({ lines, rootNode, startLineIndex }) {
      const header = tableCells(lines[startLineIndex] ?? '')
      const delimiter = lines[startLineIndex + 1] ?? ''
      const alignments = tableCells(delimiter).map(tableAlignment)
      // Any line with a pipe gets this far. Null leaves it to the other transformers, as with two
      // header cells over three delimiter cells.
      if (!isTableDelimiter(delimiter) || alignments.length !== header.length) return null

      const bodyStart = startLineIndex + 2
      const bodyLength = lines.slice(bodyStart).findIndex((line) => !isTableRow(line))
      const end = bodyLength < 0 ? lines.length : bodyStart + bodyLength
      const body = lines.slice(bodyStart, end).map(tableCells)
      const table = $createTableNode()
      for (const row of [header, ...body]) {
        // Compared by identity, so a body row with the same texts as the header is still a body
        // row.
        const state = row === header ? TableCellHeaderStates.ROW : TableCellHeaderStates.NO_STATUS
        // Columns follow the delimiter row: missing cells become empty and extra ones are dropped.
        const cells = alignments.map((alignment, column) =>
          $createTableCellNode(state)
            .append(...$cellContent(row[column] ?? '', transformers()))
            .setFormat(tableCellFormat(alignment)),
        )
        table.append($createTableRowNode().append(...cells))
      }
      rootNode.append(table)
      return [true, end - 1]
    },

    export(node) {
      if (!$isTableNode(node)) return null
      const rows = node
        .getChildren()
        .filter($isTableRowNode)
        .map((row) => row.getChildren().filter($isTableCellNode))
      // The widest row decides, so no cell is lost; starting from 1 gives even a table without
      // cells a column.
      const width = rows.reduce((widest, cells) => Math.max(widest, cells.length), 1)
      const columns = Array.from({ length: width }, (_, column) => column)
      const line = (cells: string[]) => `| ${cells.join(' | ')} |`
      const [header = [], ...body] = rows
      const textsOf = (cells: TableCellNode[]) =>
        line(columns.map((column) => $cellMarkdown(cells[column], transformers())))
      // Markdown has one alignment per column, and the header's cell supplies it; formats in body
      // cells are not written.
      const delimiter = columns.map((column) => tableDelimiter($alignmentOf(header[column])))
      return [textsOf(header), line(delimiter), ...body.map(textsOf)].join('\n')
    },
  }
}

function $cellContent(source: string, transformers: Transformer[]): LexicalNode[] {
  // Only escaped pipes are undone here; other backslashes are left for the cell's own
  // transformers.
  const markdown = source.replaceAll('\\|', '|').replace(/<br ?\/?>/gi, '\n')
  const content = $generateNodesFromMarkdownString(markdown, transformers)
  return content.length > 0 ? content : [$createParagraphNode()]
}

function $cellMarkdown(cell: TableCellNode | undefined, transformers: Transformer[]): string {
  const markdown = cell ? $convertToMarkdownString(transformers, cell).trim() : ''
  // A cell has to stay on one line, so a run of line ends becomes a single break: two paragraphs
  // are joined by one "<br>".
  return escapeTableCell(markdown).replace(/\n+/g, '<br>')
}

function $alignmentOf(cell: TableCellNode | undefined): TableAlignment {
  // A missing cell or any other format, such as justify, counts as no alignment.
  const format = cell?.getFormatType()
  return format === 'center' || format === 'right' ? format : ''
}
