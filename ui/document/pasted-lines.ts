/** Keeps what is pasted to the blocks that a document can hold: what cannot hold blocks gets their lines. */
import { $isTableRowNode, type TableNode, type TableRowNode } from '@lexical/table'
import {
  $createLineBreakNode,
  $createParagraphNode,
  $createTextNode,
  $isElementNode,
  type ElementNode,
  type LexicalNode,
  type ParagraphNode,
} from 'lexical'

/** Makes lines of text of the blocks in a quote or a heading. */
export function $flattenBlocks(element: ElementNode): void {
  if (element.getChildren().some($isBlock)) $fillWith(element, $linesIn(element))
}

/** The rows of a table as lines of text, for the cell of another table. */
export function $tableLines(table: TableNode): ParagraphNode {
  const paragraph = $createParagraphNode()
  $fillWith(paragraph, $linesIn(table))
  return paragraph
}

function $isBlock(node: LexicalNode): node is ElementNode {
  return $isElementNode(node) && !node.isInline()
}

function $fillWith(element: ElementNode, lines: LexicalNode[][]): void {
  element.clear()
  for (const [index, line] of lines.entries()) {
    if (index > 0) element.append($createLineBreakNode())
    element.append(...line)
  }
}

function $linesIn(element: ElementNode): LexicalNode[][] {
  if ($isTableRowNode(element)) return [$rowLine(element)]
  const lines: LexicalNode[][] = []
  let open: LexicalNode[] | undefined
  for (const child of element.getChildren()) {
    if ($isBlock(child)) {
      lines.push(...$linesIn(child))
      open = undefined
    } else if (open) open.push(child)
    else lines.push((open = [child]))
  }
  return lines
}

function $rowLine(row: TableRowNode): LexicalNode[] {
  const cells = row.getChildren().filter($isBlock)
  return cells.flatMap((cell, index) => [
    ...(index > 0 ? [$createTextNode(' | ')] : []),
    ...$linesIn(cell).flatMap((line, at) => (at > 0 ? [$createTextNode(' '), ...line] : line)),
  ])
}
