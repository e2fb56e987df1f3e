/**
 * Draws only the rows of a long list that can be seen, and some around them. The rows are all of one
 * height, but for kept ones, which may be higher; whoever draws them keeps the room of the others.
 */
import {
  computed,
  onMounted,
  onScopeDispose,
  shallowRef,
  watch,
  type ComputedRef,
  type Ref,
} from 'vue'
import { placesToDraw } from '../windowing/index.ts'

export interface DrawnRow {
  place: number
  /** The height of the rows left out before this one: its top margin. */
  room: string | undefined
}

export interface RowWindow {
  drawn: ComputedRef<DrawnRow[]>
  /** The height of the rows left out after the last one: the list's bottom padding. */
  roomAtEnd: ComputedRef<string | undefined>
}

/** Rows come and go this many at a time, so that most scroll steps draw nothing new. */
const STEP = 8
/** Rows kept ready beyond what can be seen. */
const MARGIN = 16
const BEFORE_LAYOUT = 64

/**
 * Follows which of `count` rows in `list` can be seen; its elements must be the drawn rows. The
 * `kept` ones are always drawn: those that hold the focus, or that something else still needs.
 */
export function useRowWindow(
  list: Readonly<Ref<HTMLElement | null>>,
  count: () => number,
  kept: () => (number | undefined)[],
): RowWindow {
  const seen = shallowRef({ first: 0, end: BEFORE_LAYOUT, rowHeight: 0 })

  const drawn = computed(() => {
    const places = placesToDraw(seen.value, count(), kept())
    return places.map((place, index) => {
      const previous = index === 0 ? -1 : places[index - 1]!
      return { place, room: room(place - previous - 1) }
    })
  })
  const roomAtEnd = computed(() => room(count() - 1 - (drawn.value.at(-1)?.place ?? -1)))

  function room(rows: number) {
    return rows > 0 ? `${rows * seen.value.rowHeight}px` : undefined
  }

  /** Which row, counted with a fraction, lies this far below the list's top. */
  function rowAt(distance: number, heights: readonly number[], rowHeight: number): number {
    let before = 0
    for (const [index, { place }] of drawn.value.entries()) {
      const more = (heights[index] ?? rowHeight) - rowHeight
      if (more === 0) continue
      const end = (place + 1) * rowHeight + before + more
      if (end > distance) return Math.min((distance - before) / rowHeight, place)
      before += more
    }
    return (distance - before) / rowHeight
  }

  /** Kept rows may all be higher. With no other one in sight a row is as high as it was. */
  function heightOfRow(heights: readonly number[]): number {
    const places = new Set(kept())
    const others = heights.filter((_, index) => !places.has(drawn.value[index]?.place))
    return Math.min(
      ...(others.length > 0 ? others : [seen.value.rowHeight || Infinity, ...heights]),
    )
  }

  function update() {
    if (!list.value) return
    const rows = [...list.value.children]
    const heights = rows.map((row) => (row instanceof HTMLElement ? row.offsetHeight : 0))
    const rowHeight = heightOfRow(heights)
    if (rows.length === 0 || rowHeight === 0) return
    // Whatever scrolls the list is no taller than the window, so the window is all that matters.
    const { top } = list.value.getBoundingClientRect()
    const above = Math.floor(rowAt(Math.max(0, -top), heights, rowHeight))
    const below = Math.ceil(rowAt(Math.max(0, window.innerHeight - top), heights, rowHeight))
    const next = {
      first: Math.max(0, Math.floor((above - MARGIN) / STEP) * STEP),
      end: Math.ceil((below + MARGIN) / STEP) * STEP,
      rowHeight,
    }
    const { value } = seen
    if (
      next.first !== value.first ||
      next.end !== value.end ||
      next.rowHeight !== value.rowHeight
    ) {
      seen.value = next
    }
  }

  /**
   * What goes away above the list moves it without a scroll. The first sign is a row beside a gap that
   * comes into sight.
   */
  const besideGaps = new IntersectionObserver((rows) => {
    if (rows.some(({ isIntersecting }) => isIntersecting)) update()
  })

  function watchGaps() {
    besideGaps.disconnect()
    const rows = list.value?.children
    const gaps = [...drawn.value.map((row) => row.room), roomAtEnd.value]
    for (const [place, gap] of gaps.entries()) {
      if (!gap) continue
      for (const row of [rows?.[place - 1], rows?.[place]]) if (row) besideGaps.observe(row)
    }
  }

  const ended = new AbortController()
  const sizes = new ResizeObserver(update)
  onMounted(() => {
    // Scrolls do not bubble; any element around the list may be the one that scrolls.
    const options = { capture: true, passive: true, signal: ended.signal }
    document.addEventListener(
      'scroll',
      ({ target }) => {
        if (target instanceof Node && target.contains(list.value)) update()
      },
      options,
    )
    window.addEventListener('resize', update, { signal: ended.signal })
    if (list.value) sizes.observe(list.value)
  })
  watch(count, update, { flush: 'post' })
  watch([drawn, roomAtEnd], watchGaps, { flush: 'post' })
  onScopeDispose(() => {
    ended.abort()
    sizes.disconnect()
    besideGaps.disconnect()
  })

  return { drawn, roomAtEnd }
}
