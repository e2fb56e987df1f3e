/** The camera over a canvas or a diagram. Stage points are pixels from the stage's upper left corner. */
import type { CanvasPoint } from '@zarvo/contracts/daemon/content/canvas'
import type { Camera, ViewSize } from './board-canvas.ts'

/** How near an edge a drag has to come for the camera to go on by itself, in pixels. */
const EDGE = 64
/** Pixels a second at the very edge. */
const EDGE_SPEED = 720

export function screenToCanvas({ x, y, scale }: Camera, point: CanvasPoint): CanvasPoint {
  return { x: (point.x - x) / scale, y: (point.y - y) / scale }
}

/** Zooms so that what lies under the stage point stays there. */
export function zoomAt(
  camera: Camera,
  point: CanvasPoint,
  requestedScale: number,
  min = 0.2,
  max = 3,
): Camera {
  const scale = Math.min(max, Math.max(min, requestedScale))
  const under = screenToCanvas(camera, point)
  return { x: point.x - under.x * scale, y: point.y - under.y * scale, scale }
}

/** The camera that shows a content which starts at the canvas's origin, never larger than it is. */
export function fitCamera(viewport: ViewSize, content: ViewSize, padding = 112): Camera {
  const scale = Math.max(
    0.2,
    Math.min(
      (viewport.width - padding) / content.width,
      (viewport.height - padding) / content.height,
      1,
    ),
  )
  return {
    x: (viewport.width - content.width * scale) / 2,
    y: (viewport.height - content.height * scale) / 2,
    scale,
  }
}

/** How fast the camera follows something that is dragged to the stage's edge, in pixels a second. */
export function edgePanVelocity(point: CanvasPoint, viewport: ViewSize): CanvasPoint {
  return { x: edgeSpeed(point.x, viewport.width), y: edgeSpeed(point.y, viewport.height) }
}

function edgeSpeed(position: number, extent: number): number {
  const margin = Math.min(EDGE, extent / 2)
  if (margin <= 0) return 0
  const closeness = (distance: number) => Math.min(1, Math.max(0, (margin - distance) / margin))
  return EDGE_SPEED * (closeness(position) - closeness(extent - position))
}

/** Places that keep keys, the wheel and what is pasted to themselves. */
const EDITABLE = [
  'input',
  'textarea',
  'select',
  '[role="textbox"]',
  '[contenteditable]:not([contenteditable="false"])',
  '.cm-editor',
  '[data-editor-menu-popup]',
].join(',')

export function canvasEditable(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(EDITABLE) !== null
}
