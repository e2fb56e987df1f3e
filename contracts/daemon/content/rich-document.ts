/**
 * The one form of every rich text: the editor's own state, kept as JSON text in a versioned record.
 * Plain text, links and mentioned people are drawn out of it for search, quotes, evidence and
 * notifications; they are derived each time, and the editor's state stays the truth.
 */

import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { contentLinkTarget, ITEM_LINK, PERSON_LINK, record, text } from './identity.ts'

export interface RichDocument {
  version: 1
  editorState: string
}

/** What a mention in a document points at; an unresolved one is a typed name that named nothing. */
export type MentionReference =
  | { href: string; label: string; kind?: string; unresolved?: undefined }
  | { label: string; unresolved: true; href?: undefined; kind?: undefined }

/** A document's plain text, one block a line, and where it links to items. */
export interface DocumentAnchors {
  text: string
  links: ContentTextLink[]
}

/** A stretch of a text that links to an item. */
export interface ContentTextLink {
  targetId: string
  start: number
  /** The offset after its last character. */
  end: number
}

export const documentNodeTypes = [
  'root',
  'paragraph',
  'text',
  'linebreak',
  'tab',
  'heading',
  'quote',
  'list',
  'listitem',
  'link',
  'code',
  'code-highlight',
  'table',
  'tablerow',
  'tablecell',
  'zarvo-mention',
] as const

const STATE_LENGTH = 4_000_000
const TEXT_LENGTH = 1_000_000
const NODES = 10_000
const DEPTH = 32

const AGENT_LINK = 'zarvo:agent__[a-z][a-z0-9-]{0,39}'
const FILE_LINK = 'file:///(?:[A-Za-z0-9._~$&+,;=:@/-]|%[0-9A-Fa-f]{2}){1,4096}'
/** What a mention may point at, as the text of a pattern. */
export const MENTION_LINK = `(?:${ITEM_LINK}|${PERSON_LINK}|${AGENT_LINK}|${FILE_LINK})`
export const MENTION_HREF = new RegExp(`^${MENTION_LINK}$`)
const personPattern = new RegExp(`^${PERSON_LINK}$`)

/** A document that holds a plain text, each of its lines a paragraph. */
export function contentDocument(plain = ''): RichDocument {
  const block = { direction: null, format: '', indent: 0, version: 1 }
  const paragraphs = plain.split('\n').map((line) => ({
    ...block,
    type: 'paragraph',
    textFormat: 0,
    textStyle: '',
    children: line === '' ? [] : [textNode(line)],
  }))
  const root = { ...block, type: 'root', children: paragraphs }
  return { version: 1, editorState: JSON.stringify({ root }) }
}

function textNode(line: string) {
  return { type: 'text', version: 1, text: line, detail: 0, format: 0, mode: 'normal', style: '' }
}

/** Whether a mention's kind is a short word that an icon can be chosen by. */
export function isMentionKind(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z-]{1,20}$/.test(value)
}

export function mentionReference(value: unknown): asserts value is MentionReference {
  const { href, label, kind, unresolved } = record(value, ['href', 'label', 'kind', 'unresolved'])
  text(label, 1000, true)
  const sound =
    unresolved === true
      ? href === undefined && kind === undefined
      : unresolved === undefined &&
        typeof href === 'string' &&
        MENTION_HREF.test(href) &&
        (kind === undefined || isMentionKind(kind))
  if (!sound) {
    throw new Error('Document mentions need a Desk content, person, agent or file reference.')
  }
}

export function validateContentDocument(value: unknown): asserts value is RichDocument {
  const { version, editorState } = record(value, ['version', 'editorState'])
  if (version !== 1) throw new Error('A document needs version 1.')
  text(editorState, STATE_LENGTH, true)
  const { root } = record(parsedState(editorState), ['root'])
  const size = { nodes: 0, characters: 0 }
  checkNode(root, 0, size)
  if (size.characters > TEXT_LENGTH) {
    throw new Error('A document supports at most 1,000,000 characters.')
  }
}

function parsedState(editorState: string): unknown {
  try {
    return JSON.parse(editorState)
  } catch {
    // The reader's own message would quote the person's text.
    throw new Error('A document needs a readable editor state.')
  }
}

function checkNode(node: unknown, depth: number, size: { nodes: number; characters: number }) {
  size.nodes += 1
  if (
    !jsonObject(node) ||
    !isOneOf(documentNodeTypes, node.type) ||
    node.version !== 1 ||
    depth > DEPTH ||
    size.nodes > NODES ||
    (node.type === 'root') !== (depth === 0)
  ) {
    throw new Error('Document nodes need a supported type, version and bounded hierarchy.')
  }
  if (node.text !== undefined) {
    text(node.text, TEXT_LENGTH)
    size.characters += node.text.length
  }
  if (node.type === 'zarvo-mention') mentionReference(node.reference)
  if (node.children !== undefined) {
    if (!Array.isArray(node.children)) throw new Error('Document children must be nodes.')
    for (const child of node.children) checkNode(child, depth + 1, size)
  } else if (depth === 0) {
    throw new Error('A document needs a root with children.')
  }
}

