/** Turns pasted Markdown and copied table cells into what they mean. Richer content is the framework's. */
import { $insertDataTransferForRichText, $insertGeneratedNodes } from '@lexical/clipboard'
import { $isCodeNode } from '@lexical/code'
import { $isLinkNode } from '@lexical/link'
import { $isListItemNode } from '@lexical/list'
import { $generateNodesFromMarkdownString, type Transformer } from '@lexical/markdown'
import { $isHeadingNode, $isQuoteNode } from '@lexical/rich-text'
import { $findCellNode, $isTableCellNode, $isTableNode, type TableCellNode } from '@lexical/table'
import {
  $addUpdateTag,
  $findMatchingParent,
  $getSelection,
  $isElementNode,
  $isLineBreakNode,
  $isParagraphNode,
  $isRangeSelection,
  $isTabNode,
  $isTextNode,
  type BaseSelection,
  COMMAND_PRIORITY_CRITICAL,
  COMMAND_PRIORITY_HIGH,
  COMMAND_PRIORITY_LOW,
  KEY_DOWN_COMMAND,
  type LexicalEditor,
  type LexicalNode,
  mergeRegister,
  PASTE_COMMAND,
  PASTE_TAG,
  type PasteCommandType,
  type RangeSelection,
  SELECTION_INSERT_CLIPBOARD_NODES_COMMAND,
} from 'lexical'
import { markdownPasteText, tabSeparatedRows, withLineFeeds } from './clipboard-text.ts'
import { pastedData } from './common.ts'
import { $flattenBlocks, $tableLines } from './pasted-lines.ts'
import { isAllowedLinkUrl } from './links.ts'
import { rowsTable } from './tables.ts'

export function registerDocumentPaste(
  editor: LexicalEditor,
  transformers: Transformer[],
): () => void {
  /** The person asked for the text as it is, and the paste that follows is to respect that. */
  let asPlainText = false

  function $paste(event: PasteCommandType): boolean {
    const convert = !asPlainText && editor.isEditable()
    asPlainText = false
    const data = pastedData(event)
    const selection = $getSelection()
    if (!data || !$isRangeSelection(selection)) return false
    const inCode = $touchesCode(selection)
    const nodes = convert && !inCode ? $pastedNodes(data, transformers) : undefined
    if (nodes) $insertGeneratedNodes(editor, nodes, selection)
    // The framework would link selected words to anything that could be an address, "?" included,
    // and those in code too.
    else if (!selection.isCollapsed() && (inCode || !isWebAddress(data))) {
      $insertDataTransferForRichText(data, selection)
    } else return false
    event.preventDefault()
    $addUpdateTag(PASTE_TAG)
    return true
  }

  return mergeRegister(
    editor.registerCommand(
      KEY_DOWN_COMMAND,
      ({ key, ctrlKey, metaKey, shiftKey, altKey }) => {
        asPlainText = key.toLowerCase() === 'v' && (ctrlKey || metaKey) && shiftKey && !altKey
        return false
      },
      COMMAND_PRIORITY_CRITICAL,
    ),
    editor.registerCommand(PASTE_COMMAND, $paste, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(
      SELECTION_INSERT_CLIPBOARD_NODES_COMMAND,
      ({ nodes, selection }) => {
        nodes.splice(0, nodes.length, ...$withoutRefusedLinks(nodes))
        nodes.forEach($tidy)
        // A table alone fills the cells. One among other blocks would take all of them along.
        if (nodes.length > 1 && $isInCells(selection)) {
          nodes.splice(0, nodes.length, ...nodes.map($withoutTable))
        }
        return false
      },
      COMMAND_PRIORITY_LOW,
    ),
  )
}

function isWebAddress(data: DataTransfer): boolean {
  return /^\s*(?:https?:\/\/|mailto:|tel:)\S+\s*$/i.test(data.getData('text/plain'))
}

/** Takes away the looks that a document has no say in, and that nobody could take away here again. */
function $tidy(node: LexicalNode): void {
  if ($isTextNode(node)) {
    if (node.getStyle() !== '') node.setStyle('')
    return
  }
  if (!$isElementNode(node)) return
  if ($isQuoteNode(node) || $isHeadingNode(node)) $flattenBlocks(node)
  if ($isTableCellNode(node)) {
    $alignAsContent(node)
    for (const child of node.getChildren().filter($isTableNode)) child.replace($tableLines(child))
  } else {
    if (node.getFormatType() !== '') node.setFormat('')
    if (!$isListItemNode(node) && node.getIndent() > 0) node.setIndent(0)
  }
  $withoutRefusedLinks(node.getChildren()).forEach($tidy)
}

/** Of links that a document refuses, to scripts or somebody's files, only the text is pasted. */
function $withoutRefusedLinks(nodes: LexicalNode[]): LexicalNode[] {
  return nodes.flatMap((node) => {
    if (!$isLinkNode(node)) return [node]
    const url = node.getURL()
    if (isAllowedLinkUrl(url) || url.startsWith('zarvo:')) return [node]
    const content = node.getChildren()
    if (node.getParent()) {
      for (const child of content) node.insertBefore(child)
      node.remove()
    }
    return content
  })
}

function $isInCells(selection: BaseSelection): boolean {
  const points = selection.getStartEndPoints()
  return points?.every((point) => $findCellNode(point.getNode())) ?? false
}

function $withoutTable(node: LexicalNode): LexicalNode {
  return $isTableNode(node) ? $tableLines(node) : node
}

/** Web pages align the text in a cell, where a document's table aligns the cell. */
function $alignAsContent(cell: TableCellNode): void {
  const content = cell.getFirstChild()
  const alignment = $isElementNode(content) ? content.getFormatType() : ''
  if (alignment !== '' && cell.getFormatType() === '') cell.setFormat(alignment)
}

function $touchesCode({ anchor, focus }: RangeSelection): boolean {
  return [anchor, focus].some((point) => $findMatchingParent(point.getNode(), $isCodeNode))
}

function $pastedNodes(data: DataTransfer, transformers: Transformer[]): LexicalNode[] | undefined {
  const rows = tabSeparatedRows(data)
  if (rows) return [rowsTable(rows)]
  const markdown = markdownPasteText(data)
  if (markdown === undefined) return undefined
  const text = withLineFeeds(markdown)
  const nodes = $generateNodesFromMarkdownString(text, transformers)
  // The framework makes lines into paragraphs just as well, but empty lines too.
  const isPlain = nodes.every($isPlainParagraph) && !/\S\s*\n\s*\n\s*\S/.test(text)
  return isPlain ? undefined : nodes
}

function $isPlainParagraph(node: LexicalNode): boolean {
  return (
    $isParagraphNode(node) &&
    node
      .getChildren()
      .every(
        (child) =>
          $isLineBreakNode(child) ||
          $isTabNode(child) ||
          ($isTextNode(child) && child.isSimpleText() && child.getFormat() === 0),
      )
  )
}
