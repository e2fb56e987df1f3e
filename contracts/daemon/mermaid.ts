/**
 * Places inside a card's content. A Markdown file changes under what points
 * into it, so a place in it is kept as a quote: the exact text with some context, found again by
 * searching and never guessed when several places fit. Comments and evidence keep their places the
 * same way. A place in a diagram is one of its nodes.
 */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { isBlank } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'

const QUOTE_LENGTH = 8000
const QUOTE_CONTEXT = 64
/** How many nodes of a diagram a card remembers the places of. */
export const MAX_MERMAID_POSITIONS = 200
const NODE_OFFSET = 10_000

/** A place in a text, kept by its words and found again by searching for them. */
export interface TextQuote {
  exact: string
  /** The text just before and just after the quote. */
  prefix: string
  suffix: string
  /** Where the quote stood in the text it was cut from. */
  start: number
  end: number
}

const HEADINGS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const
const ELEMENTS = [
  ...HEADINGS,
  'p',
  'li',
  'blockquote',
  'pre',
  'code',
  'td',
  'th',
  'a',
  'strong',
  'b',
  'em',
  'i',
  's',
  'del',
] as const

export type MarkdownHeading = (typeof HEADINGS)[number]
export type MarkdownElement = (typeof ELEMENTS)[number]

export type MarkdownTarget =
  | { kind: 'range'; quote: TextQuote }
  | { kind: 'element'; quote: TextQuote; tag: MarkdownElement }
  /** A heading and what follows it, up to the next heading of its level or a higher one. */
  | { kind: 'section'; quote: TextQuote; tag: MarkdownHeading }

export interface MermaidNode {
  diagram: 'flowchart' | 'class'
  id: string
}

export interface MermaidNodeTarget extends MermaidNode {
  kind: 'node'
}

/** How far the person moved a node from where the diagram's own layout puts it. */
export interface MermaidNodePosition extends MermaidNode {
  x: number
  y: number
}

/** A checked copy of a quote; whoever keeps a place in a text checks it here. */
export function parseTextQuote(value: unknown): TextQuote {
  if (jsonObject(value) && onlyKeys(value, ['exact', 'prefix', 'suffix', 'start', 'end'])) {
    const { exact, prefix, suffix, start, end } = value
    if (
      typeof exact === 'string' &&
      !isBlank(exact) &&
      exact.length <= QUOTE_LENGTH &&
      typeof prefix === 'string' &&
      prefix.length <= QUOTE_CONTEXT &&
      typeof suffix === 'string' &&
      suffix.length <= QUOTE_CONTEXT &&
      isOffset(start) &&
      isOffset(end) &&
      end - start === exact.length
    ) {
      return { exact, prefix, suffix, start, end }
    }
  }
  throw new Error(
    'Markdown targets need a text quote (1–8000 characters), context, and valid offsets.',
  )
}

function isOffset(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0
}

export function parseMarkdownTarget(value: unknown): MarkdownTarget {
  const kind = jsonObject(value) ? value['kind'] : undefined
  if (
    !jsonObject(value) ||
    !isOneOf(['range', 'element', 'section'], kind) ||
    !onlyKeys(value, kind === 'range' ? ['kind', 'quote'] : ['kind', 'quote', 'tag'])
  ) {
    throw new Error('Invalid Markdown connection target.')
  }
  const quote = parseTextQuote(value['quote'])
  const tag = value['tag']
  if (kind === 'range') return { kind, quote }
  if (kind === 'element' && isOneOf(ELEMENTS, tag)) return { kind, tag, quote }
  if (kind === 'section' && isOneOf(HEADINGS, tag)) return { kind, tag, quote }
  throw new Error('Invalid Markdown target element.')
}

export function markdownQuote(text: string, start: number, end: number): TextQuote {
  return {
    exact: text.slice(start, end),
    prefix: text.slice(Math.max(0, start - QUOTE_CONTEXT), start),
    suffix: text.slice(end, end + QUOTE_CONTEXT),
    start,
    end,
  }
}

/** Every offset where a text occurs in another, overlapping ones too; at most `limit` of them. */
export function occurrences(text: string, part: string, limit = Infinity): number[] {
  const found: number[] = []
  if (part === '') return found
  for (let at = text.indexOf(part); at >= 0 && found.length < limit;) {
    found.push(at)
    at = text.indexOf(part, at + 1)
  }
  return found
}

/**
 * Where a quote may stand in a text. One offset means that it was found; several mean that its
 * words and context fit more than one place, and the caller must not pick among them.
 */
export function locateMarkdownQuote(text: string, quote: TextQuote): number[] {
  const found = occurrences(text, quote.exact)
  if (found.length < 2) return found
  const fitting = found.filter(
    (at) =>
      text.endsWith(quote.prefix, at) && text.startsWith(quote.suffix, at + quote.exact.length),
  )
  return fitting.length > 0 ? fitting : found
}

/** Tells nodes apart across both kinds of diagram. */
export function mermaidKey(node: MermaidNode): string {
  return JSON.stringify([node.diagram, node.id])
}

function mermaidNode(value: Record<string, unknown>): MermaidNode | undefined {
  const { diagram, id } = value
  return isOneOf(['flowchart', 'class'], diagram) &&
    typeof id === 'string' &&
    !isBlank(id) &&
    id.length <= 500 &&
    !/[\0-\x1f]/.test(id)
    ? { diagram, id }
    : undefined
}

export function parseMermaidTarget(value: unknown): MermaidNodeTarget {
  const node =
    jsonObject(value) && value['kind'] === 'node' && onlyKeys(value, ['kind', 'diagram', 'id'])
      ? mermaidNode(value)
      : undefined
  if (!node) throw new Error('Mermaid connection targets require a flowchart or class node id.')
  return { kind: 'node', ...node }
}

function isNodeOffset(value: unknown): value is number {
  return Number.isFinite(value) && Math.abs(value as number) <= NODE_OFFSET
}

export function parseMermaidPositions(value: unknown): MermaidNodePosition[] {
  if (!Array.isArray(value) || value.length > MAX_MERMAID_POSITIONS) {
    throw new Error('A Mermaid card supports at most 200 positioned nodes.')
  }
  const seen = new Set<string>()
  return value.map((entry: unknown) => {
    const node =
      jsonObject(entry) && onlyKeys(entry, ['diagram', 'id', 'x', 'y'])
        ? mermaidNode(entry)
        : undefined
    const { x, y } = jsonObject(entry) ? entry : {}
    if (!node || !isNodeOffset(x) || !isNodeOffset(y)) {
      throw new Error('Mermaid node offsets require finite coordinates (±10000).')
    }
    const key = mermaidKey(node)
    if (seen.has(key)) {
      throw new Error('Mermaid node positions must have unique ids per diagram type.')
    }
    seen.add(key)
    return { ...node, x, y }
  })
}
