/** Mentions that are put in, found their target, or went away, by a decision outside of the text. */
import {
  $createMentionNode,
  $isMentionNode,
  type MentionNode,
} from '@zarvo/content-domain/mention-node'
import type { MentionReference } from '@zarvo/contracts/daemon/content/rich-document'
import {
  $createParagraphNode,
  $createTextNode,
  $getNodeByKey,
  $getRoot,
  $getSelection,
  $insertNodes,
  $isRangeSelection,
  type NodeKey,
  type RangeSelection,
} from 'lexical'

/** Where text goes that nobody types: at the selection, or else at the end. */
export function $placeForText(): RangeSelection {
  const selection = $getSelection()
  if ($isRangeSelection(selection)) return selection
  const root = $getRoot()
  if (root.isEmpty()) root.append($createParagraphNode())
  return root.selectEnd()
}

export function $addMention(reference: MentionReference): void {
  $placeForText()
  $insertNodes([$createMentionNode(reference), $createTextNode(' ')])
}

/**
 * Points an unresolved mention at what it names. When it has changed meanwhile, every other one of
 * that name is meant. Answers whether there was any.
 */
export function $resolveMention(key: NodeKey, reference: MentionReference): boolean {
  const node = $getNodeByKey(key)
  const named =
    $isMentionNode(node) && node.reference.unresolved
      ? [node]
      : $mentions().filter(
          ({ reference: { unresolved, label } }) =>
            unresolved && comparable(label) === comparable(reference.label),
        )
  for (const mention of named) {
    mention.replace($createMentionNode(reference).setFormat(mention.getFormat()))
  }
  return named.length > 0
}

export function $removeMentions(href: string): void {
  for (const mention of $mentions()) if (mention.reference.href === href) mention.remove()
}

function $mentions(): MentionNode[] {
  return $getRoot().getAllTextNodes().filter($isMentionNode)
}

function comparable(label: string): string {
  return label.trim().toLowerCase()
}
