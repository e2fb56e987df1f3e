/**
 * What shapes the tasks of a Desk: workflows of named states, and custom fields. Definitions that
 * are no longer offered are retired, never removed, so that what uses them keeps its meaning.
 */

import type { RichDocument } from './rich-document.ts'
import type { TimedDate } from './task-dates.ts'
import type { TitleMention } from './title-mentions.ts'

export const TASK_CATEGORIES = ['backlog', 'todo', 'in-progress', 'done', 'canceled'] as const
export type TaskCategory = (typeof TASK_CATEGORIES)[number]

export interface TaskState {
  id: string
  name: string
  category: TaskCategory
  retired?: true
}

export interface TaskWorkflow {
  id: string
  name: string
  states: TaskState[]
  retired?: true
}

export const TASK_FIELD_TYPES = [
  'text',
  'number',
  'checkbox',
  'date',
  'date-time',
  'url',
  'select',
  'multi-select',
] as const
export type TaskFieldType = (typeof TASK_FIELD_TYPES)[number]
export type SelectFieldType = 'select' | 'multi-select'

export interface FieldOption {
  id: string
  name: string
  retired?: true
}

export interface FieldIdentity {
  id: string
  name: string
  retired?: true
}

export interface SelectField extends FieldIdentity {
  type: SelectFieldType
  options: FieldOption[]
}

export interface PlainField extends FieldIdentity {
  type: Exclude<TaskFieldType, SelectFieldType>
  options?: undefined
}

/** A custom field of tasks; the records of bases use the same definition. */
export type FieldDefinition = SelectField | PlainField

export interface TaskSettings {
  workflows: TaskWorkflow[]
  defaultWorkflowId: string
  fields: FieldDefinition[]
}

/** A text, number, date or option id, a timed date, yes or no, or the ids of several options. */
export type FieldValue = string | number | boolean | string[] | TimedDate

/** None, low, medium, high, urgent. */
export const TASK_PRIORITIES = [0, 1, 2, 3, 4] as const
export type TaskPriority = (typeof TASK_PRIORITIES)[number]

/** What a task says, whether it stands alone or in the template of a series. */
export interface TaskContent {
  title: string
  titleMentions?: TitleMention[]
  description: RichDocument
  priority: TaskPriority
  labels: string[]
  /** The account of the person who does the task. */
  assigneeId: string | null
  /** Custom field values by field id; a field without a value is absent. */
  fields: Record<string, FieldValue>
}
