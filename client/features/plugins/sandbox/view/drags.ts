/** Tasks that are dragged across the edge of a view, which the browser's own drags never pass. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'

export function tellDrags(post: (message: JsonObject) => void): void {
  addEventListener('dragstart', ({ dataTransfer }) => {
    if (dataTransfer?.types.includes(TASK_DRAG_TYPE)) post({ kind: 'plugin-drag-start' })
  })
  // By then nobody can read any more what was dragged.
  addEventListener('dragend', () => post({ kind: 'plugin-drag-end' }))
}

/** Replays what a drag does over the view's frame as events of the view's own. */
export function dragReplay(): (message: JsonObject) => void {
  let target: Element | undefined

  return ({ type, x, y, types, data }) => {
    if (!isPlace(x) || !isPlace(y) || !Array.isArray(types)) return
    const dataTransfer = new DataTransfer()
    for (const name of types) {
      const text = type === 'drop' ? fieldsOf(data)[name] : undefined
      if (typeof name === 'string') dataTransfer.setData(name, typeof text === 'string' ? text : '')
    }
    const fire = (event: string, at: Element | undefined, relatedTarget: Element | null = null) => {
      const place = { clientX: x, clientY: y, relatedTarget, dataTransfer }
      const how = { bubbles: true, cancelable: true, composed: true }
      at?.dispatchEvent(new DragEvent(event, { ...how, ...place }))
    }
    const before = target
    if (type === 'leave') {
      target = undefined
      fire('dragleave', before)
    } else if (type === 'over' || type === 'drop') {
      const at = document.elementFromPoint(x, y) ?? document.body
      if (at !== before) {
        fire('dragleave', before, at)
        fire('dragenter', at, before)
      }
      fire(type === 'drop' ? 'drop' : 'dragover', at)
      target = type === 'drop' ? undefined : at
    }
  }
}

const isPlace = (value: unknown): value is number => Number.isFinite(value)
