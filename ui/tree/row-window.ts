/**
 * Draws only the rows of a long list that can be seen, and some around them. The rows are all of one
 * height; whoever draws them keeps the room of the others.
 */
import { onMounted, onScopeDispose, shallowRef, watch, type Ref } from 'vue'

export interface RowWindow {
  first: number
  /** The row after the last one. */
  end: number
  /** The height of a row in pixels, 0 until the first ones are drawn. */
  rowHeight: number
}

/** Rows come and go this many at a time, so that most scroll steps draw nothing new. */
const STEP = 8
/** Rows kept ready beyond what can be seen. */
const MARGIN = 16
const BEFORE_LAYOUT = 64

/** Follows which rows of `list` can be seen. Its first element must be a row. */
export function useRowWindow(
  list: Readonly<Ref<HTMLElement | null>>,
  count: () => number,
): Readonly<Ref<RowWindow>> {
  const rows = shallowRef<RowWindow>({ first: 0, end: BEFORE_LAYOUT, rowHeight: 0 })

  function update() {
    const first = list.value?.firstElementChild
    if (!list.value || !(first instanceof HTMLElement) || first.offsetHeight === 0) return
    const rowHeight = first.offsetHeight
    // Whatever scrolls the list is no taller than the window, so the window is all that matters.
    const { top } = list.value.getBoundingClientRect()
    const above = Math.floor(Math.max(0, -top) / rowHeight)
    const below = Math.ceil(Math.max(0, window.innerHeight - top) / rowHeight)
    const next = {
      first: Math.max(0, Math.floor((above - MARGIN) / STEP) * STEP),
      end: Math.ceil((below + MARGIN) / STEP) * STEP,
      rowHeight,
    }
    const { value } = rows
    if (
      next.first !== value.first ||
      next.end !== value.end ||
      next.rowHeight !== value.rowHeight
    ) {
      rows.value = next
    }
  }

  const ended = new AbortController()
  const sizes = new ResizeObserver(update)
  onMounted(() => {
    // Scrolls do not bubble; any element around the list may be the one that scrolls.
    const options = { capture: true, passive: true, signal: ended.signal }
    document.addEventListener('scroll', update, options)
    window.addEventListener('resize', update, { signal: ended.signal })
    if (list.value) sizes.observe(list.value)
  })
  watch(count, update, { flush: 'post' })
  onScopeDispose(() => {
    ended.abort()
    sizes.disconnect()
  })

  return rows
}
