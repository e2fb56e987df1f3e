/**
 * Saved views that stand in a Desk or folder beside its notes and files. What a view lists, its
 * source, is fixed when it is made; what it shows of that is saved for everyone who opens it.
 */

import type { RecordKind } from './identity.ts'
import type { TitleMention } from './title-mentions.ts'

export const WORK_VIEW_LAYOUTS = ['list', 'board'] as const
export const WORK_VIEW_TASK_STATUSES = ['open', 'all', 'done'] as const
export const WORK_VIEW_TASK_ASSIGNEES = ['any', 'self', 'unassigned'] as const
export const WORK_VIEW_TASK_SORTS = [
  'deadline',
  'start',
  'priority',
  'updated',
  'created',
  'title',
] as const
export const WORK_VIEW_RECORD_SORTS = ['created', 'updated', 'title'] as const
export const WORK_VIEW_COMMAND_TYPES = ['create-work-view', 'set-work-view'] as const

export type WorkViewLayout = (typeof WORK_VIEW_LAYOUTS)[number]
export type WorkViewTaskSort = (typeof WORK_VIEW_TASK_SORTS)[number]
export type WorkViewRecordSort = (typeof WORK_VIEW_RECORD_SORTS)[number]

/** Tasks, the Desk's records, or one plugin's records of one type. */
export type WorkViewSource = 'tasks' | 'records' | RecordKind

export interface WorkViewTasks {
  status: (typeof WORK_VIEW_TASK_STATUSES)[number]
  assignee: (typeof WORK_VIEW_TASK_ASSIGNEES)[number]
}

/** What a view of tasks shows. */
export interface WorkTaskView {
  layout: WorkViewLayout
  tasks: WorkViewTasks
  sort: WorkViewTaskSort
}

/** What a view of records shows. */
export interface WorkRecordView {
  layout: 'list'
  tasks?: undefined
  sort: WorkViewRecordSort
}

export type WorkViewSettings = WorkTaskView | WorkRecordView

export type WorkViewCommand =
  | {
      type: 'create-work-view'
      id: string
      parentId: string
      title: string
      titleMentions?: TitleMention[]
      source: WorkViewSource
      view: WorkViewSettings
    }
  | { type: 'set-work-view'; id: string; view: WorkViewSettings }
