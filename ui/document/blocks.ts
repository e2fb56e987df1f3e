/** The kinds of blocks that a person can choose from, and typing "/" to be asked for one. */
import { $createCodeNode } from '@lexical/code'
import { $insertList, $isListNode } from '@lexical/list'
import { $createHeadingNode, $createQuoteNode } from '@lexical/rich-text'
import { $setBlocksType } from '@lexical/selection'
import { $createTableNodeWithDimensions, $findTableNode } from '@lexical/table'
import { $insertNodeToNearestRoot } from '@lexical/utils'
import {
  $addUpdateTag,
  $createParagraphNode,
  $findMatchingParent,
  $getNodeByKey,
  $getRoot,
  $getSelection,
  $isParagraphNode,
  $isRangeSelection,
  $isRootNode,
  $isRootOrShadowRoot,
  type EditorState,
  type ElementNode,
  type LexicalNode,
  type NodeKey,
  type ParagraphNode,
  type RangeSelection,
  type UpdateListenerPayload,
} from 'lexical'
import { isWritten } from './common.ts'
import { ALONE_TAG } from './shared-undo.ts'

/** In the order of the menu, with their icons. */
export const BLOCKS = {
  paragraph: 'text',
  h1: 'heading-1',
  h2: 'heading-2',
  h3: 'heading-3',
  bullet: 'list',
  number: 'list-numbers',
  check: 'list-check',
  quote: 'quote',
  code: 'code-block',
  table: 'table',
} as const

export type BlockKind = keyof typeof BLOCKS

/** The kinds that text can be turned into where it stands. */
const $createBlock: Partial<Record<BlockKind, () => ElementNode>> = {
  paragraph: $createParagraphNode,
  h1: () => $createHeadingNode('h1'),
  h2: () => $createHeadingNode('h2'),
  h3: () => $createHeadingNode('h3'),
  quote: $createQuoteNode,
  code: $createCodeNode,
}

/** Makes the selected text a block of a kind; a table goes after it. */
export function $chooseBlock(kind: BlockKind): void {
  const selection = $getSelection()
  if (!$isRangeSelection(selection)) return
  // It is taken back alone, and not with what is written in it.
  $addUpdateTag(ALONE_TAG)
  const $create = $createBlock[kind]
  if ($create) $setBlocksType(selection, $create)
  else if (kind === 'table') $insertTable(selection)
  else if (kind === 'bullet' || kind === 'number' || kind === 'check') {
    selection.getNodes().forEach($dropEmptyListAfter)
    $insertList(kind)
  }
}

/** Two people can empty a list together, and the framework joins the new one only with items. */
function $dropEmptyListAfter(node: LexicalNode): void {
  const next = $findMatchingParent(node, $isBlock)?.getNextSibling()
  if ($isListNode(next) && next.isEmpty()) next.remove()
}

const $isBlock = (node: LexicalNode) => $isRootOrShadowRoot(node.getParent())

/** Tables do not go into tables: Markdown could not write that. */
function $insertTable(selection: RangeSelection): void {
  if (selection.getNodes().some($findTableNode)) return
  const block = selection.anchor.getNode().getTopLevelElement()
  const table = $createTableNodeWithDimensions(3, 3, { rows: true, columns: false })
  $insertNodeToNearestRoot(table).selectStart()
  if ($isParagraphNode(block) && block.isAttached() && block.isEmpty()) block.remove()
}

/** The paragraph of its own, with nothing in it, that the caret is in. */
export function $blankParagraphAtCaret(): ParagraphNode | undefined {
  // Before the first click into an empty document there is no caret.
  if (!$getSelection() && $getRoot().getTextContent() === '') $getRoot().selectStart()
  const paragraph = $paragraphAtCaret()
  return paragraph?.getTextContent().trim() === '' ? paragraph : undefined
}

function $paragraphAtCaret(): ParagraphNode | undefined {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || !selection.isCollapsed()) return undefined
  const block = selection.anchor.getNode().getTopLevelElement()
  return $isParagraphNode(block) && $isRootNode(block.getParent()) ? block : undefined
}

/** The paragraph in which nothing but a "/" has just been written, by whatever way it came. */
export function slashParagraph(
  update: UpdateListenerPayload,
  /** How the document was before this was written, when that took several updates. */
  before: EditorState = update.prevEditorState,
): NodeKey | undefined {
  if (!isWritten(update)) return undefined
  const key = update.editorState.read(() => {
    const paragraph = $paragraphAtCaret()
    return paragraph && $isSlash(paragraph) ? paragraph.getKey() : undefined
  })
  const wasBlank =
    key !== undefined && before.read(() => !visibleText($getNodeByKey(key)?.getTextContent() ?? ''))
  return wasBlank ? key : undefined
}

export function $isSlash(paragraph: ParagraphNode): boolean {
  return visibleText(paragraph.getTextContent()) === '/'
}

/** Input methods leave characters behind that nobody sees. */
function visibleText(text: string): string {
  return text.replace(/[\u200B\uFEFF]/g, '').trim()
}
