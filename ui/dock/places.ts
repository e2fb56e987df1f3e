/** What lies under a pointer in a dock, and what a drop there would cover. */
import type { Box, DockFrame, DockPlace, DockSide } from './layout.ts'

export interface Point {
  x: number
  y: number
}

/** Where a drop would put something, as the dock shows it. */
export interface DockTarget {
  place: DockPlace
  /** What it would cover, from the dock's corner. */
  box: Box
}

export function holds({ left, top, width, height }: Box, { x, y }: Point): boolean {
  const isWithin = x >= left && x <= left + width && y >= top && y <= top + height
  return isWithin && width > 0 && height > 0
}

/** The first group that holds a point. */
export function groupAt({ boxes }: DockFrame, point: Point): string | undefined {
  return [...boxes].find(([, box]) => holds(box, point))?.[0]
}

/** A point's place in a box, from -0.5 to 0.5 around its middle. */
function placeIn({ left, top, width, height }: Box, { x, y }: Point): Point {
  return { x: (x - left) / width - 0.5, y: (y - top) / height - 0.5 }
}

/** The side of a box that a point lies towards; none within `core` of the middle. */
export function sideAt(box: Box, point: Point): DockSide
export function sideAt(box: Box, point: Point, core: number): DockSide | undefined
export function sideAt(box: Box, point: Point, core = 0): DockSide | undefined {
  const { x, y } = placeIn(box, point)
  if (Math.max(Math.abs(x), Math.abs(y)) < core) return undefined
  if (Math.abs(x) > Math.abs(y)) return x < 0 ? 'left' : 'right'
  return y < 0 ? 'top' : 'bottom'
}

/** The half of a box on one of its sides, or the whole of it. */
export function coveredBy(box: Box, side?: DockSide): Box {
  const width = box.width / 2
  const height = box.height / 2
  if (side === 'left') return { ...box, width }
  if (side === 'right') return { ...box, left: box.left + width, width }
  if (side === 'top') return { ...box, height }
  if (side === 'bottom') return { ...box, top: box.top + height, height }
  return box
}

export function styleOf({ left, top, width, height }: Box) {
  return { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` }
}
