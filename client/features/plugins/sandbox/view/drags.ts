/**
 * Carries the tasks that are dragged in a view out of it. The browser's own drag ends at the view's edge,
 * so it is stopped, and the window is told where the pointer goes with the task.
 */
import type { JsonObject } from '@zarvo/basics/json'
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import { followPointer, ignoreNextClick } from '@zarvo/ui/pointer'

export function tellDrags(post: (message: JsonObject) => void): void {
  let press: PointerEvent | undefined
  addEventListener('pointerdown', (event) => (press = event), { capture: true })

  addEventListener('dragstart', (event) => {
    const { dataTransfer, defaultPrevented, target } = event
    if (defaultPrevented || !press || !dataTransfer?.types.includes(TASK_DRAG_TYPE)) return
    // Nobody can read it later.
    const data = Object.fromEntries(
      dataTransfer.types.map((type) => [type, dataTransfer.getData(type)]),
    )
    event.preventDefault()
    const stopped = new AbortController()
    const follow = ({ clientX: x, clientY: y }: MouseEvent) =>
      post({ kind: 'plugin-drag-start', x, y, data })
    function end(told: JsonObject): void {
      leave()
      stopped.abort()
      post({ kind: 'plugin-drag-end', ...told })
      target?.dispatchEvent(new DragEvent('dragend', { bubbles: true }))
    }
    const leave = followPointer(press, {
      // Without a button the pointer was let go where this was not heard.
      move: (move) => (move.buttons === 0 ? end({}) : follow(move)),
      release({ clientX: x, clientY: y }) {
        ignoreNextClick()
        end({ x, y, data })
      },
      cancel: () => end({}),
    })
    const onKey = (key: KeyboardEvent) => {
      if (key.key !== 'Escape') return
      key.preventDefault()
      key.stopPropagation()
      end({})
    }
    addEventListener('keydown', onKey, { capture: true, signal: stopped.signal })
    follow(event)
  })
}
