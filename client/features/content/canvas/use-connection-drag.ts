/**
 * Connections are drawn from one card's point to another's: by dragging, by choosing both points with
 * the pointer or the keys, and by dragging an end of one that is there to another card.
 */
import type {
  CanvasConnection,
  CanvasContentTarget,
  CanvasPoint,
  CanvasPort,
  CardLayout,
} from '@zarvo/contracts/daemon/content/canvas'
import {
  connectionHandles,
  edgePanVelocity,
  type Route,
  type RouteEnd,
} from '@zarvo/modules/canvas-core'
import { computed, shallowRef } from 'vue'
import type { CanvasInteraction } from './canvas-interaction.ts'
import { followPointer } from './follow-pointer.ts'
import type { ContentTargets } from './use-content-targets.ts'
import { endOn, FROM_PORT, TO_PORT } from './use-canvas-routes.ts'

/** One end of a connection. */
export interface ConnectionPoint {
  cardId: string
  port: CanvasPort
  /** A place in the card's content. */
  binding?: CanvasContentTarget
}

export type ConnectionEnd = 'from' | 'to'

export interface ConnectionDragOptions {
  stage: () => HTMLElement | null
  interaction: CanvasInteraction
  targets: ContentTargets
  /** The way between two ends. */
  sketch: (from: RouteEnd, to: RouteEnd) => Route
  revision: () => number
  /** Nothing can be connected now. */
  locked: () => boolean
  connect: (from: ConnectionPoint, to: ConnectionPoint, revision: number) => void
  reconnect: (
    connection: CanvasConnection,
    end: ConnectionEnd,
    to: ConnectionPoint,
    revision: number,
  ) => void
}

interface Drag {
  pointerId: number
  /** The end that stays where it is. */
  fixed: ConnectionPoint
  start: CanvasPoint
  /** The pointer on the screen, and on the canvas. */
  screen: CanvasPoint
  at: CanvasPoint
  moved: boolean
  revision: number
  moving?: { connection: CanvasConnection; end: ConnectionEnd }
  target?: ConnectionPoint
}

/** Less is a click, in pixels. */
const DRAG_THRESHOLD = 4
/** How near the pointer has to come to a point, in pixels. */
const SNAP = 24
/** A frame that came late moves the camera no further than this, in milliseconds. */
const LONGEST_FRAME = 32

