/** Bends a connection by dragging one of its routing points, or a new one out of its line. */
import type { CanvasConnection, CanvasPoint } from '@zarvo/contracts/daemon/content/canvas'
import { changeCard } from '@zarvo/modules/canvas-core'
import { shallowRef } from 'vue'
import type { CanvasInteraction } from './canvas-interaction.ts'
import { followPointer } from './follow-pointer.ts'

export interface RouteDragOptions {
  stage: () => HTMLElement | null
  interaction: CanvasInteraction
  revision: () => number
  locked: () => boolean
  save: (connection: CanvasConnection, revision: number) => Promise<unknown>
}

interface Drag {
  pointerId: number
  /** As it will be saved. */
  connection: CanvasConnection
  index: number
  point: CanvasPoint
  start: CanvasPoint
  revision: number
}

/** A connection with a routing point at a place: a new one there, or the one that is there moved. */
export function withWaypoint(
  connection: CanvasConnection,
  point: CanvasPoint,
  index: number,
  isNew: boolean,
): CanvasConnection {
  const waypoints = (connection.waypoints ?? []).toSpliced(index, isNew ? 0 : 1, point)
  return { ...connection, waypoints }
}

export function useRouteDrag(options: RouteDragOptions) {
  const { stage, interaction, locked } = options
  const drag = shallowRef<Drag>()
  /** What was let go of shows as it is until it is saved. */
  const saving = shallowRef<CanvasConnection>()

  function grab(
    event: PointerEvent,
    connection: CanvasConnection,
    point: CanvasPoint,
    index: number,
    isNew: boolean,
  ): void {
    const surface = stage()
    const isIdle = !drag.value && !saving.value && !interaction.dragging.value
    if (!surface || event.button !== 0 || locked() || !isIdle) return
    event.preventDefault()
    surface.setPointerCapture(event.pointerId)
    drag.value = {
      pointerId: event.pointerId,
      connection: withWaypoint(connection, point, index, isNew),
      index,
      point,
      start: { x: event.clientX, y: event.clientY },
      revision: options.revision(),
    }
  }

  function onMove(event: PointerEvent): void {
    const current = drag.value
    if (event.pointerId !== current?.pointerId) return
    const delta = { x: event.clientX - current.start.x, y: event.clientY - current.start.y }
    const box = { ...current.point, width: 0, height: 0 }
    const { x, y } = changeCard(box, 'move', delta, interaction.camera.value.scale)
    drag.value = {
      ...current,
      connection: withWaypoint(current.connection, { x, y }, current.index, false),
    }
  }

  function cancel(): void {
    const current = drag.value
    drag.value = undefined
    const surface = stage()
    if (current && surface?.hasPointerCapture(current.pointerId)) {
      surface.releasePointerCapture(current.pointerId)
    }
  }

  async function save({ connection, revision }: Drag): Promise<void> {
    saving.value = connection
    try {
      await options.save(connection, revision)
    } finally {
      saving.value = undefined
    }
  }

  function onRelease(event: PointerEvent): void {
    const ended = drag.value
    if (event.pointerId !== ended?.pointerId) return
    void save(ended)
    cancel()
  }

  followPointer({ move: onMove, release: onRelease, cancel })

  return {
    drag,
    grab,
    cancel,
    /** The connection as it is being bent. */
    bent: () => drag.value?.connection ?? saving.value,
  }
}
