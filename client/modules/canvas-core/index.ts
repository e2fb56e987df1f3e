/** The geometry of canvases and diagrams: cards, the camera over them, and the lines between them. */
export {
  changeCard,
  fitCards,
  placeCard,
  presentationBounds,
  presentationLayout,
  type Camera,
  type ViewSize,
} from './board-canvas.ts'
export { canvasEditable, edgePanVelocity, fitCamera, screenToCanvas, zoomAt } from './camera.ts'
export { connectionHandles, portKey, portOnBox, type ConnectionHandle } from './connection-ends.ts'
export {
  routeConnection,
  routeField,
  type Route,
  type RouteEnd,
  type RouteField,
  type RouteNode,
  type RouteOptions,
  type RouteSegment,
} from './connection-routing.ts'
