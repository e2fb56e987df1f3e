/** Drags as events, where the browser's own drag cannot come: across the edge of a plugin's view. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'

/** Says what a drag does at a place of the document, as events of whatever lies there. */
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
