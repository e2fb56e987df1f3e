/**
 * Tells a canvas where the ends of its connections are in a Markdown card, and where the chosen place is:
 * once for each drawn frame in which anything changed, and only what is new.
 */
import type { AnchorResolution } from '@zarvo/contracts/daemon/anchor-resolutions'
import type { CanvasContentTarget } from '@zarvo/contracts/daemon/content/canvas'
import type { MarkdownTarget } from '@zarvo/contracts/daemon/mermaid'
import { onBeforeUnmount, onMounted, ref } from 'vue'
import {
  asAnchor,
  markdownAnchorRect,
  markdownTargetRect,
  markdownText,
  paintRanges,
  type RenderedText,
  resolveMarkdownTarget,
} from '../anchors/index.ts'

const HIGHLIGHT = 'zarvo-markdown-connection'

export type CardRect = NonNullable<AnchorResolution['rect']>

/** An end of a connection that stands in the card. */
export interface CardAnchor {
  id: string
  binding: CanvasContentTarget
}

export interface CardMeasuringOptions {
  /** What the document scrolls in. */
  scroll: () => HTMLElement | null
  /** The rendered document; none while its source shows. */
  content: () => HTMLElement | undefined
  /** Whether the file could be read. */
  isRead: () => boolean
  anchors: () => readonly CardAnchor[]
  /** Those that belong to saved connections. */
  connected: () => readonly string[]
  /** The chosen place, as long as connections can begin there. */
  chosen: () => MarkdownTarget | undefined
  onAnchors: (resolutions: AnchorResolution[]) => void
  onChosen: (target: MarkdownTarget | null, rect: CardRect | null) => void
}

export function useCardMeasuring(options: CardMeasuringOptions) {
  const { scroll, content, isRead, anchors, connected, chosen } = options
  const owner = {}
  /** The chosen place shows, and connections can begin there. */
  const hasHandles = ref(false)
  let frame = 0
  let toldAnchors = '[]'
  let toldChosen = ''

  const cardOf = (area: HTMLElement) => area.closest<HTMLElement>('.board-card')

  function measure(): void {
    const area = scroll()
    const card = area && cardOf(area)
    if (!area || !card) return
    const root = content()
    const text = root && markdownText(root)
    const resolutions = anchors().flatMap(({ id, binding }): AnchorResolution[] => {
      if (binding.kind !== 'markdown') return []
      if (!isRead()) return [{ marker: id, status: 'not currently found' }]
      if (!text) return [{ marker: id, status: 'hidden' }]
      return [{ marker: id, ...markdownAnchorRect(text, binding.target, area, card) }]
    })
    const told = JSON.stringify(resolutions)
    if (told !== toldAnchors) {
      toldAnchors = told
      options.onAnchors(resolutions)
    }

    const target = chosen()
    const rect = target && text && markdownTargetRect(text, target, area, card).rect
    hasHandles.value = rect !== undefined
    tellChosen(rect && target ? target : null, rect ?? null)
    paint(text)
  }

  function tellChosen(target: MarkdownTarget | null, rect: CardRect | null): void {
    const told = target ? JSON.stringify([target, rect]) : ''
    if (told === toldChosen) return
    toldChosen = told
    options.onChosen(target, rect)
  }

  /** Marks the words that connections end at. */
  function paint(text: RenderedText | undefined): void {
    const ranges = anchors().flatMap(({ id, binding }) => {
      const isMarked =
        binding.kind === 'markdown' && binding.target.kind === 'range' && connected().includes(id)
      if (!isMarked || !text || !isRead()) return []
      const found = resolveMarkdownTarget(text, binding.target)
      return found.status === 'resolved' ? found.range : []
    })
    paintRanges(HIGHLIGHT, owner, ranges)
  }

  function measureSoon(): void {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      measure()
    })
  }

  let stop = () => {}
  onMounted(() => {
    const area = scroll()
    if (!area) return
    const sizes = new ResizeObserver(measureSoon)
    for (let element: Element | null = area; element; element = element.parentElement) {
      sizes.observe(element)
      if (element.matches('.markdown-card')) break
    }
    const changes = new MutationObserver(measureSoon)
    const all = { childList: true, characterData: true, attributes: true, subtree: true }
    changes.observe(area, all)
    area.addEventListener('scroll', measureSoon)
    stop = () => {
      sizes.disconnect()
      changes.disconnect()
      area.removeEventListener('scroll', measureSoon)
    }
    measureSoon()
  })
  onBeforeUnmount(() => {
    stop()
    cancelAnimationFrame(frame)
    paintRanges(HIGHLIGHT, owner, [])
    tellChosen(null, null)
  })

  return {
    hasHandles,
    measureSoon,
    /** The chosen place is gone, whatever the next measurement says. */
    forgetChosen(): void {
      hasHandles.value = false
      tellChosen(null, null)
    },

    /** Scrolls a place into the middle of the card. Answers where its right edge is in the window. */
    reveal(target: MarkdownTarget): { clientX: number; clientY: number } | undefined {
      const area = scroll()
      const root = content()
      const card = area && cardOf(area)
      if (!area || !root || !card || !isRead()) return undefined
      const text = markdownText(root)
      const found = resolveMarkdownTarget(text, asAnchor(target))
      const view = area.getBoundingClientRect()
      const scale = view.width / area.offsetWidth
      if (found.status !== 'resolved' || !(scale > 0)) return undefined
      const box = found.range.getBoundingClientRect()
      area.scrollBy({
        left: (box.left + box.width / 2 - view.left - view.width / 2) / scale,
        top: (box.top + box.height / 2 - view.top - view.height / 2) / scale,
        behavior: 'instant',
      })
      measureSoon()
      const { rect } = markdownAnchorRect(text, target, area, card)
      if (!rect) return undefined
      const origin = card.getBoundingClientRect()
      const zoom = origin.width / card.offsetWidth
      return {
        clientX: origin.left + (rect.x + rect.width) * zoom,
        clientY: origin.top + (rect.y + rect.height / 2) * zoom,
      }
    },
  }
}
