/** A task that the person carries out of a view: it is drawn at the pointer, and told to what lies there. */
import { parseTaskDrag, TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import { dragReplay } from '../drag-replay.ts'

interface Point {
  x: number
  y: number
}

export interface CarriedTask {
  move(to: Point): void
  drop(): void
  /** Does nothing once it was dropped. */
  cancel(): void
}

export function carryTask(data: Record<string, string>): CarriedTask {
  const replay = dragReplay()
  const types = Object.keys(data)
  let at: Point | undefined

  const picture = document.createElement('div')
  picture.className = 'editor-popover plugin-carried-task'
  picture.popover = 'manual'
  picture.textContent = parseTaskDrag(data[TASK_DRAG_TYPE] ?? '')?.title ?? data['text/plain'] ?? ''

  function end(type: 'drop' | 'leave'): void {
    picture.remove()
    if (at) replay({ type, ...at, types, data })
    at = undefined
  }
  return {
    move(to) {
      at = to
      if (!picture.isConnected) {
        document.body.append(picture)
        picture.showPopover()
      }
      picture.style.translate = `${to.x}px ${to.y}px`
      replay({ type: 'over', ...to, types })
    },
    drop: () => end('drop'),
    cancel: () => end('leave'),
  }
}
