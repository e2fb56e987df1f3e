/** Moves a node of a diagram with the pointer, in the diagram's own measure whatever the zoom. */
import type { CanvasPoint } from '@zarvo/contracts/daemon/content/canvas'
import type { MermaidNodePosition, MermaidNodeTarget } from '@zarvo/contracts/daemon/mermaid'
import { mermaidKey } from '@zarvo/contracts/daemon/mermaid'
import { type MermaidScene, withMermaidPosition } from '@zarvo/modules/mermaid'
import { followPointer } from '@zarvo/ui/pointer'
import { onBeforeUnmount, ref } from 'vue'

/** A press that moves less than this is a click. */
const CLICK = 3

export interface NodeDragOptions {
  positions: () => readonly MermaidNodePosition[]
  /** The node is on its way; nothing once it is back. */
  onMove: (positions: MermaidNodePosition[] | undefined) => void
  /**
   * Comes once, at the release of a press that moved the node. No onMove(undefined) follows it, so
   * the holder itself has to let go of the positions it was last given there.
   */
  onDrop: (positions: MermaidNodePosition[]) => void
}

/**
 * A node that has no position of its own yet counts as moved by 0, 0.
 */
export function offsetOf(
  positions: readonly MermaidNodePosition[],
  target: MermaidNodeTarget,
): CanvasPoint {
  const key = mermaidKey(target)
  const { x, y } = positions.find((position) => mermaidKey(position) === key) ?? { x: 0, y: 0 }
  return { x, y }
}

export function useNodeDrag({ positions, onMove, onDrop }: NodeDragOptions) {
  const dragging = ref(false)
  let stop = () => {}

  function end(): void {
    stop()
    stop = () => {}
    dragging.value = false
  }

  function cancel(): void {
    // Without a drag there is nothing to take back, so unmounting after a drop does not call
    // onMove.
    if (!dragging.value) return
    end()
    onMove(undefined)
  }
  onBeforeUnmount(cancel)

  return {
    dragging,
    cancel,
    start(press: PointerEvent, scene: MermaidScene, target: MermaidNodeTarget): void {
      const toDiagram = scene.root.getScreenCTM()?.inverse()
      if (!toDiagram || dragging.value) return
      const place = ({ clientX, clientY }: MouseEvent) =>
        new DOMPoint(clientX, clientY).matrixTransform(toDiagram)
      const from = place(press)
      // Each move is counted from the positions at the press. Counting from those that onMove has
      // changed would add the same distance again and again.
      const before = [...positions()]
      const offset = offsetOf(before, target)
      let moved: MermaidNodePosition[] | undefined
      dragging.value = true
      stop = followPointer(press, {
        move(event) {
          const to = place(event)
          const by = { x: to.x - from.x, y: to.y - from.y }
          // Measured in the diagram's units: at twofold zoom the pointer has to go more than 6
          // pixels. Once the node has moved, the limit no longer holds, so it can be brought back
          // close to its start.
          if (!moved && Math.hypot(by.x, by.y) <= CLICK) return
          // Shift keeps the longer direction only: 12 across and 5 down becomes 12 and 0.
          if (event.shiftKey) by[Math.abs(by.x) < Math.abs(by.y) ? 'x' : 'y'] = 0
          const next = scene.clamp(target, { x: offset.x + by.x, y: offset.y + by.y })
          moved = withMermaidPosition(before, target, next)
          onMove(moved)
        },
        release() {
          end()
          if (moved) onDrop(moved)
        },
        cancel,
      })
    },
  }
}
