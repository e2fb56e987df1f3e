/**
 * Asking one store for a page of its tasks. Repeating tasks appear as those of their occurrences
 * that fall into the query's window.
 */

import type { FieldValue, TaskCategory, TaskPriority, TaskSettings } from './task-settings.ts'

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
  /** The settings' key in the answer's `definitions`. */
  definition: string
  source: string
}

/** The part of a task query's answer that says what the tasks' states and fields mean. */
export interface TaskSettingsAnswer {
  settings: TaskSettingsEntry[]
  definitions: Record<string, TaskSettings>
}