/** Whether a field's value is a rich text; whether it is a sound one is not asked. */
export function isRichTextValue(value: unknown): value is RichDocument {
  return jsonObject(value) && value.version === 1 && typeof value.editorState === 'string'
}

/** The root node of any document, checked or not; nothing when it cannot be read. */
function rootOf(document: RichDocument | undefined): unknown {
  try {
    const state: unknown = document && JSON.parse(document.editorState)
    return jsonObject(state) ? state.root : undefined
  } catch {
    return undefined
  }
}

/**
 * Visits the nodes of a tree, each before its children, and leaves it after them. It keeps its own
 * stack, since documents that were never checked may be nested deeper than calls can be.
 */
function walk(
  root: unknown,
  enter: (node: JsonObject) => void,
  leave?: (node: JsonObject) => void,
): void {
  const open: { node: JsonObject; next: number }[] = []
  const visit = (node: unknown) => {
    if (!jsonObject(node)) return
    enter(node)
    open.push({ node, next: 0 })
  }
  visit(root)
  for (let top = open.at(-1); top; top = open.at(-1)) {
    const { children } = top.node
    if (Array.isArray(children) && top.next < children.length) visit(children[top.next++])
    else {
      open.pop()
      leave?.(top.node)
    }
  }
}

function linkTarget(node: JsonObject): string | undefined {
  if (node.type === 'link') return contentLinkTarget(node.url)
  if (node.type === 'zarvo-mention' && jsonObject(node.reference)) {
    return contentLinkTarget(node.reference.href)
  }
  return undefined
}

/** A document's plain text with its links to items; an unreadable one has neither. */
export function contentDocumentAnchors(document: RichDocument | undefined): DocumentAnchors {
  let raw = ''
  const links: ContentTextLink[] = []
  const starts: number[] = []
  walk(
    rootOf(document),
    (node) => {
      starts.push(raw.length)
      if (typeof node.text === 'string') raw += node.text
      else if (node.type === 'linebreak') raw += '\n'
    },
    (node) => {
      const start = starts.pop() ?? 0
      // A link stays inside its line; every other node with children ends one.
      if (Array.isArray(node.children) && node.type !== 'link') raw += '\n'
      const targetId = linkTarget(node)
      if (targetId && raw.length > start) links.push({ targetId, start, end: raw.length })
    },
  )
  return tidyAnchors(raw, links)
}

/** Makes runs of line feeds one and trims the text, carrying the links along. */
function tidyAnchors(raw: string, links: ContentTextLink[]): DocumentAnchors {
  const offsets = new Uint32Array(raw.length + 1)
  let kept = 0
  let afterLineFeed = false
  for (let at = 0; at < raw.length; at += 1) {
    offsets[at] = kept
    const lineFeed = raw.charCodeAt(at) === 10
    if (!(lineFeed && afterLineFeed)) kept += 1
    afterLineFeed = lineFeed
  }
  offsets[raw.length] = kept

  const collapsed = raw.replace(/\n+/g, '\n')
  const plain = collapsed.trim()
  const lead = collapsed.length - collapsed.trimStart().length
  const place = (at: number) => Math.min(Math.max((offsets[at] ?? 0) - lead, 0), plain.length)
  const placed = links
    .toSorted((a, b) => a.start - b.start || a.end - b.end)
    .map(({ targetId, start, end }) => {
      const from = place(start)
      return { targetId, start: from, end: from + plain.slice(from, place(end)).trimEnd().length }
    })
  return { text: plain, links: placed.filter(({ start, end }) => start < end) }
}

export function contentDocumentText(document: RichDocument | undefined): string {
  return contentDocumentAnchors(document).text
}

/** What a pattern captures of the links of a document's mentions, each once, in their order. */
export function mentionedIn(document: RichDocument | undefined, pattern: RegExp): string[] {
  const found = new Set<string>()
  walk(rootOf(document), (node) => {
    if (node.type !== 'zarvo-mention' || !jsonObject(node.reference)) return
    const { href } = node.reference
    const capture = typeof href === 'string' ? pattern.exec(href)?.[1] : undefined
    if (capture !== undefined) found.add(capture)
  })
  return [...found]
}

/** The accounts of the people whom a document mentions. */
export function contentDocumentPeople(document: RichDocument | undefined): string[] {
  return mentionedIn(document, personPattern)
}
