/**
 * How a connection is drawn: out of one card, around those in between and into the other, along the
 * axes. The size of a search depends on how many cards there are, not on how far they lie apart.
 */
import type { CanvasPoint, CardLayout, CardSide } from '@zarvo/contracts/daemon/content/canvas'
import {
  type Axis,
  axisOf,
  distance,
  EPSILON,
  inflate,
  isInside,
  isSame,
  roundedPath,
  segmentCrossesBox,
  simplify,
} from './lines.ts'
import { findPath, type Obstacles, obstaclesOf } from './path-search.ts'

/** Where a connection begins or ends. One that follows the pointer belongs to no node. */
export interface RouteEnd extends CanvasPoint {
  side: CardSide
  nodeId?: string
}

export interface RouteNode extends CardLayout {
  id: string
}

/** A straight piece that is long enough to grab. */
export interface RouteSegment {
  from: CanvasPoint
  to: CanvasPoint
  midpoint: CanvasPoint
  /** The place among the routing points that a new one on this segment takes. */
  insertAt: number
}

export interface Route {
  path: string
  points: CanvasPoint[]
  /** The middle of the label's box. */
  label: CanvasPoint
  segments: RouteSegment[]
  /** There was no way around all cards. */
  blocked: boolean
}

export interface RouteOptions {
  /** The place of this connection among those between the same two cards. */
  lane?: number
  waypoints?: readonly CanvasPoint[]
  labelWidth?: number
}

/** What is left clear around cards that have room between them. */
const CLEARANCE = 18
const RADIUS = 8
const LANE_STEP = 14
const GUIDE = { offset: 36, lane: 24 }
const SHORTEST_SEGMENT = 24
const LABEL = { margin: 52, height: 28, above: 22, beside: 12 }

const DIRECTIONS: Record<CardSide, CanvasPoint> = {
  right: { x: 1, y: 0 },
  bottom: { x: 0, y: 1 },
  left: { x: -1, y: 0 },
  top: { x: 0, y: -1 },
}

const axisOfSide = (side: CardSide): Axis => (side === 'left' || side === 'right' ? 0 : 1)

/** The cards of a canvas as its connections find them, worked out once for all of them. */
export interface RouteField {
  nodes: readonly RouteNode[]
  padding: number
  obstacles: Obstacles
}

export function routeField(nodes: readonly RouteNode[]): RouteField {
  const padding = paddingOf(nodes)
  return { nodes, padding, obstacles: obstaclesOf(nodes.map((node) => inflate(node, padding))) }
}

/** Cards that stand close together leave a third of their gap to each, and one to the line. */
function paddingOf(nodes: readonly RouteNode[]): number {
  let padding = CLEARANCE
  nodes.forEach((a, index) => {
    for (let next = index + 1; next < nodes.length; next++) {
      const b = nodes[next]!
      const gap = Math.max(
        b.x - (a.x + a.width),
        a.x - (b.x + b.width),
        b.y - (a.y + a.height),
        a.y - (b.y + b.height),
      )
      if (gap > EPSILON) padding = Math.min(padding, gap / 3)
    }
  })
  return padding
}

/** The point straight out of the end's card, at right angles to the card's own edge. */
function escape(end: RouteEnd, node: RouteNode | undefined, clearance: number): CanvasPoint {
  const { x, y } = DIRECTIONS[end.side]
  const edge = { x: end.x, y: end.y }
  if (node && x !== 0) edge.x = x > 0 ? node.x + node.width : node.x
  if (node && y !== 0) edge.y = y > 0 ? node.y + node.height : node.y
  return { x: edge.x + x * clearance, y: edge.y + y * clearance }
}

/** Moves a point out of every obstacle in one direction. */
function free(
  point: CanvasPoint,
  direction: CanvasPoint,
  offset: number,
  boxes: readonly CardLayout[],
): CanvasPoint {
  let at = point
  for (let tries = 0; tries <= boxes.length; tries++) {
    const inside = boxes.find((box) => isInside(at, box))
    if (!inside) break
    const { x, y, width, height } = inside
    if (direction.x !== 0) at = { ...at, x: direction.x > 0 ? x + width + offset : x - offset }
    else at = { ...at, y: direction.y > 0 ? y + height + offset : y - offset }
  }
  return at
}

