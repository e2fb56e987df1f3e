/**
 * Where a bottom sheet is while a finger drags it and where it goes when let go: plain geometry, with
 * distances in pixels, downwards positive, and speeds in pixels per millisecond.
 */

/** A drag from its first move on. */
export interface SheetDrag {
  /** The sheet's bottom edge, which is also its height when it reaches the top of the screen. */
  bottom: number
  /** Its height when it is neither dragged nor expanded. */
  restingHeight: number
  windowHeight: number
  fromExpanded: boolean
  expandable: boolean
  dismissible: boolean
}

/** The sheet's height, and how far it is pushed down from the bottom edge it rests on. */
export interface SheetPose {
  height: number
  offset: number
}

export type SheetTarget = 'gone' | 'rest' | 'expanded'

const STRETCH = 48

/** How far a thing that resists follows a pull: ever more slowly, never as far as the limit. */
export function rubberBand(distance: number, limit = 72): number {
  return distance <= 0 ? 0 : limit * (1 - 1 / ((distance * 0.55) / limit + 1))
}

/** The sheet after the finger has moved this far since the drag began. */
export function draggedPose(drag: SheetDrag, distance: number): SheetPose {
  const restingTop = drag.bottom - drag.restingHeight
  const top = (drag.fromExpanded ? 0 : restingTop) + distance
  const below = top - restingTop
  if (below >= 0) {
    return {
      height: drag.restingHeight,
      offset: drag.dismissible ? below : rubberBand(below, STRETCH),
    }
  }
  return {
    height: drag.expandable
      ? drag.bottom - Math.max(0, top)
      : drag.restingHeight + rubberBand(-below, STRETCH),
    offset: 0,
  }
}

/** Where a sheet that is let go in this pose at this speed belongs. */
export function releaseTarget(drag: SheetDrag, pose: SheetPose, speed: number): SheetTarget {
  const { height, offset } = pose
  const { restingHeight } = drag
  const pushedAway = drag.fromExpanded
    ? offset + 120 * speed > 0.6 * restingHeight || speed > 2.2
    : offset + 200 * speed > 0.35 * restingHeight || speed > 0.6
  if (drag.dismissible && offset > 0 && pushedAway) return 'gone'

  const top = drag.bottom - height + offset
  const restingTop = drag.bottom - restingHeight
  return drag.expandable && top + 200 * speed < restingTop / 2 ? 'expanded' : 'rest'
}

export function targetPose(drag: SheetDrag, target: SheetTarget): SheetPose {
  return {
    height: target === 'expanded' ? drag.bottom : drag.restingHeight,
    offset: target === 'gone' ? distanceOut(drag) : 0,
  }
}

/** How far down a resting sheet has to go to leave the screen. */
export function distanceOut(drag: SheetDrag): number {
  return drag.windowHeight - drag.bottom + drag.restingHeight
}

/** How long the way to the target takes: a fast flick is carried on, within limits. */
export function settleDuration(distance: number, speed: number): number {
  if (Math.abs(speed) <= 0.2) return 300
  return Math.round(Math.min(360, Math.max(160, (2.25 * distance) / Math.abs(speed))))
}
