/**
 * Places within a rendered document, kept as quotes of its text: they survive edits elsewhere and leave
 * the document itself alone. A place is found again only where a single one fits, and never guessed.
 */
import { locateMarkdownQuote, markdownQuote, parseMarkdownTarget } from '@zarvo/contracts/daemon'
import type { AnchorResolution } from '@zarvo/contracts/daemon/anchor-resolutions'
import type {
  MarkdownElement,
  MarkdownHeading,
  MarkdownTarget,
} from '@zarvo/contracts/daemon/mermaid'
import { RenderedText } from './rendered-text.ts'

const HEADINGS = 'h1,h2,h3,h4,h5,h6'
const ELEMENTS = `${HEADINGS},p,li,blockquote,pre,code,td,th,a,strong,b,em,i,s,del`

type Status = AnchorResolution['status']

/** Where a target is now. A heading's own element stands for it when it is the end of a connection. */
export type ResolvedTarget =
  | { status: 'resolved'; range: Range }
  | { status: 'ambiguous' | 'not currently found' }

export type TargetRect = Pick<AnchorResolution, 'rect'> & { status: Status }

export function markdownText(root: HTMLElement): RenderedText {
  return new RenderedText(root)
}

function contentsOf(element: Element): Range {
  const range = document.createRange()
  range.selectNodeContents(element)
  return range
}

const tagOf = (element: Element) => element.tagName.toLowerCase()

export function markdownRangeTarget(rendered: RenderedText, range: Range): MarkdownTarget | null {
  const { root, text } = rendered
  const isInside = root.contains(range.startContainer) && root.contains(range.endContainer)
  const span = isInside && !range.collapsed ? rendered.span(range) : undefined
  return span ? { kind: 'range', quote: markdownQuote(text, span.start, span.end) } : null
}

export function markdownElementTarget(
  rendered: RenderedText,
  element: Element,
  kind: 'element' | 'section' = 'element',
): MarkdownTarget | null {
  const isTarget = rendered.root.contains(element) && element.matches(ELEMENTS)
  const span = isTarget ? rendered.span(contentsOf(element)) : undefined
  if (!span) return null
  const quote = markdownQuote(rendered.text, span.start, span.end)
  return kind === 'section'
    ? { kind, tag: tagOf(element) as MarkdownHeading, quote }
    : { kind, tag: tagOf(element) as MarkdownElement, quote }
}

/** The element at a node, or above it, that can be a target. */
export function markdownElement(root: HTMLElement, node: Node): Element | null {
  const element = node instanceof Element ? node : node.parentElement
  const found = element?.closest(ELEMENTS) ?? null
  return root.contains(found) ? found : null
}

/** The heading of the section that an element stands in. */
export function markdownSection(root: HTMLElement, element: Element): Element | null {
  const isBefore = (heading: Element) =>
    heading === element ||
    (heading.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
  return [...root.querySelectorAll(HEADINGS)].findLast(isBefore) ?? null
}

/** A quote may be longer than is kept. */
export function validMarkdownTarget(target: MarkdownTarget): boolean {
  try {
    parseMarkdownTarget(target)
    return true
  } catch {
    return false
  }
}

export function resolveMarkdownTarget(
  rendered: RenderedText,
  target: MarkdownTarget,
): ResolvedTarget {
  const { quote } = target
  const found = locateMarkdownQuote(rendered.text, quote)
  if (target.kind === 'range') {
    const [start] = found
    if (found.length > 1) return { status: 'ambiguous' }
    if (start === undefined) return { status: 'not currently found' }
    return { status: 'resolved', range: rendered.range(start, start + quote.exact.length) }
  }

  const places = new Map<number, Element>()
  for (const element of rendered.root.querySelectorAll(target.tag)) {
    const span = rendered.span(contentsOf(element))
    if (!span || places.has(span.start) || !found.includes(span.start)) continue
    if (span.end - span.start === quote.exact.length) places.set(span.start, element)
  }
  const [element] = places.values()
  if (!element) return { status: 'not currently found' }
  if (places.size > 1) return { status: 'ambiguous' }
  const range = target.kind === 'section' ? sectionOf(rendered.root, element) : contentsOf(element)
  return { status: 'resolved', range }
}

/** From a heading up to the next one of its level or a higher one. */
function sectionOf(root: HTMLElement, heading: Element): Range {
  const headings = [...root.querySelectorAll(HEADINGS)]
  const next = headings
    .slice(headings.indexOf(heading) + 1)
    .find(({ tagName }) => tagName <= heading.tagName)
  const range = document.createRange()
  range.setStartBefore(heading)
  if (next) range.setEndBefore(next)
  else range.setEnd(root, root.childNodes.length)
  return range
}

/**
 * Where a target shows within its card, in the card's own measure whatever the zoom is. `scroll` is what
 * the document scrolls in.
 */
export function markdownTargetRect(
  rendered: RenderedText,
  target: MarkdownTarget,
  scroll: HTMLElement,
  card: HTMLElement,
): TargetRect {
  const resolved = resolveMarkdownTarget(rendered, target)
  if (resolved.status !== 'resolved') return resolved
  const origin = card.getBoundingClientRect()
  const scale = origin.width / card.offsetWidth
  const boxes = [...resolved.range.getClientRects()].filter(
    ({ width, height }) => width > 0 && height > 0,
  )
  if (boxes.length === 0 || !(scale > 0)) return { status: 'hidden' }

  const view = scroll.getBoundingClientRect()
  const shown = boxes
    .map((box) => ({
      left: Math.max(box.left, view.left),
      top: Math.max(box.top, view.top),
      right: Math.min(box.right, view.right),
      bottom: Math.min(box.bottom, view.bottom),
    }))
    .filter(({ left, top, right, bottom }) => right > left && bottom > top)
  if (shown.length === 0) return { status: 'offscreen' }
  const left = Math.min(...shown.map((box) => box.left))
  const top = Math.min(...shown.map((box) => box.top))
  const right = Math.max(...shown.map((box) => box.right))
  const bottom = Math.max(...shown.map((box) => box.bottom))
  return {
    status: 'resolved',
    rect: {
      x: (left - origin.left) / scale,
      y: (top - origin.top) / scale,
      width: (right - left) / scale,
      height: (bottom - top) / scale,
    },
  }
}

/** The same for an end of a connection, which stands at the heading of a section. */
export function markdownAnchorRect(
  rendered: RenderedText,
  target: MarkdownTarget,
  scroll: HTMLElement,
  card: HTMLElement,
): TargetRect {
  return markdownTargetRect(rendered, asAnchor(target), scroll, card)
}

export function asAnchor(target: MarkdownTarget): MarkdownTarget {
  return target.kind === 'section' ? { ...target, kind: 'element' } : target
}