/** Points that a connection without routing points passes to keep clear of others, or of itself. */
function guides(
  start: CanvasPoint,
  end: CanvasPoint,
  side: CardSide,
  lane: number,
  boxes: readonly CardLayout[],
): CanvasPoint[] {
  const isLoop = isSame(start, end)
  if (lane === 0 && !isLoop) return []
  const offset = GUIDE.offset + lane * GUIDE.lane
  const isAcross = axisOfSide(side) === 0
  const guide = free(
    isAcross
      ? { x: start.x, y: Math.min(start.y, end.y) - offset }
      : { x: Math.min(start.x, end.x) - offset, y: start.y },
    isAcross ? DIRECTIONS.top : DIRECTIONS.left,
    offset,
    boxes,
  )
  if (!isLoop) return [guide]
  const out = DIRECTIONS[side]
  const beyond = ({ x, y }: CanvasPoint) =>
    free({ x: x + out.x * offset, y: y + out.y * offset }, out, offset, boxes)
  return [guide, beyond(guide), beyond(end)]
}

export function routeConnection(
  from: RouteEnd,
  to: RouteEnd,
  { nodes, padding, obstacles }: RouteField,
  { lane = 0, waypoints = [], labelWidth = 100 }: RouteOptions = {},
): Route {
  const { boxes } = obstacles

  /** Out of the card, further for each lane as long as nothing stands there. */
  const stub = (end: RouteEnd) => {
    const own = nodes.findIndex(({ id }) => id === end.nodeId)
    const far = escape(end, nodes[own], padding + lane * LANE_STEP)
    const isClear = boxes.every((box, index) => index === own || !segmentCrossesBox(end, far, box))
    const tip = isClear ? far : escape(end, nodes[own], padding)
    const isBlocked = nodes.some(
      (node, index) => index !== own && segmentCrossesBox(end, tip, node),
    )
    return { tip, isBlocked }
  }
  const source = stub(from)
  const target = stub(to)
  const start = source.tip
  const end = target.tip
  let blocked = source.isBlocked || target.isBlocked

  const sourceAxis = axisOfSide(from.side)
  const targetAxis = axisOfSide(to.side)
  const between = waypoints.length > 0 ? waypoints : guides(start, end, from.side, lane, boxes)
  const stops = [start, ...between, end]

  const gathered: CanvasPoint[] = []
  const segments: RouteSegment[] = []
  for (let leg = 1; leg < stops.length; leg++) {
    const a = stops[leg - 1]!
    const b = stops[leg]!
    const [before, last] = gathered.slice(-2)
    const startAxis = before && last ? axisOf(before, last) : sourceAxis
    const endAxis = leg === stops.length - 1 ? targetAxis : sourceAxis
    let points = findPath(a, b, obstacles, startAxis, endAxis)
    if (!points) {
      blocked = true
      points = simplify([a, { x: b.x, y: a.y }, b])
    }
    for (let index = 1; index < points.length; index++) {
      const head = points[index - 1]!
      const tail = points[index]!
      if (distance(head, tail) < SHORTEST_SEGMENT) continue
      segments.push({
        from: head,
        to: tail,
        midpoint: { x: (head.x + tail.x) / 2, y: (head.y + tail.y) / 2 },
        insertAt: waypoints.length > 0 ? leg - 1 : 0,
      })
    }
    gathered.push(...points)
  }

  const points = simplify([{ x: from.x, y: from.y }, ...gathered, { x: to.x, y: to.y }])
  return {
    path: roundedPath(points, Math.min(RADIUS, padding / 2)),
    points,
    label: placeLabel(segments, nodes, labelWidth) ?? { x: start.x, y: start.y - LABEL.above },
    segments,
    blocked,
  }
}

/** Beside the longest segment where the label covers no card. */
function placeLabel(
  segments: readonly RouteSegment[],
  nodes: readonly RouteNode[],
  labelWidth: number,
): CanvasPoint | undefined {
  const halfWidth = (labelWidth + LABEL.margin) / 2
  const halfHeight = LABEL.height / 2
  const isFree = ({ x, y }: CanvasPoint) =>
    nodes.every(
      (node) =>
        x + halfWidth < node.x ||
        x - halfWidth > node.x + node.width ||
        y + halfHeight < node.y ||
        y - halfHeight > node.y + node.height,
    )
  const longestFirst = segments.toSorted((a, b) => distance(b.from, b.to) - distance(a.from, a.to))
  for (const { from, to, midpoint } of longestFirst) {
    const isAcross = axisOf(from, to) === 0
    const away = isAcross ? LABEL.above : halfWidth + LABEL.beside
    for (const offset of isAcross ? [-away, away] : [away, -away]) {
      const place = isAcross
        ? { x: midpoint.x, y: midpoint.y + offset }
        : { x: midpoint.x + offset, y: midpoint.y }
      if (isFree(place)) return place
    }
  }
  return undefined
}
