/** What the canvas gives for each connection: itself, and its way around the cards. */
import type { CanvasConnection } from '@zarvo/contracts/daemon/content/canvas'
import type { Route } from '../../canvas-core/index.ts'

export interface RoutedConnection {
  edge: CanvasConnection
  route: Route
  /** The connection's label, or what to call it without one. */
  name: string
}
