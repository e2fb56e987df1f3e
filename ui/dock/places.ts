/** What lies under a pointer in a dock, and what a drop there would cover. */
import type { Dock } from './dock.ts'
import type { Box, DockGroup, DockPlace, DockSide } from './layout.ts'

/** From the dock's corner. */
export interface DropPoint {
  x: number
  y: number
}

/** Where a drop would put something, as the dock shows it. */
export interface DockTarget {
  place: DockPlace
  /** What it would cover, from the dock's corner. */
  box: Box
}

function holds({ left, top, width, height }: Box, { x, y }: DropPoint): boolean {
  const isWithin = x >= left && x <= left + width && y >= top && y <= top + height
  return isWithin && width > 0 && height > 0
}

/** What lies at a point: a group, with its tabs or below them, or the dock itself. */
export interface Under {
  box: Box
  group?: DockGroup
  isOnStrip: boolean
}

/** `strip` is how high the tabs are above a group's content. */
export function underPoint(
  { frame, groups, area }: Pick<Dock, 'frame' | 'groups' | 'area'>,
  point: DropPoint,
  strip: number,
): Under {
  for (const group of groups) {
    const box = frame.boxes.get(group.id)
    if (box && holds(box, point)) return { box, group, isOnStrip: point.y < box.top + strip }
  }
  return { box: { left: 0, top: 0, ...area }, isOnStrip: false }
}

/** A point's place in a box, from -0.5 to 0.5 around its middle. */
function placeIn({ left, top, width, height }: Box, { x, y }: DropPoint): DropPoint {
  return { x: (x - left) / width - 0.5, y: (y - top) / height - 0.5 }
}

/** The side of a box that a point lies towards; none within `core` of the middle. */
export function sideAt(box: Box, point: DropPoint): DockSide
export function sideAt(box: Box, point: DropPoint, core: number): DockSide | undefined
export function sideAt(box: Box, point: DropPoint, core = 0): DockSide | undefined {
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
