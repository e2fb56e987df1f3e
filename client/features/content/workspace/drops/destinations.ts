/** Where something that is dragged over the window's tabs would open, worked out from the groups' boxes. */
import {
  type Box,
  coveredBy,
  type Dock,
  type DockTarget,
  type DropPoint,
  sideAt,
  underPoint,
} from '@zarvo/ui/dock'

/** How near to an edge a drop counts as one beside the group, whatever the group shows. */
export const EDGE = 24

export interface DropScene {
  dock: Pick<Dock, 'frame' | 'groups' | 'area'>
  /** How high the tabs are above a group's content. */
  strip: number
  /** The kind of the item that a tab shows. */
  kindOf: (tab: string) => string | undefined
}

/** A task opens anywhere: among the tabs of a group, or beside it. */
export function taskDestination(point: DropPoint, scene: DropScene): DockTarget {
  const { box, group, isOnStrip } = underPoint(scene.dock, point, scene.strip)
  const side = isOnStrip ? undefined : sideAt(box, point)
  return { place: { group: group?.id, side }, box: coveredBy(box, side) }
}

/** None where the item is in front already, or where a canvas takes it as a card. */
export function treeDestination(
  point: DropPoint,
  { id, kind }: { id: string; kind: string },
  scene: DropScene,
): DockTarget | undefined {
  const { box, group, isOnStrip } = underPoint(scene.dock, point, scene.strip)
  const isInFront = group?.active === id
  if (isOnStrip && isInFront) return undefined
  if (!isOnStrip && group) {
    const isCard = kind === 'page' || kind === 'file'
    if (isCard && scene.kindOf(group.active) === 'canvas' && !isNearEdge(box, point))
      return undefined
    if (isInFront && group.tabs.length === 1) return undefined
  }
  return taskDestination(point, scene)
}

function isNearEdge({ left, top, width, height }: Box, { x, y }: DropPoint): boolean {
  return Math.min(x - left, y - top, left + width - x, top + height - y) < EDGE
}

/** The bands along a group's edges. */
export function edgeBands({ left, top, width, height }: Box): Box[] {
  return [
    { left, top, width: EDGE, height },
    { left: left + width - EDGE, top, width: EDGE, height },
    { left, top, width, height: EDGE },
    { left, top: top + height - EDGE, width, height: EDGE },
  ]
}
