/**
 * Every change to tasks, repeating series and task settings. The checks judge a command's form;
 * what it does to the store, such as which subtasks follow, is the local service's work.
 */

import { commandTest } from './family-checks.ts'
import type { TeamspacePlacement } from './grants.ts'
import { contentId, isOneOf, isTeamspaceId, type JsonObject, jsonObject } from './identity.ts'
import { definitionId, TASK_LIMITS, taskList, taskRecord, taskText } from './task-checks.ts'
import {
  offset,
  parseTaskDate,
  parseTaskOccurrenceKey,
  type TaskDate,
  type TaskOccurrenceKey,
  type TaskOffset,
  type TaskRecurrence,
  type TaskSchedule,
  validateTaskRecurrence,
  validateTaskSchedule,
} from './task-dates.ts'
import {
  TASK_CONTENT_FIELDS,
  type TaskContent,
  taskContent,
  type TaskSettings,
  validateTaskSettings,
} from './task-settings.ts'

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
      teamspace?: TeamspacePlacement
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

export const isTaskCommand = commandTest(TASK_COMMAND_TYPES)

const REQUIRED_CONTENT = TASK_CONTENT_FIELDS.filter((field) => field !== 'titleMentions')

/** A command with exactly its own fields; those named second may be absent. */
function fieldsOf(
  command: JsonObject,
  required: readonly string[],
  optional: readonly string[] = [],
): JsonObject {
  const needed = ['type', 'id', ...required]
  return taskRecord(command, [...needed, ...optional], needed)
}

function optional(value: unknown, check: (value: unknown) => void): void {
  if (value !== undefined) check(value)
}

function nullable(value: unknown, check: (value: unknown) => void): void {
  if (value !== null) check(value)
}

function cascade(value: unknown): void {
  if (typeof value !== 'boolean') throw new Error('Invalid task cascade.')
}

/** The place of an occurrence in its series. */
function slot(value: unknown): void {
  taskText(value, 40, true)
}

function newTask(value: unknown): void {
  const dates = ['start', 'deadline']
  const task = taskRecord(
    value,
    [...TASK_CONTENT_FIELDS, 'stateId', ...dates],
    [...REQUIRED_CONTENT, 'stateId', ...dates],
  )
  taskContent(task, true)
  definitionId(task.stateId)
  for (const date of dates) nullable(task[date], parseTaskDate)
}

function taskChanges(value: unknown): void {
  const dates = ['start', 'deadline']
  const changes = taskRecord(value, [...TASK_CONTENT_FIELDS, ...dates], [])
  if (Object.keys(changes).length === 0) throw new Error('Choose a task change.')
  taskContent(changes, false)
  for (const date of dates) {
    optional(changes[date], (given) => nullable(given, parseTaskDate))
  }
}

/** `target` checks what the link points at: a task, or a node of the same template. */
function dependency(value: unknown, target: (id: unknown) => void): TaskDependency {
  const link = taskRecord(value, ['id', 'targetId', 'mode'])
  definitionId(link.id)
  if (link.mode !== 'informational' && link.mode !== 'enforced') {
    throw new Error('Choose an informational or enforced dependency.')
  }
  target(link.targetId)
  return value as TaskDependency
}

function taskDependencies(value: unknown): void {
  taskList(value, TASK_LIMITS.dependencies)
  const links = new Set<string>()
  const targets = new Set<string>()
  for (const entry of value) {
    const { id, targetId } = dependency(entry, contentId)
    if (links.has(id) || targets.has(targetId)) throw new Error('Link each blocking task once.')
    links.add(id)
    targets.add(targetId)
  }
}

export function templateNode(value: unknown): void {
  const own = ['id', 'parentId', 'stateId', 'start', 'deadline', 'dependencies']
  const node = taskRecord(value, [...TASK_CONTENT_FIELDS, ...own], [...REQUIRED_CONTENT, ...own])
  taskContent(node, true)
  definitionId(node.id)
  definitionId(node.stateId)
  nullable(node.parentId, definitionId)
  nullable(node.start, (start) => offset(start))
  nullable(node.deadline, (deadline) => offset(deadline))
  taskList(node.dependencies, TASK_LIMITS.dependencies)
  for (const link of node.dependencies) dependency(link, definitionId)
}

function nodeChange(value: unknown): void {
  const { templateId, changes } = taskRecord(value, ['templateId', 'changes'])
  definitionId(templateId)
  taskContent(taskRecord(changes, TASK_CONTENT_FIELDS, []), false)
}

