/** What the canvas gives for each connection: itself, and its way around the cards. */
import type { CanvasConnection, CanvasPoint } from '@zarvo/contracts/daemon/content/canvas'

export interface RouteSegment {
  from: CanvasPoint
  to: CanvasPoint
  midpoint: CanvasPoint
  /** The place among the routing points that a new one on this segment takes. */
  insertAt: number
}

export interface ConnectionRoute {
  /** The line as path data. */
  path: string
  /** The corners, from the start to the end. */
  points: CanvasPoint[]
  /** The middle of the label. */
  label: CanvasPoint
  segments: RouteSegment[]
  /** The line crosses a card. */
  blocked: boolean
}

export interface RoutedConnection {
  edge: CanvasConnection
  route: ConnectionRoute
  /** The connection's label, or what to call it without one. */
  name: string
}
