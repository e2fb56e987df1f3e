/** A task that is dragged from one view to another, or out into the window. */
import { jsonObject } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import { TASK_CATEGORIES } from '@zarvo/contracts/daemon/content/task-settings'

/** The type under which a drag carries a task. */
export const TASK_DRAG_TYPE = 'application/x-zarvo-task'

export interface TaskDrag {
  taskId: string
  /** The Desk that holds it. */
  workId: string
  title: string
  category: (typeof TASK_CATEGORIES)[number]
  /** Null for an occurrence of a repeating task that is not saved yet. */
  revision: number | null
  occurrence?: TaskOccurrence
}

/** Which occurrence of a repeating task it is, so that whoever receives it can save it. */
export interface TaskOccurrence {
  seriesId: string
  segmentId: string
  slot: string
  templateId: string
}

const isId = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f-]{36}$/.test(value)

/** The task in a drag's data, which any page may have written; nothing when it holds none. */
export function parseTaskDrag(payload: string): TaskDrag | undefined {
  let value: unknown
  try {
    value = JSON.parse(payload)
  } catch {
    return undefined
  }
  if (!jsonObject(value)) return undefined
  const { taskId, workId, title, category, revision, occurrence } = value
  if (!isId(taskId) || !isId(workId) || !hasUnits(title, 0, 240)) return undefined
  if (!isOneOf(TASK_CATEGORIES, category) || !(revision === null || isWhole(revision, 1))) {
    return undefined
  }
  const task = { taskId, workId, title, category, revision }
  if (occurrence === undefined) return task
  const read = parseOccurrence(occurrence)
  return read && { ...task, occurrence: read }
}

function parseOccurrence(value: unknown): TaskOccurrence | undefined {
  if (!jsonObject(value)) return undefined
  const { seriesId, segmentId, slot, templateId } = value
  const isRead =
    isId(seriesId) &&
    hasUnits(segmentId, 0, 64) &&
    hasUnits(slot, 0, 40) &&
    hasUnits(templateId, 0, 64)
  return isRead ? { seriesId, segmentId, slot, templateId } : undefined
}
