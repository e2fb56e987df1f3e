/**
 * Every change to tasks, repeating series and task settings. The checks judge a command's form;
 * what it does to the store, such as which subtasks follow, is the local service's work.
 */

import type {
  TaskDate,
  TaskOccurrenceKey,
  TaskOffset,
  TaskRecurrence,
  TaskSchedule,
} from './task-dates.ts'
import type { TaskContent, TaskSettings } from './task-settings.ts'

export const TASK_KINDS = ['task', 'task-series', 'task-settings'] as const

export const TASK_COMMAND_TYPES = [
  'create-task',
  'update-task',
  'set-task-state',
  'skip-task',
  'undo-task-completion',
  'set-task-dependencies',
  'materialize-task',
  'delete-task',
  'set-task-settings',
  'set-task-defaults',
  'use-task-defaults',
  'move-task',
  'create-task-series',
  'edit-task-series',
  'stop-task-series',
  'resume-task-series',
  'delete-task-series',
] as const

export interface TaskDates {
  start: TaskDate | null
  deadline: TaskDate | null
}

export interface NewTask extends TaskContent, TaskDates {
  stateId: string
}

export type TaskChanges = Partial<TaskContent & TaskDates>

/** A task that blocks another; only an enforced one is applied. */
export interface TaskDependency {
  id: string
  /** The blocking task, or the blocking node of the same template. */
  targetId: string
  mode: 'informational' | 'enforced'
}

/** One task in the tree that a series makes anew for each occurrence. */
export interface TaskTemplateNode extends TaskContent {
  id: string
  /** Null for the repeating task itself, else the node above. */
  parentId: string | null
  stateId: string
  /** How far from the occurrence's own date the task starts and is due. */
  start: TaskOffset | null
  deadline: TaskOffset | null
  dependencies: TaskDependency[]
}

export interface TaskNodeChange {
  templateId: string
  changes: Partial<TaskContent>
}

interface SeriesEdit {
  nodes?: TaskNodeChange[]
  add?: TaskTemplateNode[]
  remove?: string[]
  schedule?: TaskSchedule
}

/** The id names the task, series or settings that the command acts on. */
export type TaskCommand =
  | { type: 'create-task'; id: string; parentId: string; task: NewTask }
  | { type: 'update-task'; id: string; changes: TaskChanges; occurrence?: TaskOccurrenceKey }
  | {
      type: 'set-task-state'
      id: string
      stateId: string
      occurrence?: TaskOccurrenceKey
      cascade?: boolean
    }
  | { type: 'skip-task'; id: string; occurrence?: TaskOccurrenceKey; cascade?: boolean }
  | { type: 'undo-task-completion'; id: string }
  | {
      type: 'set-task-dependencies'
      id: string
      dependencies: TaskDependency[]
      occurrence?: TaskOccurrenceKey
    }
  | { type: 'materialize-task'; id: string; occurrence: TaskOccurrenceKey }
  | { type: 'delete-task'; id: string; occurrence?: TaskOccurrenceKey }
  | { type: 'set-task-settings'; id: string; workId: string; settings: TaskSettings }
  | {
      type: 'set-task-defaults'
      id: string
      settings: TaskSettings
      /** Absent for the person's own defaults. */
      teamspace?: { id: string; policyId: string }
    }
  | { type: 'use-task-defaults'; id: string; workId: string }
  | { type: 'move-task'; id: string; workId: string }
  | {
      type: 'create-task-series'
      id: string
      sourceId: string
      recurrence: TaskRecurrence
      schedule: TaskSchedule
    }
  | ({ type: 'edit-task-series'; id: string; scope: 'all'; from?: undefined } & SeriesEdit)
  | ({ type: 'edit-task-series'; id: string; scope: 'future'; from: string } & SeriesEdit)
  | { type: 'stop-task-series'; id: string }
  | { type: 'resume-task-series'; id: string; next: string }
  | { type: 'delete-task-series'; id: string }
