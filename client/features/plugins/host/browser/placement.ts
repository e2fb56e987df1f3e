/** Where in the window a browser tab of a view may be drawn. */
import type { BrowserBounds } from '@zarvo/contracts/daemon/shell'

interface Size {
  width: number
  height: number
}

/** The part of a box within a view's frame that lies in the frame and in the window. */
export function clipped(asked: BrowserBounds, frame: DOMRect, window: Size): BrowserBounds {
  const x = Math.max(0, frame.left + asked.x)
  const y = Math.max(0, frame.top + asked.y)
  const right = Math.min(frame.right, window.width, frame.left + asked.x + asked.width)
  const bottom = Math.min(frame.bottom, window.height, frame.top + asked.y + asked.height)
  return { x, y, width: Math.max(0, right - x), height: Math.max(0, bottom - y) }
}

export function placeAt(element: HTMLElement, { x, y, width, height }: BrowserBounds): void {
  Object.assign(element.style, {
    left: `${x}px`,
    top: `${y}px`,
    width: `${width}px`,
    height: `${height}px`,
  })
}

/** A place in the window as one within an element. */
export function within(element: Element, box: BrowserBounds): BrowserBounds {
  const { left, top } = element.getBoundingClientRect()
  return { ...box, x: box.x - left, y: box.y - top }
}
