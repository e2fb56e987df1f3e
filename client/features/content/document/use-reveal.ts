/** Scrolls to a passage that was asked for elsewhere, and marks it. */
import { nextTick, onScopeDispose, watch } from 'vue'
import { markdownText, paintRanges, resolveMarkdownTarget } from '../../editors/index.ts'
import { useContentStore } from '../store/index.ts'

const HIGHLIGHT = 'zarvo-evidence'
/** A page that has just opened takes some frames to show its text. */
const FRAMES = 30

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve))
/**
 * Line breaks and repeated spaces become one space, so “Beans\nclimb” is looked for as “Beans
 * climb”.
 */
const even = (text: string) => text.replace(/\s+/g, ' ')

export function useReveal(
  id: () => string,
  active: () => boolean,
  root: () => HTMLElement | null,
  onMissing: () => void,
) {
  const store = useContentStore()
  const owner = {}
  // The number of the newest search. A loop that finds another number here stops, so an older
  // request cannot paint or report over a newer one.
  let search = 0
  const clear = () => paintRanges(HIGHLIGHT, owner, [])

  async function find(quote: NonNullable<typeof store.reveal>['quote']): Promise<void> {
    const current = ++search
    const exact = even(quote.exact).trim()
    const target = {
      kind: 'range' as const,
      quote: {
        exact,
        prefix: even(quote.prefix),
        suffix: even(quote.suffix),
        start: 0,
        end: exact.length,
      },
    }
    await nextTick()
    for (let tries = 0; tries < FRAMES; tries += 1) {
      await frame()
      if (current !== search) return
      const element = root()?.querySelector<HTMLElement>('.zarvo-document')
      const found = element && resolveMarkdownTarget(markdownText(element), target)
      // Anything but a clear match is tried again on the next frame, since the text may still be
      // arriving; onMissing follows once all the frames are used up.
      if (found?.status !== 'resolved') continue
      const { range } = found
      paintRanges(HIGHLIGHT, owner, [range])
      const start = range.startContainer
      // A range can start in a text node, which cannot be scrolled to, so its parent element is
      // used.
      const place = start instanceof Element ? start : start.parentElement
      place?.scrollIntoView({ block: 'center', behavior: 'smooth' })
      return
    }
    onMissing()
  }

  watch(
    () => (active() && store.reveal?.id === id() ? store.reveal : undefined),
    (request) => {
      if (!request) return
      // Taken before the search starts, so one request is answered once. The watcher runs again
      // with nothing and leaves the search alone.
      store.reveal = undefined
      void find(request.quote)
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    // Ends a search that is still waiting for a frame.
    search += 1
    clear()
  })

  return { clear }
}
