/**
 * Asking one store for a page of its tasks. Repeating tasks appear as those of their occurrences
 * that fall into the query's window.
 */

import { type JsonObject, plainCopy } from '@zarvo/basics/json'
import { DAY, instant } from '@zarvo/basics/time'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import { distinct } from './family-checks.ts'
import { checkFields, type FieldCheck, type FieldChecks, optional } from './field-checks.ts'
import { contentId } from './identity.ts'
import { definitionId, TASK_LIMITS, taskEntries, taskRecord, taskText } from './task-checks.ts'
import {
  fieldValue,
  type FieldValue,
  TASK_CATEGORIES,
  TASK_PRIORITIES,
  type TaskCategory,
  type TaskPriority,
  type TaskSettings,
} from './task-settings.ts'

/** Bounds that task and calendar queries share. */
export const QUERY_LIMITS = {
  /** Desks that one query names. */
  owners: 500,
  /** Up to this many named Desks, the answer carries the settings of each. */
  settingsOwners: 32,
  cursor: 1024,
} as const

/** Every Desk of the store, or the named ones. */
export type ContentOwnerScope = 'all' | string[]

export interface QueryWindow {
  from: string
  to: string
}

export type TaskFieldFilter =
  | { fieldId: string; op: 'set' | 'unset' }
  | { fieldId: string; op: 'eq' | 'contains' | 'gt' | 'lt'; value: FieldValue }

export const TASK_SORT_KEYS = [
  'deadline',
  'start',
  'priority',
  'updated',
  'created',
  'title',
] as const

export interface TaskSort {
  key: (typeof TASK_SORT_KEYS)[number]
  direction: 'asc' | 'desc'
}

export interface TaskQuery {
  storeId: string
  workIds: ContentOwnerScope
  ids?: string[]
  categories?: TaskCategory[]
  stateIds?: string[]
  assignee?: 'self' | 'unassigned'
  priorities?: TaskPriority[]
  labels?: string[]
  fields?: TaskFieldFilter[]
  text?: string
  window: QueryWindow
  sort?: TaskSort
  limit?: number
  cursor?: string
  /** Also the details of the tasks that `ids` names. */
  details?: boolean
}

/** Which settings a Desk's tasks follow, and where they come from. */
export interface TaskSettingsEntry {
  workId: string
  /** The settings' key in the answer's `definitions`, which is their id. */
  definition: string
  source: string
  /** The teamspace whose defaults they are. */
  teamspace?: string
  /** Absent while nobody has saved the settings. */
  revision?: number
}

/** The part of a task query's answer that says what the tasks' states and fields mean. */
export interface TaskSettingsAnswer {
  settings: TaskSettingsEntry[]
  definitions: Record<string, TaskSettings>
}

/** Whose items a query asks for. */
export function ownerScope(value: unknown): asserts value is ContentOwnerScope {
  if (value === 'all') return
  if (!Array.isArray(value) || value.length > QUERY_LIMITS.owners) {
    throw new Error("Query 'all' Desks or at most 500 named Desks.")
  }
  if (value.length === 0 || !distinct(value)) {
    throw new Error('Query one or more distinct Desks.')
  }
  for (const owner of value) contentId(owner)
}

/** Whether a window's ends are moments, in order, and at most so many days apart. */
export function isQueryWindow(window: JsonObject, days: number): boolean {
  const length = instant(window.to) - instant(window.from)
  return length > 0 && length <= days * DAY
}

function fieldFilter(value: unknown): void {
  const filter = taskRecord(value, ['fieldId', 'op', 'value'], ['fieldId', 'op'])
  definitionId(filter.fieldId)
  if (filter.op === 'set' || filter.op === 'unset') {
    if (filter.value !== undefined) throw new Error('This field filter takes no value.')
  } else if (isOneOf(['eq', 'contains', 'gt', 'lt'], filter.op)) {
    fieldValue(filter.value)
  } else {
    throw new Error('Unknown field filter.')
  }
}

function entries(limit: number, check: (entry: unknown) => void): FieldCheck {
  return optional((value) => taskEntries(value, limit, check))
}

const TASK_QUERY: FieldChecks<TaskQuery> = {
  storeId: contentId,
  workIds: ownerScope,
  ids: entries(TASK_LIMITS.pageSize, contentId),
  categories: entries(TASK_CATEGORIES.length, (category) => {
    if (!isOneOf(TASK_CATEGORIES, category)) throw new Error('Unknown task category.')
  }),
  stateIds: entries(64, definitionId),
  assignee: optional((assignee) => {
    if (!isOneOf(['self', 'unassigned'], assignee)) {
      throw new Error('Filter by self or unassigned.')
    }
  }),
  priorities: entries(TASK_PRIORITIES.length, (priority) => {
    if (!isOneOf(TASK_PRIORITIES, priority)) throw new Error('Unknown priority.')
  }),
  labels: entries(TASK_LIMITS.labels, (label) => taskText(label, TASK_LIMITS.label, true)),
  fields: entries(16, fieldFilter),
  text: optional((text) => taskText(text, 200)),
  window: (window) => {
    if (!isQueryWindow(taskRecord(window, ['from', 'to']), TASK_LIMITS.windowDays)) {
      throw new Error('Choose a finite occurrence window of at most 400 days.')
    }
  },
  sort: optional((sort) => {
    const { key, direction } = taskRecord(sort, ['key', 'direction'])
    if (!isOneOf(TASK_SORT_KEYS, key) || !isOneOf(['asc', 'desc'], direction)) {
      throw new Error('Unknown task sort.')
    }
  }),
  limit: optional(queryLimit),
  cursor: optional((cursor) => taskText(cursor, QUERY_LIMITS.cursor, true)),
  details: optional((details, { ids }) => {
    if (!isDetailsFlag(details, ids)) throw new Error('Details are available for specific tasks.')
  }),
}

/** A checked copy of a query, with its keys in the order they came. */
export function parseTaskQuery(value: unknown): TaskQuery {
  checkFields(value, [], TASK_QUERY, taskRecord)
  return plainCopy(value as TaskQuery)
}

/** The number of tasks or events in a page. */
export function queryLimit(value: unknown): void {
  if (!isWhole(value, 1, TASK_LIMITS.pageSize)) throw new Error('Page sizes are 1–200.')
}

/** Whether details are asked, if at all, of items that the query names. */
export function isDetailsFlag(details: unknown, ids: unknown): boolean {
  return details === false || (details === true && ids !== undefined)
}
/** The settings that a Desk's tasks follow, with what they define. */
export interface DeskTaskSettings extends TaskSettingsEntry {
  settings: TaskSettings
}

/** One Desk's settings in an answer; those of the first Desk when none is named. */
export function taskSettingsOf(
  answer: TaskSettingsAnswer | undefined,
  workId?: string,
): DeskTaskSettings | undefined {
  const entry = answer?.settings.find((candidate) => !workId || candidate.workId === workId)
  if (!answer || !entry || !Object.hasOwn(answer.definitions, entry.definition)) return undefined
  const settings = answer.definitions[entry.definition]
  return settings && { ...entry, settings }
}