export function useConnectionDrag(options: ConnectionDragOptions) {
  const { stage, interaction, locked } = options
  const { boxes, camera, focused } = interaction
  const drag = shallowRef<Drag>()
  /** The first of two points that are chosen one after the other. */
  const first = shallowRef<ConnectionPoint & { revision: number }>()
  let frame = 0

  function endOf({ cardId, port, binding }: ConnectionPoint): RouteEnd | undefined {
    const box = boxes.value.get(cardId)
    return box && endOn(cardId, box, port, options.targets.placeIn(cardId, binding))
  }

  const preview = computed((): Route | undefined => {
    const current = drag.value
    const fixed = current?.moved && endOf(current.fixed)
    if (!fixed) return undefined
    const moving = (current.target && endOf(current.target)) ?? {
      ...current.at,
      side: 'left' as const,
    }
    return current.moving?.end === 'from'
      ? options.sketch(moving, fixed)
      : options.sketch(fixed, moving)
  })

  /** The point in reach that is nearest to the pointer. Places in the content come before their card. */
  function nearest(at: CanvasPoint, fixedId: string): ConnectionPoint | undefined {
    let found: ConnectionPoint | undefined
    let shortest = SNAP / camera.value.scale
    const look = (cardId: string, box: CardLayout, binding?: CanvasContentTarget) => {
      const isOut = cardId === fixedId || (focused.value && focused.value !== cardId)
      if (isOut || !isNear(at, box, shortest)) return
      for (const { port, point } of connectionHandles(box)) {
        const distance = Math.hypot(point.x - at.x, point.y - at.y)
        if (distance > shortest || (found && distance === shortest)) continue
        shortest = distance
        found = { cardId, port, ...(binding && { binding }) }
      }
    }
    for (const { cardId, rect, binding } of options.targets.points.value) {
      look(cardId, rect, binding)
    }
    for (const [cardId, box] of boxes.value) look(cardId, box)
    return found
  }

  function follow(current: Drag): Drag {
    const at = interaction.worldPoint(current.screen.x, current.screen.y)
    return (drag.value = { ...current, at, target: nearest(at, current.fixed.cardId) })
  }

  function begin(
    event: PointerEvent,
    fixed: ConnectionPoint,
    moving?: { connection: CanvasConnection; end: ConnectionEnd },
  ): void {
    const surface = stage()
    const isIdle = !interaction.dragging.value && !drag.value
    if (!surface || event.button !== 0 || locked() || !isIdle) return
    event.preventDefault()
    first.value = undefined
    surface.focus({ preventScroll: true })
    const screen = { x: event.clientX, y: event.clientY }
    drag.value = {
      pointerId: event.pointerId,
      fixed,
      start: screen,
      screen,
      at: interaction.worldPoint(screen.x, screen.y),
      moved: false,
      revision: options.revision(),
      moving,
    }
    // The click that ends the press goes to the surface, and to no point.
    surface.setPointerCapture(event.pointerId)
  }

  /** A press on a card's point. The second of two points is chosen by the click that follows. */
  function press(event: PointerEvent, point: ConnectionPoint): void {
    const isPan = event.button === 1 || interaction.panTool.value || interaction.space.value
    if (isPan) interaction.start(event, 'pan')
    else if (!first.value) begin(event, point)
  }

  function choose(point: ConnectionPoint): void {
    if (locked()) return
    const from = first.value
    first.value = from ? undefined : { ...point, revision: options.revision() }
    if (from && from.cardId !== point.cardId) options.connect(from, point, from.revision)
  }

  function onMove(event: PointerEvent): void {
    const current = drag.value
    if (event.pointerId !== current?.pointerId) return
    const screen = { x: event.clientX, y: event.clientY }
    const travel = Math.hypot(screen.x - current.start.x, screen.y - current.start.y)
    const moved = current.moved || travel > DRAG_THRESHOLD
    follow({ ...current, screen, moved })
    if (moved && !frame) pan(performance.now())
  }

  /** The camera follows a drag that is held at the edge. */
  function pan(before: number): void {
    frame = requestAnimationFrame((now) => {
      const current = drag.value
      if (!current) return
      const { x, y } = interaction.point(current.screen.x, current.screen.y)
      const velocity = edgePanVelocity({ x, y }, interaction.size())
      const seconds = Math.min(LONGEST_FRAME, Math.max(0, now - before)) / 1000
      if (velocity.x !== 0 || velocity.y !== 0) {
        const { x: left, y: top, scale } = camera.value
        camera.value = { x: left + velocity.x * seconds, y: top + velocity.y * seconds, scale }
        follow(current)
      }
      pan(now)
    })
  }

  function cancel(): void {
    const current = drag.value
    drag.value = undefined
    cancelAnimationFrame(frame)
    frame = 0
    const surface = stage()
    if (current && surface?.hasPointerCapture(current.pointerId)) {
      surface.releasePointerCapture(current.pointerId)
    }
  }

  function onRelease(event: PointerEvent): void {
    if (event.pointerId !== drag.value?.pointerId) return
    const { moved, moving, fixed, target, revision } = follow(drag.value)
    cancel()
    if (!moved) {
      if (!moving) first.value = { ...fixed, revision }
      return
    }
    if (!target) return
    if (moving) options.reconnect(moving.connection, moving.end, target, revision)
    else options.connect(fixed, target, revision)
  }

  followPointer({ move: onMove, release: onRelease, cancel })

  return {
    drag,
    first,
    preview,
    press,
    choose,
    cancel,
    grabEnd(event: PointerEvent, connection: CanvasConnection, end: ConnectionEnd): void {
      const fixed =
        end === 'from'
          ? {
              cardId: connection.to,
              port: connection.toPort ?? TO_PORT,
              binding: connection.toTarget,
            }
          : {
              cardId: connection.from,
              port: connection.fromPort ?? FROM_PORT,
              binding: connection.fromTarget,
            }
      begin(event, fixed, { connection, end })
    },
  }
}

const isNear = ({ x, y }: CanvasPoint, box: CardLayout, distance: number) =>
  x >= box.x - distance &&
  x <= box.x + box.width + distance &&
  y >= box.y - distance &&
  y <= box.y + box.height + distance
