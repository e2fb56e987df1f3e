/** Where the label of a line stands that was led another way. */
import type { CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'

interface Size {
  width: number
  height: number
}

/** Between the line and its label, and around nodes. */
const GAP = { line: 5, node: 4 }

/** The middle of a label beside the longest piece of a line where it covers no node. */
export function labelPosition(
  points: readonly CanvasPoint[],
  { width, height }: Size,
  nodes: readonly CardLayout[],
): CanvasPoint {
  const isFree = ({ x, y }: CanvasPoint) =>
    x >= width / 2 &&
    y >= height / 2 &&
    nodes.every(
      (node) =>
        x + width / 2 + GAP.node < node.x ||
        x - width / 2 - GAP.node > node.x + node.width ||
        y + height / 2 + GAP.node < node.y ||
        y - height / 2 - GAP.node > node.y + node.height,
    )
  const length = ([from, to]: [CanvasPoint, CanvasPoint]) =>
    Math.hypot(to.x - from.x, to.y - from.y)
  const pieces = points
    .slice(1)
    .map((to, index): [CanvasPoint, CanvasPoint] => [points[index]!, to])
  for (const [from, to] of pieces.toSorted((a, b) => length(b) - length(a))) {
    const middle = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }
    const beside = width / 2 + GAP.line
    const above = height / 2 + GAP.line
    const places =
      from.y === to.y
        ? [-above, above].map((away) => ({ ...middle, y: middle.y + away }))
        : [beside, -beside].map((away) => ({ ...middle, x: middle.x + away }))
    const free = places.find(isFree)
    if (free) return free
  }
  // Nothing stands to the right of all nodes.
  return {
    x: Math.max(0, ...nodes.map((node) => node.x + node.width)) + width / 2 + 12,
    y: Math.max(height / 2 + 8, points[0]?.y ?? 0),
  }
}
