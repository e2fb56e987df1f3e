/**
 * Draws only the cards of a long lane that can be seen, and some around them. Cards are of any height,
 * so each one's height is remembered from when it was drawn, and the others count as the average.
 */
import {
  computed,
  onScopeDispose,
  shallowRef,
  triggerRef,
  watch,
  type ComputedRef,
  type Ref,
} from 'vue'
import { placesToDraw } from '../windowing/index.ts'

export interface DrawnCard {
  place: number
  /** The height in pixels of the cards left out before this one. */
  room: number
}

export interface CardWindow {
  drawn: ComputedRef<DrawnCard[]>
  /** The height of the cards left out after the last one. */
  roomAtEnd: ComputedRef<number>
  /** To be called when the list has scrolled. */
  update: () => void
}

/** Cards come and go this many at a time, so that most scroll steps draw nothing new. */
const STEP = 4
/** Cards kept ready beyond what can be seen. */
const MARGIN = 6
const BEFORE_LAYOUT = 16
const LIKELY_HEIGHT = 72

/**
 * Follows a list that scrolls. The elements of its cards name them in `data-item`; the card that
 * `kept` names is always drawn.
 */
export function useCardWindow(
  list: Readonly<Ref<HTMLElement | null>>,
  ids: () => readonly string[],
  kept: () => string | undefined,
): CardWindow {
  const heights = shallowRef(new Map<string, number>())
  const seen = shallowRef({ first: 0, end: BEFORE_LAYOUT })

  /** Where each card begins, and at last where the list ends. */
  const offsets = computed(() => {
    const known = heights.value
    const sum = [...known.values()].reduce((total, height) => total + height, 0)
    const average = known.size > 0 ? sum / known.size : LIKELY_HEIGHT
    const all = [0]
    let offset = 0
    for (const id of ids()) all.push((offset += known.get(id) ?? average))
    return all
  })

  const drawn = computed(() => {
    const keptPlace = ids().indexOf(kept() ?? '')
    const places = placesToDraw(seen.value, ids().length, keptPlace < 0 ? [] : [keptPlace])
    return places.map((place, position) => ({
      place,
      room: heightBetween(position === 0 ? 0 : places[position - 1]! + 1, place),
    }))
  })

  const roomAtEnd = computed(() =>
    heightBetween((drawn.value.at(-1)?.place ?? -1) + 1, ids().length),
  )

  function heightBetween(first: number, end: number): number {
    return offsets.value[end]! - offsets.value[first]!
  }

  function update() {
    if (!list.value || list.value.clientHeight === 0) return
    const { scrollTop, clientHeight } = list.value
    remember(list.value)
    const first = placeAt(scrollTop)
    const end = placeAt(scrollTop + clientHeight) + 1
    const next = {
      first: Math.max(0, Math.floor((first - MARGIN) / STEP) * STEP),
      end: Math.ceil((end + MARGIN) / STEP) * STEP,
    }
    if (next.first !== seen.value.first || next.end !== seen.value.end) seen.value = next
  }

  /** Nothing has been drawn since the last layout, so that reading heights costs no new one. */
  function remember(element: HTMLElement) {
    let changed = false
    for (const item of element.querySelectorAll<HTMLElement>(':scope > [data-item]')) {
      const id = item.dataset['item'] ?? ''
      changed ||= heights.value.get(id) !== item.offsetHeight
      heights.value.set(id, item.offsetHeight)
    }
    if (changed) triggerRef(heights)
  }

  function placeAt(offset: number): number {
    let [low, high] = [0, ids().length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (offsets.value[middle + 1]! <= offset) low = middle + 1
      else high = middle
    }
    return low
  }

  const sizes = new ResizeObserver(update)
  watch(
    list,
    (element) => {
      sizes.disconnect()
      if (element) sizes.observe(element)
    },
    { flush: 'post', immediate: true },
  )
  watch(ids, update, { flush: 'post' })
  onScopeDispose(() => sizes.disconnect())

  return { drawn, roomAtEnd, update }
}
