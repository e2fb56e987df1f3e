/**
 * Saved views that stand in a Desk or folder beside its notes and files. What a view lists, its
 * source, is fixed when it is made; what it shows of that is saved for everyone who opens it.
 */

import { jsonObject } from '@zarvo/basics/json'
import { isText } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import { commandTest, recordCheck } from './family-checks.ts'
import { checkFields, type CommandChecks } from './field-checks.ts'
import { contentId, isRecordKind, type RecordKind } from './identity.ts'
import { type TitleMention, titleMentionsField } from './title-mentions.ts'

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

const record = recordCheck('Unsupported or missing view fields.')

export function validateWorkViewSource(value: unknown): WorkViewSource {
  if (value !== 'tasks' && value !== 'records' && !isRecordKind(value)) {
    throw new Error('A view lists tasks, records or a plugin’s records.')
  }
  return value
}

/** What a new view starts with: open tasks by deadline, or the newest records first. */
export function defaultWorkView(source: 'tasks'): WorkTaskView
export function defaultWorkView(source: Exclude<WorkViewSource, 'tasks'>): WorkRecordView
export function defaultWorkView(source: WorkViewSource): WorkViewSettings
export function defaultWorkView(source: WorkViewSource): WorkViewSettings {
  return source === 'tasks'
    ? { layout: 'list', tasks: { status: 'open', assignee: 'any' }, sort: 'deadline' }
    : { layout: 'list', sort: 'created' }
}

/** A checked copy of what a view of this source shows. */
export function validateWorkView(source: WorkViewSource, value: unknown): WorkViewSettings {
  const { layout, tasks, sort } = record(value, ['layout', 'tasks', 'sort'], ['layout', 'sort'])
  if (source === 'tasks' && tasks === undefined) {
    throw new Error('A view of tasks says which tasks it lists.')
  }
  if (!isOneOf(WORK_VIEW_LAYOUTS, layout)) throw new Error('Choose a supported view layout.')
  if (source !== 'tasks') {
    if (layout !== 'list') throw new Error('Only a view of tasks shows as a board.')
    if (tasks !== undefined) throw new Error('Only a view of tasks chooses tasks.')
    if (!isOneOf(WORK_VIEW_RECORD_SORTS, sort)) {
      throw new Error('Choose how the view sorts: created, updated or title.')
    }
    return { layout, sort }
  }
  const { status, assignee } = record(tasks, ['status', 'assignee'])
  if (!isOneOf(WORK_VIEW_TASK_SORTS, sort)) throw new Error('Choose how the view sorts its tasks.')
  if (!isOneOf(WORK_VIEW_TASK_STATUSES, status)) throw new Error('Choose open, done or all tasks.')
  if (!isOneOf(WORK_VIEW_TASK_ASSIGNEES, assignee)) {
    throw new Error('Choose anyone’s, your own or unassigned tasks.')
  }
  return { layout, tasks: { status, assignee }, sort }
}

export const isWorkViewCommand = commandTest(WORK_VIEW_COMMAND_TYPES)

const COMMANDS: CommandChecks<WorkViewCommand> = {
  'create-work-view': {
    parentId: contentId,
    title: (title) => {
      if (!isText(title, 240, true)) throw new Error('A view name needs 1–240 characters.')
    },
    titleMentions: titleMentionsField,
    source: validateWorkViewSource,
    view: (view, { source }) => validateWorkView(validateWorkViewSource(source), view),
  },
  'set-work-view': {
    // A view's source never changes, so the settings themselves tell what they are for.
    view: (view) => {
      const isOfTasks = jsonObject(view) && view.tasks !== undefined
      validateWorkView(isOfTasks ? 'tasks' : 'records', view)
    },
  },
}

export function parseWorkViewCommand(value: unknown): WorkViewCommand {
  const keys = ['type', 'id', ...Object.keys(COMMANDS['create-work-view'])]
  const { type, id } = record(value, keys, ['type', 'id', 'view'])
  contentId(id)
  if (!isOneOf(WORK_VIEW_COMMAND_TYPES, type)) throw new Error('Unsupported view command.')
  checkFields(value, ['type', 'id'], COMMANDS[type], record)
  return value as WorkViewCommand
}
