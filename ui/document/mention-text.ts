/** Mentions as they are typed: the trigger before the caret, and what takes its place. */
import { $createMentionNode, $isMentionNode } from '@zarvo/content-domain/mention-node'
import type { MentionReference } from '@zarvo/contracts/daemon/content/rich-document'
import { $isCodeNode } from '@lexical/code'
import {
  $addUpdateTag,
  $createTextNode,
  $findMatchingParent,
  $getNodeByKey,
  $getSelection,
  $isRangeSelection,
  $isTextNode,
  HISTORY_PUSH_TAG,
  type NodeKey,
  type TextNode,
} from 'lexical'
import { type MentionTrigger, parseMentionTrigger } from '../mention/index.ts'

/** A trigger with the text node that it stands in. */
export interface TypedMention extends MentionTrigger {
  key: NodeKey
  /** Where the caret stood. */
  end: number
}

/** Nothing while the caret is in code, where triggers are plain text. */
export function $typedMention(captures: boolean): TypedMention | undefined {
  const selection = $getSelection()
  if (!$isRangeSelection(selection) || !selection.isCollapsed()) return undefined
  const { anchor } = selection
  const node = anchor.getNode()
  if (!$isTextNode(node) || $isMentionNode(node) || node.hasFormat('code')) return undefined
  if ($findMatchingParent(node, $isCodeNode)) return undefined
  const trigger = parseMentionTrigger(node.getTextContent().slice(0, anchor.offset), { captures })
  return trigger && { ...trigger, key: node.getKey(), end: anchor.offset }
}

/** Puts a mention and a space in the place of what was typed. False when that is not there anymore. */
export function $replaceTyped(typed: TypedMention, reference: MentionReference): boolean {
  const node = $typedNode(typed)
  if (!node) return false
  const pieces = node.splitText(typed.start, typed.end)
  const piece = typed.start === 0 ? pieces[0] : pieces[1]
  const mention = $createMentionNode(reference).setFormat(node.getFormat())
  const space = $createTextNode(' ').setFormat(node.getFormat())
  piece?.replace(mention)
  mention.insertAfter(space)
  space.select(1, 1)
  // Undo gives back what was typed.
  $addUpdateTag(HISTORY_PUSH_TAG)
  return true
}

/** Goes on typing: `completion` takes the place of the query, and the trigger stays open. */
export function $completeTyped(typed: TypedMention, completion: string): void {
  const node = $typedNode(typed)
  const text = typed.trigger + completion
  node?.spliceText(typed.start, typed.end - typed.start, text, true)
}

/** Somebody else may have changed the text meanwhile. */
function $typedNode({
  key,
  start,
  end,
  trigger,
  query,
  closed,
}: TypedMention): TextNode | undefined {
  const node = $getNodeByKey(key)
  const text = trigger + query + (closed ? ']]' : '')
  const isThere =
    $isTextNode(node) && node.isAttached() && node.getTextContent().slice(start, end) === text
  return isThere ? node : undefined
}
