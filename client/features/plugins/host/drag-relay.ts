/**
 * Tasks that are dragged over the edge of a view. The browser's own drags never pass it, so the window
 * hands on to the view what a drag does over it, and carries those that begin in the view itself.
 */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { beginTaskDrag, endTaskDrag } from '@zarvo/modules/task-drags'
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import { onScopeDispose } from 'vue'
import { type CarriedTask, carryTask } from './carried-task.ts'
import type { ViewPort } from './port.ts'

const RELAYED = [TASK_DRAG_TYPE, 'text/plain']
const MOST_UNITS = 65_536
const LAST_WORD_MS = 1000

export function useDragRelay({ frame, post }: ViewPort, isCore: boolean) {
  let carried: CarriedTask | undefined
  /** Stops what is heard while a task is carried. */
  let carrying = new AbortController()
  /** The person thought better of it, and has not let go of the pointer yet. */
  let isGivenUp = false
  let letGo: ReturnType<typeof setTimeout> | undefined

  function end() {
    clearTimeout(letGo)
    letGo = undefined
    carried?.cancel()
    carried = undefined
    carrying.abort()
  }
  onScopeDispose(end)

  /** The view tells where the pointer is as long as it hears so. Keys and the rest may come here. */
  function carry(data: JsonObject): CarriedTask {
    const task = carryTask(textsOf((type) => data[type]))
    carrying = new AbortController()
    const heard = { capture: true, signal: carrying.signal }
    addEventListener(
      'pointermove',
      ({ x, y, buttons }) => {
        if (buttons > 0) return task.move({ x, y })
        // The pointer was let go before the task was heard of. The view may still say where.
        letGo ??= setTimeout(() => {
          end()
          endTaskDrag()
        }, LAST_WORD_MS)
      },
      heard,
    )
    addEventListener('pointerup', () => drop(), heard)
    addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Escape') return
        event.preventDefault()
        event.stopPropagation()
        isGivenUp = true
        end()
        endTaskDrag()
      },
      heard,
    )
    return task
  }

  function drop() {
    carried?.drop()
    end()
    // Whoever handles the drop still has to see it as a task's.
    setTimeout(endTaskDrag)
  }

  /** The texts that a drag may take over the edge. */
  const textsOf = (read: (type: string) => unknown) =>
    Object.fromEntries(
      RELAYED.flatMap((type) => {
        const text = read(type)
        if (typeof text !== 'string') return []
        return [[type, isCore ? text : text.slice(0, MOST_UNITS)]]
      }),
    )

  function pointOf({ x, y }: JsonObject) {
    const { left = 0, top = 0 } = frame()?.getBoundingClientRect() ?? {}
    return { x: left + Number(x), y: top + Number(y) }
  }

  return {
    /** Tells the view what a drag does over it. */
    relay(type: 'over' | 'leave' | 'drop', event: DragEvent) {
      const { dataTransfer, clientX, clientY } = event
      const element = frame()
      if (!element || !dataTransfer?.types.includes(TASK_DRAG_TYPE)) return
      if (type !== 'leave') {
        event.preventDefault()
        dataTransfer.dropEffect = 'copy'
      }
      const { left, top } = element.getBoundingClientRect()
      const types = RELAYED.filter((name) => dataTransfer.types.includes(name))
      const message = { kind: 'plugin-drag', type, x: clientX - left, y: clientY - top, types }
      if (type !== 'drop') return post(message)
      event.stopPropagation()
      post({
        ...message,
        data: textsOf((name) => types.includes(name) && dataTransfer.getData(name)),
      })
    },

    /** The pointer moves with a task that was taken in the view. */
    follow(message: JsonObject) {
      // Every drag begins with a press; a view alone must not be able to drop anything anywhere.
      if (isGivenUp || (!carried && !navigator.userActivation.isActive)) return
      beginTaskDrag()
      if (!Number.isFinite(message.x) || !Number.isFinite(message.y)) return
      carried ??= carry(fieldsOf(message.data))
      carried.move(pointOf(message))
    },

    /** The task was let go; without data the person thought better of it. */
    finish(message: JsonObject) {
      isGivenUp = false
      if (message.data === undefined) end()
      drop()
    },
  }
}
