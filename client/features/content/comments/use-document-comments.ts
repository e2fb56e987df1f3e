/**
 * Comments on the text of a page. Their places are quotes of the text as it is shown, so that nobody's
 * comment changes the page, and a place that the text no longer has is told and never guessed.
 */
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import {
  markdownRangeTarget,
  markdownText,
  paintRanges,
  resolveMarkdownTarget,
} from '../../editors/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { useResourceComments } from './use-resource-comments.ts'

const HIGHLIGHT = 'zarvo-comments'
/** How far the button stands from the selection, and how much room it takes. In pixels. */
const ABOVE = 34
const BELOW = 28
const INSET = 40
const BUTTON_WIDTH = 96

/** What would be commented on now. */
export interface CommentOffer {
  anchor: CommentAnchor
  /** The place for a button, in pixels from the corner of the page. */
  top: number
  left: number
}

export function useDocumentComments(
  navigation: ContentNavigation,
  resource: () => ContentResource,
  /** The page shows its text. */
  active: () => boolean,
  root: () => HTMLElement | null,
) {
  const { store, open, list, canComment, openPanel } = useResourceComments(navigation, resource)
  const selection = shallowRef<CommentOffer>()
  const owner = {}
  let placed: { threadId: string; range: Range }[] = []

  const threads = computed(() =>
    open.value.flatMap(({ thread: { id, anchor } }) =>
      anchor.kind === 'text' ? { id, quote: anchor.quote } : [],
    ),
  )
  const documentIn = (page: HTMLElement | null) =>
    page?.querySelector<HTMLElement>('.zarvo-document') ?? undefined

  function paint(): void {
    const element = active() ? documentIn(root()) : undefined
    placed = []
    if (element && list.value) {
      const text = markdownText(element)
      const missing: string[] = []
      for (const { id, quote } of threads.value) {
        const found = resolveMarkdownTarget(text, { kind: 'range', quote })
        if (found.status === 'resolved') placed.push({ threadId: id, range: found.range })
        else missing.push(id)
      }
      // Nothing is missing from a page that has yet to be drawn.
      if (text.text !== '') store.setDetached(resource().id, missing)
    }
    paintRanges(
      HIGHLIGHT,
      owner,
      placed.map(({ range }) => range),
    )
  }

  function follow(): void {
    selection.value = offerFor(root())
  }

  function offerFor(page: HTMLElement | null): CommentOffer | undefined {
    const selected = getSelection()
    const element = documentIn(page)
    if (!page || !element || !canComment.value || !active() || !selected?.rangeCount)
      return undefined
    const range = selected.getRangeAt(0)
    if (range.collapsed || !element.contains(range.commonAncestorContainer)) return undefined
    const target = markdownRangeTarget(markdownText(element), range)
    if (!target) return undefined
    const [box, frame] = [range.getBoundingClientRect(), page.getBoundingClientRect()]
    const isTouched = matchMedia('(pointer: coarse)').matches
    const right = Math.min(box.right - frame.left - INSET, frame.width - BUTTON_WIDTH)
    return {
      anchor: { kind: 'text', quote: target.quote },
      top: isTouched ? box.bottom - frame.top + BELOW : Math.max(0, box.top - frame.top - ABOVE),
      left: Math.max(0, right),
    }
  }

  const paintSoon = oncePerFrame(paint)
  const followSoon = oncePerFrame(follow)
  watch([list, active], paintSoon.ask)
  watch([canComment, active], followSoon.ask)
  /** What is offered stays beside the selected text, wherever that moves. */
  const keepPlace = () => {
    if (selection.value) followSoon.ask()
  }
  watch(
    root,
    (page, _, onCleanup) => {
      if (!page) return
      const ended = new AbortController()
      const { signal } = ended
      // Pages without comments cost nothing.
      const changes = new MutationObserver(() => {
        if (list.value) paintSoon.ask()
        keepPlace()
      })
      changes.observe(page, { childList: true, characterData: true, subtree: true })
      const resizes = new ResizeObserver(keepPlace)
      resizes.observe(page)
      document.addEventListener(
        'selectionchange',
        () => (canComment.value || selection.value) && followSoon.ask(),
        { signal },
      )
      page.addEventListener('scroll', keepPlace, { capture: true, signal })
      paintSoon.ask()
      onCleanup(() => {
        ended.abort()
        changes.disconnect()
        resizes.disconnect()
      })
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    paintSoon.cancel()
    followSoon.cancel()
    paintRanges(HIGHLIGHT, owner, [])
  })

  return {
    canComment,
    /** Something is selected that can be commented on. */
    selection,

    comment(): void {
      if (!selection.value) return
      store.setDraft({ resourceId: resource().id, anchor: selection.value.anchor })
      selection.value = undefined
      openPanel()
    },

    /** Shows the thread of the text that was clicked. */
    click({ clientX, clientY }: MouseEvent): void {
      if (placed.length === 0 || !getSelection()?.isCollapsed) return
      const caret = document.caretPositionFromPoint(clientX, clientY)
      if (!caret) return
      const hit = placed.find(({ range }) => range.isPointInRange(caret.offsetNode, caret.offset))
      if (!hit) return
      store.showThread({ resourceId: resource().id, threadId: hit.threadId })
      openPanel()
    },
  }
}

/** Runs something with the next frame, however often it is asked for before. */
function oncePerFrame(action: () => void) {
  let frame = 0
  return {
    ask(): void {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(action)
    },
    cancel: () => cancelAnimationFrame(frame),
  }
}
