/** The points of a card where connections attach, and where their handles are drawn. */

/** A place on the canvas, in canvas units. */
export interface BoardPoint {
  x: number
  y: number
}

export interface BoardBox extends BoardPoint {
  width: number
  height: number
}

export interface AnchorHandle {
  /** Unique in its set. */
  key: string
  /** Where the connection attaches. */
  point: BoardPoint
  /** The side of the card that the point lies on. */
  side?: string
  label: string
  /** What the bubble over the handle says; the label unless given. */
  preview?: string
  /** The handle by which the owner's anchor is found. */
  primary?: boolean
  /** A connection is attached here. */
  connected?: boolean
  /** A connection can start here. */
  start?: boolean
  /** The connection that is being drawn would end here. */
  target?: boolean
  tabIndex?: number
  pressed?: boolean
}

export interface PlacedHandle {
  handle: AnchorHandle
  place: BoardPoint
  /** The way from the true point to the handle's place; its length is 0 for one that did not move. */
  leader: { length: number; angle: number }
}

/** Between two neighbours, in pixels on the screen. */
const CLEARANCE = 2

/**
 * Points that lie too close together to press are spread about the middle of their span, so that every
 * handle keeps `hitSize` pixels of screen at any scale.
 */
export function placeHandles(
  handles: readonly AnchorHandle[],
  scale: number,
  hitSize: number,
): PlacedHandle[] {
  const gap = (hitSize + CLEARANCE) / scale
  const shiftX = spread(
    handles.map(({ point }) => point.x),
    gap,
  )
  const shiftY = spread(
    handles.map(({ point }) => point.y),
    gap,
  )
  return handles.map((handle) => {
    const x = shiftX(handle.point.x)
    const y = shiftY(handle.point.y)
    return {
      handle,
      place: { x: handle.point.x + x, y: handle.point.y + y },
      leader: { length: Math.hypot(x, y), angle: Math.atan2(y, x) },
    }
  })
}

/** How far a coordinate has to move for all of them to be, on average, a gap apart. */
function spread(coordinates: number[], gap: number): (coordinate: number) => number {
  const least = Math.min(...coordinates)
  const span = Math.max(...coordinates) - least
  const missing = Math.max(0, (new Set(coordinates).size - 1) * gap - span)
  return (coordinate) => (span === 0 ? 0 : ((coordinate - least) / span - 0.5) * missing)
}
