/** Where the tools that float over a document go. */
import { clamp } from '@zarvo/basics/clamp'

export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

const WINDOW_MARGIN = 8
const GAP = 8
const CLIPS = /auto|scroll|hidden|clip/

/** The part of the window in which an element can be seen, however it scrolls. */
export function visibleBox(element: Element): Box {
  const box = { left: 0, top: 0, right: window.innerWidth, bottom: window.innerHeight }
  for (let at: Element | null = element; at; at = at.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(at)
    if (!CLIPS.test(overflowX + overflowY)) continue
    const { left, top, right, bottom } = at.getBoundingClientRect()
    if (CLIPS.test(overflowX)) {
      box.left = Math.max(box.left, left)
      box.right = Math.min(box.right, right)
    }
    if (CLIPS.test(overflowY)) {
      box.top = Math.max(box.top, top)
      box.bottom = Math.min(box.bottom, bottom)
    }
  }
  return box
}

/** What two boxes share; nothing when they only touch. */
export function overlap(one: Box, other: Box): Box | undefined {
  const shared = {
    left: Math.max(one.left, other.left),
    top: Math.max(one.top, other.top),
    right: Math.min(one.right, other.right),
    bottom: Math.min(one.bottom, other.bottom),
  }
  return shared.left < shared.right && shared.top < shared.bottom ? shared : undefined
}

/** Puts an element over the middle of a box, or under it where there is no room above. */
export function placeOver(element: HTMLElement, { left, top, right, bottom }: Box): void {
  const { offsetWidth: width, offsetHeight: height } = element
  const above = top - GAP - height
  move(
    element,
    clamp((left + right - width) / 2, WINDOW_MARGIN, window.innerWidth - width - WINDOW_MARGIN),
    clamp(
      above < WINDOW_MARGIN ? bottom + GAP : above,
      WINDOW_MARGIN,
      window.innerHeight - height - WINDOW_MARGIN,
    ),
  )
}

/** Puts the middle of an element on the upper right corner of a box, as far as `within` allows. */
export function placeOnCorner(element: HTMLElement, { right, top }: Box, within: Box): void {
  const { offsetWidth: width, offsetHeight: height } = element
  move(
    element,
    clamp(right - width / 2, within.left, within.right - width),
    clamp(top - height / 2, within.top, within.bottom - height),
  )
}

function move(element: HTMLElement, left: number, top: number): void {
  element.style.left = `${left}px`
  element.style.top = `${top}px`
}
