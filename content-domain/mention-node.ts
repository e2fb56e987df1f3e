/**
 * Mentions in rich documents: labelled references to Desk content, people, agents and files that
 * stand in the text as one piece. A `[[Title]]` that names nothing yet is a mention too, an
 * unresolved one.
 */

import { jsonObject } from '@zarvo/basics/json'
import { isText } from '@zarvo/basics/text'
import {
  isMentionKind,
  MENTION_HREF,
  type MentionReference,
} from '@zarvo/contracts/daemon/content/rich-document'
import {
  $applyNodeReplacement,
  type EditorConfig,
  type LexicalNode,
  type SerializedTextNode,
  type Spread,
  TextNode,
} from 'lexical'

export type SerializedMentionNode = Spread<{ reference: MentionReference }, SerializedTextNode>

/** An element of the page; programs without a page know its type through the editor alone. */
type PageElement = ReturnType<TextNode['createDOM']>

/** The longest label that a mention can have. */
export const MENTION_LABEL_LENGTH = 1000

export function isMentionHref(href: unknown): href is string {
  return typeof href === 'string' && MENTION_HREF.test(href)
}

/** The reference that a mention keeps of a value; what it has no use for is left out. */
export function mentionNodeReference(value: unknown): MentionReference {
  if (!jsonObject(value) || !isText(value.label, MENTION_LABEL_LENGTH, true)) {
    throw new Error('Invalid mention.')
  }
  const { label, href, kind } = value
  if (value.unresolved === true) return { label, unresolved: true }
  if (!isMentionHref(href)) throw new Error('Invalid mention.')
  return { href, label, ...(isMentionKind(kind) && { kind }) }
}

/**
 * What a mention made without a value holds: editors make one to learn the defaults, and a shared
 * document fills in the rest right after making it.
 */
const BLANK: MentionReference = { label: '', unresolved: true }

export class MentionNode extends TextNode {
  /** @internal Shared documents carry it under this very name. */
  __reference: MentionReference

  constructor(value: unknown = BLANK) {
    const reference = value === BLANK ? BLANK : mentionNodeReference(value)
    super(reference.label)
    this.__reference = reference
  }

  override $config() {
    return this.config('zarvo-mention', { extends: TextNode })
  }

  get reference(): MentionReference {
    return this.getLatest().__reference
  }

  override afterCloneFrom(previous: this): void {
    super.afterCloneFrom(previous)
    this.__reference = previous.__reference
  }

  static override importJSON(saved: SerializedMentionNode): MentionNode {
    if (saved.version !== 1) throw new Error('Unsupported mention version.')
    return $createMentionNode(saved.reference).updateFromJSON(saved).setMode('token')
  }

  override exportJSON(): SerializedMentionNode {
    return { ...super.exportJSON(), version: 1, reference: this.reference }
  }

  override createDOM(config: EditorConfig): PageElement {
    const element = super.createDOM(config)
    const { label, kind, unresolved } = this.__reference
    element.classList.add('zarvo-mention')
    if (unresolved) element.classList.add('zarvo-mention-unresolved')
    if (kind !== undefined) element.dataset.mentionKind = kind
    element.title = label
    element.spellcheck = false
    return element
  }

  override updateDOM(previous: this, element: PageElement, config: EditorConfig): boolean {
    const isOther = previous.__reference !== this.__reference
    return isOther || super.updateDOM(previous, element, config)
  }

  override isTextEntity(): true {
    return true
  }

  override canInsertTextBefore(): false {
    return false
  }

  override canInsertTextAfter(): false {
    return false
  }
}

export function $createMentionNode(value: unknown): MentionNode {
  return $applyNodeReplacement(new MentionNode(value).setMode('token'))
}

export function $isMentionNode(node: LexicalNode | null | undefined): node is MentionNode {
  return node instanceof MentionNode
}