function teamspace(value: unknown): void {
  const { id, policyId } = taskRecord(value, ['id', 'policyId'])
  if (!isTeamspaceId(id)) throw new Error('A teamspace is named by its teamspace__ ID.')
  contentId(policyId)
}

const SERIES_CHANGES = ['nodes', 'add', 'remove', 'schedule']

function seriesEdit(command: JsonObject): void {
  const edit = fieldsOf(command, ['scope'], ['from', ...SERIES_CHANGES])
  if (edit.scope !== 'all' && edit.scope !== 'future') {
    throw new Error('Edit this and future occurrences, or the whole series.')
  }
  if ((edit.scope === 'future') !== (edit.from !== undefined)) {
    throw new Error('A this-and-future edit starts at an occurrence.')
  }
  optional(edit.from, slot)
  const lists: [unknown, (entry: unknown) => void][] = [
    [edit.nodes, nodeChange],
    [edit.add, templateNode],
    [edit.remove, definitionId],
  ]
  for (const [entries, check] of lists) {
    if (entries === undefined) continue
    taskList(entries, TASK_LIMITS.templateNodes)
    for (const entry of entries) check(entry)
  }
  // The series' own timing decides what the schedule may hold, and the command does not carry it.
  if (edit.schedule !== undefined && !jsonObject(edit.schedule)) {
    throw new Error('Choose a schedule.')
  }
  if (SERIES_CHANGES.every((change) => edit[change] === undefined)) {
    throw new Error('Choose a series change.')
  }
}

const COMMAND_CHECKS: Record<TaskCommand['type'], (command: JsonObject) => void> = {
  'create-task': (command) => {
    const { parentId, task } = fieldsOf(command, ['parentId', 'task'])
    contentId(parentId)
    newTask(task)
  },
  'update-task': (command) => {
    const { changes, occurrence } = fieldsOf(command, ['changes'], ['occurrence'])
    taskChanges(changes)
    optional(occurrence, parseTaskOccurrenceKey)
  },
  'set-task-state': (command) => {
    const state = fieldsOf(command, ['stateId'], ['occurrence', 'cascade'])
    definitionId(state.stateId)
    optional(state.occurrence, parseTaskOccurrenceKey)
    optional(state.cascade, cascade)
  },
  'skip-task': (command) => {
    const skip = fieldsOf(command, [], ['occurrence', 'cascade'])
    optional(skip.occurrence, parseTaskOccurrenceKey)
    optional(skip.cascade, cascade)
  },
  'undo-task-completion': (command) => fieldsOf(command, []),
  'set-task-dependencies': (command) => {
    const { dependencies, occurrence } = fieldsOf(command, ['dependencies'], ['occurrence'])
    taskDependencies(dependencies)
    optional(occurrence, parseTaskOccurrenceKey)
  },
  'materialize-task': (command) => {
    parseTaskOccurrenceKey(fieldsOf(command, ['occurrence']).occurrence)
  },
  'delete-task': (command) => {
    optional(fieldsOf(command, [], ['occurrence']).occurrence, parseTaskOccurrenceKey)
  },
  'set-task-settings': (command) => {
    const { workId, settings } = fieldsOf(command, ['workId', 'settings'])
    contentId(workId)
    validateTaskSettings(settings)
  },
  'set-task-defaults': (command) => {
    const defaults = fieldsOf(command, ['settings'], ['teamspace'])
    validateTaskSettings(defaults.settings)
    optional(defaults.teamspace, teamspace)
  },
  'use-task-defaults': (command) => contentId(fieldsOf(command, ['workId']).workId),
  'move-task': (command) => contentId(fieldsOf(command, ['workId']).workId),
  'create-task-series': (command) => {
    const series = fieldsOf(command, ['sourceId', 'recurrence', 'schedule'])
    contentId(series.sourceId)
    const { timing } = validateTaskRecurrence(series.recurrence)
    validateTaskSchedule(series.schedule, timing)
  },
  'edit-task-series': seriesEdit,
  'stop-task-series': (command) => fieldsOf(command, []),
  'resume-task-series': (command) => slot(fieldsOf(command, ['next']).next),
  'delete-task-series': (command) => fieldsOf(command, []),
}

export function parseTaskCommand(value: unknown): TaskCommand {
  if (!jsonObject(value)) throw new Error('Invalid task command.')
  contentId(value.id)
  if (!isOneOf(TASK_COMMAND_TYPES, value.type)) throw new Error('Unknown task command.')
  COMMAND_CHECKS[value.type](value)
  return value as unknown as TaskCommand
}
