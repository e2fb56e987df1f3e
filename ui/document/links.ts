/** Links and mentions as somebody clicks them. */
import { $isMentionNode } from '@zarvo/content-domain/mention-node'
import type { MentionReference } from '@zarvo/contracts/daemon/content/rich-document'
import { $isLinkNode } from '@lexical/link'
import {
  $findMatchingParent,
  $getNearestNodeFromDOMNode,
  type LexicalEditor,
  type NodeKey,
} from 'lexical'

export interface MentionClick {
  /** The clicked node; empty when the editor has none for the element. */
  key: NodeKey
  reference: MentionReference
}

/** What links may lead to. Scripts and anything else that runs in the page are refused. */
export function isAllowedLinkUrl(url: string): boolean {
  return /^(?:https?:\/\/|mailto:|tel:|[#/?])/i.test(url.trim())
}

/** The mention, or the link to content, that a click means. */
export function mentionAtClick(
  editor: LexicalEditor,
  root: HTMLElement,
  event: MouseEvent,
): MentionClick | undefined {
  const element = clickedLink(root, event)
  if (!element) return undefined
  return editor.read(() => {
    const node = $getNearestNodeFromDOMNode(element)
    if ($isMentionNode(node)) return { key: node.getKey(), reference: node.reference }
    const href =
      (node && $findMatchingParent(node, $isLinkNode))?.getURL() ?? element.getAttribute('href')
    if (!href?.startsWith('zarvo:')) return undefined
    return { key: node?.getKey() ?? '', reference: { href, label: element.textContent ?? '' } }
  })
}

/** The address of an ordinary web link that a click means. */
export function webLinkAtClick(root: HTMLElement, event: MouseEvent): string | undefined {
  const element = clickedLink(root, event)
  const address = element instanceof HTMLAnchorElement ? element.href : ''
  return /^(?:https?|mailto|tel):/.test(address) ? address : undefined
}

function clickedLink(root: HTMLElement, event: MouseEvent): Element | undefined {
  if (event.button !== 0 || event.shiftKey || event.altKey) return undefined
  const element = event.target instanceof Element && event.target.closest('.zarvo-mention, a')
  return element && root.contains(element) ? element : undefined
}
