/**
 * What shapes the tasks of a Desk: workflows of named states, and custom fields. Definitions that
 * are no longer offered are retired, never removed, so that what uses them keeps its meaning.
 */

import { jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { distinct } from './family-checks.ts'
import type { FieldChecks } from './field-checks.ts'
import { isAccountId } from './identity.ts'
import { type RichDocument, validateContentDocument } from './rich-document.ts'
import {
  definitionId,
  idClaim,
  type IdClaim,
  retirement,
  TASK_LIMITS,
  taskList,
  taskName,
  taskRecord,
  taskText,
} from './task-checks.ts'
import { parseTaskDate, type TimedDate } from './task-dates.ts'
import { type TitleMention, titleMentionsField } from './title-mentions.ts'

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

/** Whether a task in such a state needs nothing more. */
export function taskClosed(category: TaskCategory): boolean {
  return category === 'done' || category === 'canceled'
}

function workflow(value: unknown, claim: IdClaim): TaskWorkflow {
  const flow = taskRecord(value, ['id', 'name', 'states', 'retired'], ['id', 'name', 'states'])
  claim(flow.id)
  taskName(flow.name)
  taskList(flow.states, TASK_LIMITS.states)
  retirement(flow.retired, 'workflow')
  const active = flow.states.map((state) => workflowState(state, claim)).filter(isActive)
  if (
    !flow.retired &&
    !(
      active.some(({ category }) => category === 'done') &&
      active.some(({ category }) => category === 'canceled') &&
      active.some(({ category }) => !taskClosed(category))
    )
  ) {
    throw new Error('A workflow needs open, Done and Canceled states.')
  }
  return value as TaskWorkflow
}

function workflowState(value: unknown, claim: IdClaim): TaskState {
  const state = taskRecord(value, ['id', 'name', 'category', 'retired'], ['id', 'name', 'category'])
  claim(state.id)
  taskName(state.name)
  if (!isOneOf(TASK_CATEGORIES, state.category)) {
    throw new Error('Workflow states map to Backlog, To do, In progress, Done or Canceled.')
  }
  retirement(state.retired, 'state')
  return value as TaskState
}

/** Whether a definition is still offered. */
export function isActive(definition: { retired?: true }): boolean {
  return !definition.retired
}

function fieldOption(value: unknown, claim: IdClaim): void {
  const option = taskRecord(value, ['id', 'name', 'retired'], ['id', 'name'])
  claim(option.id)
  taskName(option.name)
  retirement(option.retired, 'option')
}

/**
 * Checks a custom field of tasks, or of a Ruzavure, which brings its own bound of options. `claim`
 * takes the ids of the field and then of its options.
 */
export function validateFieldDefinition(
  value: unknown,
  claim: IdClaim,
  optionLimit: number = TASK_LIMITS.fieldOptions,
): FieldDefinition {
  const field = taskRecord(
    value,
    ['id', 'name', 'type', 'options', 'retired'],
    ['id', 'name', 'type'],
  )
  claim(field.id)
  taskName(field.name)
  if (!isOneOf(TASK_FIELD_TYPES, field.type)) throw new Error('Choose a supported field type.')
  retirement(field.retired, 'field')
  const isSelect = field.type === 'select' || field.type === 'multi-select'
  if (isSelect !== (field.options !== undefined)) {
    throw new Error('Only select fields have options.')
  }
  if (isSelect) {
    taskList(field.options, optionLimit)
    for (const option of field.options) fieldOption(option, claim)
  }
  return value as FieldDefinition
}

export function validateTaskSettings(value: unknown): TaskSettings {
  const settings = taskRecord(value, ['workflows', 'defaultWorkflowId', 'fields'])
  taskList(settings.workflows, TASK_LIMITS.workflows)
  taskList(settings.fields, TASK_LIMITS.fields)
  const claim = idClaim('Task definitions')
  const workflows = settings.workflows.map((entry) => workflow(entry, claim))
  if (!workflows.some((entry) => isActive(entry) && entry.id === settings.defaultWorkflowId)) {
    throw new Error('Choose an active default workflow.')
  }
  for (const field of settings.fields) validateFieldDefinition(field, claim)
  return value as TaskSettings
}

/** Judges a field's value by its form alone; which field it suits is for the store to say. */
export function fieldValue(value: unknown): asserts value is FieldValue {
  if (typeof value === 'boolean') return
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) throw new Error('Number fields must be finite.')
  } else if (typeof value === 'string') {
    taskText(value, TASK_LIMITS.fieldText)
  } else if (Array.isArray(value)) {
    taskList(value, TASK_LIMITS.fieldOptions)
    for (const option of value) definitionId(option)
  } else if ('date' in parseTaskDate(value)) {
    throw new Error('Date-time fields need a time zone.')
  }
}

function fieldValues(value: unknown): void {
  const entries = jsonObject(value) ? Object.entries(value) : undefined
  if (!entries || entries.length > TASK_LIMITS.fields) {
    throw new Error('Too many task field values.')
  }
  for (const [id, held] of entries) {
    definitionId(id)
    fieldValue(held)
  }
}

/** What a new task says; changes of a task may leave out any of it. */
export const TASK_CONTENT: FieldChecks<TaskContent> = {
  title: (title) => taskText(title, TASK_LIMITS.title, true),
  titleMentions: titleMentionsField,
  description: validateContentDocument,
  priority: (priority) => {
    if (!isOneOf(TASK_PRIORITIES, priority)) throw new Error('Choose a task priority.')
  },
  labels: (labels) => {
    taskList(labels, TASK_LIMITS.labels)
    for (const label of labels) taskText(label, TASK_LIMITS.label, true)
    if (!distinct(labels)) throw new Error('Use each label once.')
  },
  assigneeId: (assigneeId) => {
    if (assigneeId !== null && !isAccountId(assigneeId)) {
      throw new Error('Assign a task to a person’s account or leave it unassigned.')
    }
  },
  fields: fieldValues,
}
