/** Straight lines along the axes, and the boxes that they may cross. */
import type { CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'

/** Coordinates that lie closer together than this are the same. */
export const EPSILON = 0.001

/** 0 is across, 1 is up or down. */
export type Axis = 0 | 1

export const distance = (a: CanvasPoint, b: CanvasPoint) =>
  Math.abs(a.x - b.x) + Math.abs(a.y - b.y)
export const isSame = (a: CanvasPoint, b: CanvasPoint) => distance(a, b) < EPSILON
export const axisOf = (a: CanvasPoint, b: CanvasPoint): Axis =>
  Math.abs(a.y - b.y) < EPSILON ? 0 : 1

export function isInside({ x, y }: CanvasPoint, box: CardLayout): boolean {
  return (
    x > box.x + EPSILON &&
    x < box.x + box.width - EPSILON &&
    y > box.y + EPSILON &&
    y < box.y + box.height - EPSILON
  )
}

export const inflate = ({ x, y, width, height }: CardLayout, padding: number): CardLayout => ({
  x: x - padding,
  y: y - padding,
  width: width + 2 * padding,
  height: height + 2 * padding,
})

/** Whether a line passes through a box; one along its border does not. */
export function segmentCrossesBox(a: CanvasPoint, b: CanvasPoint, box: CardLayout): boolean {
  const right = box.x + box.width
  const bottom = box.y + box.height
  return axisOf(a, b) === 0
    ? a.y > box.y + EPSILON &&
        a.y < bottom - EPSILON &&
        Math.max(a.x, b.x) > box.x + EPSILON &&
        Math.min(a.x, b.x) < right - EPSILON
    : a.x > box.x + EPSILON &&
        a.x < right - EPSILON &&
        Math.max(a.y, b.y) > box.y + EPSILON &&
        Math.min(a.y, b.y) < bottom - EPSILON
}

/** The corners of a line, without the points that it passes straight. A way back keeps its corner. */
export function simplify(points: readonly CanvasPoint[]): CanvasPoint[] {
  const corners: CanvasPoint[] = []
  for (const point of points) {
    const last = corners.at(-1)
    if (last && isSame(last, point)) continue
    while (corners.length >= 2) {
      const [a, b] = corners.slice(-2) as [CanvasPoint, CanvasPoint]
      const goesOn = (b.x - a.x) * (point.x - b.x) + (b.y - a.y) * (point.y - b.y) >= 0
      if (axisOf(a, b) !== axisOf(b, point) || !goesOn) break
      corners.pop()
    }
    corners.push(point)
  }
  return corners
}

/** The shortest form of a coordinate; a negative zero is none. */
const write = (value: number) => String(Math.round(value * 1000) / 1000 || 0)
const writePoint = ({ x, y }: CanvasPoint) => `${write(x)} ${write(y)}`

function towards(from: CanvasPoint, to: CanvasPoint, length: number): CanvasPoint {
  const part = length / (distance(from, to) || 1)
  return { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }
}

/** A line as path data, its corners rounded as far as their sides have room. */
export function roundedPath(points: readonly CanvasPoint[], cornerRadius: number): string {
  const [first] = points
  const last = points.at(-1)
  if (!first || !last) return ''
  let path = `M ${writePoint(first)}`
  for (let index = 1; index < points.length - 1; index++) {
    const [before, corner, after] = points.slice(index - 1, index + 2) as [
      CanvasPoint,
      CanvasPoint,
      CanvasPoint,
    ]
    const radius =
      axisOf(before, corner) === axisOf(corner, after)
        ? 0
        : Math.min(cornerRadius, distance(before, corner) / 2, distance(corner, after) / 2)
    path +=
      radius === 0
        ? ` L ${writePoint(corner)}`
        : ` L ${writePoint(towards(corner, before, radius))} Q ${writePoint(corner)} ${writePoint(towards(corner, after, radius))}`
  }
  return points.length > 1 ? `${path} L ${writePoint(last)}` : path
}
