/**
 * Keeps the caret behind its character when somebody else's change brings that into another block:
 * splitting a paragraph, making a list of it and moving an item all delete a block and write its text
 * anew elsewhere, and the framework leaves the caret where the block was.
 */
import { isLowSurrogate } from '@zarvo/content-domain/shared-text'
import { $isTableSelection } from '@lexical/table'
import {
  $getNodeByKey,
  $getRoot,
  $getSelection,
  $isElementNode,
  $isRangeSelection,
  $isRootNode,
  $isTextNode,
  COLLABORATION_TAG,
  type EditorState,
  type ElementNode,
  type LexicalEditor,
  type LexicalNode,
  type NodeKey,
  type Point,
  SKIP_DOM_SELECTION_TAG,
  SKIP_SCROLL_INTO_VIEW_TAG,
  type UpdateListenerPayload,
} from 'lexical'

/** A place in the text of a block. */
interface Place {
  text: string
  at: number
}

type PointPlace = Parameters<Point['set']>

export function followMovedText(editor: LexicalEditor): () => void {
  return editor.registerUpdateListener((update) => {
    if (!update.tags.has(COLLABORATION_TAG)) return
    const $follow = leaveLostCells(update) ?? followText(update)
    if (!$follow) return
    const root = editor.getRootElement()
    const isFocused = root !== null && root.ownerDocument.activeElement === root
    // It is a change of its own, so that the others hear where the caret is. Without the focus it
    // must not move the page's selection, which would bring the focus here.
    const tag = [SKIP_SCROLL_INTO_VIEW_TAG, ...(isFocused ? [] : [SKIP_DOM_SELECTION_TAG])]
    editor.update($follow, { discrete: true, tag })
  })
}

/** Puts the caret before the selected cells of a table that are gone: the framework keeps selecting them. */
function leaveLostCells({ prevEditorState, editorState }: UpdateListenerPayload) {
  const { _selection: selection, _nodeMap: nodes } = editorState
  if (!$isTableSelection(selection)) return undefined
  const { tableKey, anchor, focus } = selection
  if ([tableKey, anchor.key, focus.key].every((key) => nodes.has(key))) return undefined
  const former = prevEditorState._nodeMap
  let left = former.get(nodes.has(tableKey) ? anchor.key : tableKey)
  while (left && !nodes.has(left.__key)) left = former.get(left.__prev ?? left.__parent ?? 'root')
  return () => {
    const block = left && $getNodeByKey(left.__key)
    if ($isElementNode(block) && !$isRootNode(block)) block.selectEnd()
    else $getRoot().selectStart()
  }
}

function followText(update: UpdateListenerPayload) {
  const [anchor, focus] = [movedTo('anchor', update), movedTo('focus', update)]
  if (!anchor && !focus) return undefined
  return () => {
    const selection = $getSelection()
    if (!$isRangeSelection(selection)) return
    if (anchor) selection.anchor.set(...anchor)
    if (focus) selection.focus.set(...focus)
  }
}

/** Where an end of the selection belongs after a change, when that is not where it is. */
function movedTo(
  end: 'anchor' | 'focus',
  { prevEditorState, editorState, dirtyElements, dirtyLeaves }: UpdateListenerPayload,
): PointPlace | undefined {
  const former = placeIn(prevEditorState, end)
  if (!former) return undefined
  const present = placeIn(editorState, end)
  const stayed = present && likeness(former, present)
  if (stayed?.isWhole) return undefined

  return editorState.read(() => {
    const blocks = $textBlocks([...dirtyElements.keys(), ...dirtyLeaves])
    let longest = stayed?.length ?? 0
    let found: PointPlace | undefined
    for (const [block, text] of blocks) {
      for (let at = 0; at <= text.length; at += 1) {
        if (isLowSurrogate(text.charCodeAt(at))) continue
        const { isWhole, length } = likeness(former, { text, at })
        if (!isWhole || length < longest || (found && length === longest)) continue
        longest = length
        found = $pointAt(block, at)
      }
    }
    if (found || present?.text === former.text) return found
    // Whoever moved the block may not have heard yet of the last words in it.
    for (const [block, text] of blocks) {
      const at = prevEditorState._nodeMap.has(block.getKey()) ? undefined : gapIn(text, former)
      if (at !== undefined) return $pointAt(block, at)
    }
    return undefined
  })
}

function placeIn(state: EditorState, end: 'anchor' | 'focus'): Place | undefined {
  return state.read(() => {
    const selection = $getSelection()
    if (!$isRangeSelection(selection)) return undefined
    const { key, offset } = selection[end]
    const node = $getNodeByKey(key)
    const block = $textBlockOf(node)
    if (!node || !block) return undefined
    const text = $textOf(block)
    if (!$isTextNode(node)) return text === '' ? { text, at: 0 } : undefined
    let at = offset
    for (const before of block.getAllTextNodes()) {
      if (before.is(node)) break
      at += before.getTextContentSize()
    }
    return { text, at }
  })
}

/**
 * How much around two places is the same, and whether that is the whole of what one of their blocks
 * holds on either side. Nothing is like an empty block but another one.
 */
function likeness(one: Place, other: Place): { isWhole: boolean; length: number } {
  if (one.text === '' || other.text === '') {
    return { isWhole: one.text === other.text, length: 0 }
  }
  const mostBefore = Math.min(one.at, other.at)
  const mostAfter = Math.min(one.text.length - one.at, other.text.length - other.at)
  let before = 0
  while (before < mostBefore && one.text[one.at - before - 1] === other.text[other.at - before - 1])
    before += 1
  let after = 0
  while (after < mostAfter && one.text[one.at + after] === other.text[other.at + after]) after += 1
  const length = before + after
  return { isWhole: length > 0 && length === mostBefore + mostAfter, length }
}

/** Where a place is in a text that lacks some of what stands around it, and is the same otherwise. */
function gapIn(text: string, { text: former, at }: Place): number | undefined {
  let start = 0
  while (start < at && start < text.length && former[start] === text[start]) start += 1
  if (isLowSurrogate(text.charCodeAt(start))) start -= 1
  const rest = text.slice(start)
  const isLike = former.endsWith(rest) && rest.length <= former.length - at
  return isLike && text.length * 2 >= former.length ? start : undefined
}

/** The blocks that these nodes are in, with their texts. */
function $textBlocks(keys: NodeKey[]): Map<ElementNode, string> {
  const blocks = new Map<ElementNode, string>()
  for (const key of keys) {
    const block = $textBlockOf($getNodeByKey(key))
    if (block && !blocks.has(block)) blocks.set(block, $textOf(block))
  }
  return blocks
}

/** The block that a node is in, when that holds text and no other blocks. */
function $textBlockOf(node: LexicalNode | null): ElementNode | undefined {
  let block = node
  while (block && (!$isElementNode(block) || block.isInline())) block = block.getParent()
  if (!$isElementNode(block)) return undefined
  const first = block.getFirstChild()
  return $isElementNode(first) && !first.isInline() ? undefined : block
}

function $textOf(block: ElementNode): string {
  return block
    .getAllTextNodes()
    .map((text) => text.getTextContent())
    .join('')
}

function $pointAt(block: ElementNode, at: number): PointPlace {
  let left = at
  for (const text of block.getAllTextNodes()) {
    const size = text.getTextContentSize()
    if (left <= size) return [text.getKey(), left, 'text']
    left -= size
  }
  return [block.getKey(), 0, 'element']
}
