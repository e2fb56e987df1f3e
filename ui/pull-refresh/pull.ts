/** The pull-down gesture on a scrolled list: what it follows of a finger, and when it arms. */
import { onBeforeUnmount, onMounted, ref, type Ref } from 'vue'

/** Travel that decides nothing yet; more of it sideways or upwards is another gesture. */
const SLOP = 6
export const ARM_DISTANCE = 56
const LARGEST_PULL = 96
const RESISTANCE = 0.5

export interface Pull {
  /** The height of the indicator; 0 at rest. */
  height: Readonly<Ref<number>>
  dragging: Readonly<Ref<boolean>>
}

/** Follows pulls in the list that scrolls around `element`, and calls `release` for an armed one. */
export function usePull(
  element: Readonly<Ref<HTMLElement | null>>,
  { enabled, release }: { enabled: () => boolean; release: () => void },
): Pull {
  const height = ref(0)
  const dragging = ref(false)
  /** Where the finger went down, for as long as the gesture may become a pull. */
  let start: { x: number; y: number } | undefined

  function onTouchStart(scroller: HTMLElement, { touches, target }: TouchEvent) {
    reset()
    const touch = touches[0]
    if (!touch || touches.length !== 1 || !enabled() || !mayPull(scroller, target)) return
    start = { x: touch.clientX, y: touch.clientY }
  }

  function onTouchMove(scroller: HTMLElement, event: TouchEvent) {
    const touch = event.touches[0]
    if (!start || !touch) return
    const x = touch.clientX - start.x
    const y = touch.clientY - start.y
    if (!dragging.value) {
      const sideways = Math.abs(x) > SLOP && Math.abs(x) > Math.abs(y)
      if (sideways || y < -SLOP || scroller.scrollTop > 0) {
        start = undefined
        return
      }
      if (y <= SLOP) return
      dragging.value = true
    }
    event.preventDefault()
    height.value = Math.min(LARGEST_PULL, Math.max(0, (y - SLOP) * RESISTANCE))
  }

  function onTouchEnd() {
    const armed = dragging.value && height.value >= ARM_DISTANCE
    reset()
    if (armed) release()
  }

  function reset() {
    start = undefined
    dragging.value = false
    height.value = 0
  }

  const ended = new AbortController()
  onMounted(() => {
    const scroller = scrollerAround(element.value)
    if (!scroller) return
    const { signal } = ended
    const start = (event: TouchEvent) => onTouchStart(scroller, event)
    const move = (event: TouchEvent) => onTouchMove(scroller, event)
    scroller.addEventListener('touchstart', start, { passive: true, signal })
    // Not passive: a pull has to hold the platform's own scroll back.
    scroller.addEventListener('touchmove', move, { passive: false, signal })
    scroller.addEventListener('touchend', onTouchEnd, { signal })
    scroller.addEventListener('touchcancel', onTouchEnd, { signal })
  })
  onBeforeUnmount(() => ended.abort())

  return { height, dragging }
}

/** Nothing under the finger may refuse the gesture or be scrolled down itself. */
function mayPull(scroller: HTMLElement, target: EventTarget | null): boolean {
  let element = target instanceof Element ? target : null
  while (element && element !== scroller) {
    if (element.getAttribute('data-pull') === 'off' || element.scrollTop > 0) return false
    element = element.parentElement
  }
  return scroller.getAttribute('data-pull') !== 'off' && scroller.scrollTop <= 0
}

function scrollerAround(element: HTMLElement | null): HTMLElement | undefined {
  let candidate = element?.parentElement
  while (candidate) {
    const { overflowY } = getComputedStyle(candidate)
    if (overflowY === 'auto' || overflowY === 'scroll') return candidate
    candidate = candidate.parentElement
  }
  return undefined
}
