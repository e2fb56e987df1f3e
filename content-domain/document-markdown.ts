/**
 * What rich documents are made of and how they read as Markdown. Every editor and every conversion
 * of a document registers exactly `DOCUMENT_NODES`: a shared document keeps its content only
 * between editors that know the same nodes.
 */

import { MENTION_LINK } from '@zarvo/contracts/daemon/content/rich-document'
import { CodeHighlightNode, CodeNode } from '@lexical/code'
import { LinkNode } from '@lexical/link'
import { ListItemNode, ListNode } from '@lexical/list'
import type { TextMatchTransformer, Transformer } from '@lexical/markdown'
import { HeadingNode, QuoteNode } from '@lexical/rich-text'
import { TableCellNode, TableNode, TableRowNode } from '@lexical/table'
import type { Klass, LexicalNode, TextNode } from 'lexical'
import { tableTransformer } from './document-tables.ts'
import { BLOCK_TRANSFORMERS } from './markdown-blocks.ts'
import { FORMAT_EDGES } from './markdown-formats.ts'
import {
  $createMentionNode,
  $isMentionNode,
  MENTION_LABEL_LENGTH,
  MentionNode,
} from './mention-node.ts'

export const DOCUMENT_NODES: readonly Klass<LexicalNode>[] = [
  HeadingNode,
  QuoteNode,
  ListNode,
  ListItemNode,
  CodeNode,
  CodeHighlightNode,
  LinkNode,
  TableNode,
  TableRowNode,
  TableCellNode,
  MentionNode,
]

/** Holds where no backslash makes the next character plain. */
const UNESCAPED = String.raw`(?<=(?:^|[^\\])(?:\\\\)*)`

const MENTION_PATTERN =
  UNESCAPED +
  String.raw`\[(?<label>(?:[^\]\\\n]|\\.){1,${MENTION_LABEL_LENGTH}})\]` +
  String.raw`\((?<href>${MENTION_LINK})\)`

const WIKI_PATTERN = UNESCAPED + String.raw`\[\[(?<label>[^[\]\n]{1,${MENTION_LABEL_LENGTH}})\]\]`

/** `[Label](zarvo:…)`; links to anything else are the link transformer's. */
export const MENTION: TextMatchTransformer = {
  type: 'text-match',
  dependencies: [MentionNode],
  trigger: ')',
  importRegExp: new RegExp(MENTION_PATTERN),
  regExp: new RegExp(`${MENTION_PATTERN}$`),
  export(node, _, exportFormat) {
    if (!$isMentionNode(node)) return null
    const { href, label } = node.reference
    const written =
      href === undefined
        ? `[[${label.replaceAll(']]', '] ]')}]]`
        : `[${node.getTextContent().replace(/[\\[\]]/g, '\\$&')}](${href})`
    // Bold and its like may begin or end with a mention. Code cannot hold one and leaves it alone.
    return exportFormat(node, 'x').replace(/`?x`?/, () => written)
  },
  replace(text, { groups }) {
    const label = groups?.label?.replace(/\\(.)/g, '$1') ?? ''
    $putMention(text, { href: groups?.href, label })
  },
}

/** `[[Title]]`, which becomes an unresolved mention. */
export const WIKI_LINK: TextMatchTransformer = {
  type: 'text-match',
  dependencies: [MentionNode],
  trigger: ']',
  importRegExp: new RegExp(WIKI_PATTERN),
  regExp: new RegExp(`${WIKI_PATTERN}$`),
  replace(text, { groups }) {
    $putMention(text, { label: groups?.label?.trim() ?? '', unresolved: true })
  },
}

/** Puts a mention in the place of a text, which stays as it is when nothing would show. */
function $putMention(
  text: TextNode,
  reference: { label: string; href?: string; unresolved?: true },
): void {
  if (reference.label.trim() === '') return
  text.replace($createMentionNode(reference).setFormat(text.getFormat()))
}

/** The first one that matches wins, so mentions come before links. */
export const DOCUMENT_TRANSFORMERS: Transformer[] = [
  MENTION,
  WIKI_LINK,
  FORMAT_EDGES,
  ...BLOCK_TRANSFORMERS,
  tableTransformer(() => DOCUMENT_TRANSFORMERS),
]
