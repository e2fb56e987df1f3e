/**
 * Every change to tasks, repeating series and task settings. The checks judge a command's form;
 * what it does to the store, such as which subtasks follow, is the local service's work.
 */

import { jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { commandTest } from './family-checks.ts'
import {
  absentOr,
  checkFields,
  type CommandChecks,
  type FieldCheck,
  type FieldChecks,
  nullable,
  optional,
  partial,
} from './field-checks.ts'
import type { TeamspacePlacement } from './grants.ts'
import { contentId, isTeamspaceId } from './identity.ts'
import { definitionId, TASK_LIMITS, taskEntries, taskRecord, taskText } from './task-checks.ts'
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
  TASK_CONTENT,
  type TaskContent,
  type TaskSettings,
  validateTaskSettings,
} from './task-settings.ts'

export const TASK_KINDS = ['task', 'task-series', 'task-settings'] as const

/**
 * The parser looks a type up here before it reaches for the checks in COMMANDS, so a type missing
 * from this list is refused as unknown even when it has checks. A new command needs an entry here,
 * in TaskCommand and in COMMANDS.
 */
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

/**
 * Null says that there is no date, which differs from a key that is absent in TaskChanges.
 */
export interface TaskDates {
  start: TaskDate | null
  deadline: TaskDate | null
}

export interface NewTask extends TaskContent, TaskDates {
  stateId: string
}

/**
 * `stateId` is left out: a state changes through `set-task-state`, and an update that carries one
 * is refused as having an unsupported field.
 */
export type TaskChanges = Partial<TaskContent & TaskDates>

/** A task that blocks another; only an enforced one is applied. */
export interface TaskDependency {
  /**
   * Names the link itself, in the short definition form; within one `set-task-dependencies`
   * command it must be unique.
   */
  id: string
  /** The blocking task, or the blocking node of the same template. */
  targetId: string
  mode: 'informational' | 'enforced'
}

/** One task in the tree that a series makes anew for each occurrence. */
export interface TaskTemplateNode extends TaskContent {
  /**
   * A definition ID that names the node inside its template, not the UUID of a task.
   */
  id: string
  /** Null for the repeating task itself, else the node above. */
  parentId: string | null
  stateId: string
  /** How far from the occurrence's own date the task starts and is due. */
  start: TaskOffset | null
  deadline: TaskOffset | null
  dependencies: TaskDependency[]
}

/**
 * Covers content alone; a node's dates, state, parent and dependencies cannot be changed this way.
 */
export interface TaskNodeChange {
  templateId: string
  changes: Partial<TaskContent>
}

/**
 * Each part may be absent, but not all four at once; the check of `schedule` in COMMANDS enforces
 * that.
 */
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

/** The place of an occurrence in its series. */
const slot: FieldCheck = (value) => taskText(value, 40, true)

/**
 * For commands that may address either a stored item or an occurrence. `materialize-task` uses the
 * parser directly, because there the key is required.
 */
const occurrence = optional(parseTaskOccurrenceKey)

const cascade = optional((value) => {
  if (typeof value !== 'boolean') throw new Error('Invalid task cascade.')
})

const TASK_DATES: FieldChecks<TaskDates> = {
  start: nullable(parseTaskDate),
  deadline: nullable(parseTaskDate),
}

const NEW_TASK: FieldChecks<NewTask> = {
  ...TASK_CONTENT,
  stateId: definitionId,
  ...TASK_DATES,
}

/**
 * Shared by `update-task` and the node changes of a series edit, so both follow the same content
 * rules.
 */
const CONTENT_CHANGES = partial(TASK_CONTENT)
const TASK_CHANGES: FieldChecks<TaskChanges> = { ...CONTENT_CHANGES, ...partial(TASK_DATES) }

function taskChanges(value: unknown): void {
  // With every field optional, an empty object would pass checkFields, so it is refused first. A
  // value that is not an object skips this test and is left to checkFields.
  if (jsonObject(value) && Object.keys(value).length === 0) {
    throw new Error('Choose a task change.')
  }
  checkFields(value, [], TASK_CHANGES, taskRecord)
}

/** `target` checks what the link points at: a task, or a node of the same template. */
function dependency(value: unknown, target: (id: unknown) => void): TaskDependency {
  // The link's own shape is judged before its target, and the same value is returned typed so that
  // taskDependencies can compare IDs without checking them again.
  const link = taskRecord(value, ['id', 'targetId', 'mode'])
  definitionId(link.id)
  if (link.mode !== 'informational' && link.mode !== 'enforced') {
    throw new Error('Choose an informational or enforced dependency.')
  }
  target(link.targetId)
  return value as TaskDependency
}

/**
 * Two sets are needed because either half may repeat. Links `a` to X and `b` to X share a target;
 * links `a` to X and `a` to Y share an ID. Both pairs are refused with the same sentence.
 */
function taskDependencies(value: unknown): void {
  const links = new Set<string>()
  const targets = new Set<string>()
  taskEntries(value, TASK_LIMITS.dependencies, (entry) => {
    const { id, targetId } = dependency(entry, contentId)
    if (links.has(id) || targets.has(targetId)) throw new Error('Link each blocking task once.')
    links.add(id)
    targets.add(targetId)
  })
}

/**
 * The arrows hand `offset` the value alone. Its second parameter is `signed`, while a field check
 * can receive the whole record as its second argument.
 */
const TEMPLATE_NODE: FieldChecks<TaskTemplateNode> = {
  ...TASK_CONTENT,
  id: definitionId,
  stateId: definitionId,
  parentId: nullable(definitionId),
  start: nullable((start) => offset(start)),
  deadline: nullable((deadline) => offset(deadline)),
  // Targets are other nodes of the template, hence definitionId here where the links of real tasks
  // use contentId.
  dependencies: (links) =>
    taskEntries(links, TASK_LIMITS.dependencies, (link) => dependency(link, definitionId)),
}

export function templateNode(value: unknown): void {
  checkFields(value, [], TEMPLATE_NODE, taskRecord)
}

/**
 * Empty `changes` are accepted here, unlike in taskChanges.
 */
function nodeChange(value: unknown): void {
  const { templateId, changes } = taskRecord(value, ['templateId', 'changes'])
  definitionId(templateId)
  checkFields(changes, [], CONTENT_CHANGES, taskRecord)
}

/** A part of a series edit: a list of changes to the template. */
function changesOf(check: (entry: unknown) => void): FieldCheck {
  // The list may be absent, and holds at most 64 entries when present. An empty list passes and
  // counts as a given part of the edit.
  return optional((entries) => taskEntries(entries, TASK_LIMITS.templateNodes, check))
}

function teamspace(value: unknown): void {
  const { id, policyId } = taskRecord(value, ['id', 'policyId'])
  if (!isTeamspaceId(id)) throw new Error('A teamspace is named by its teamspace__ ID.')
  contentId(policyId)
}

/**
 * Holds the fields of each command beyond `type` and `id`, which parseTaskCommand names
 * separately; an empty entry means that there are none. A check may take the whole command as its
 * second argument, for fields whose validity depends on one another.
 */
const COMMANDS: CommandChecks<TaskCommand> = {
  'create-task': {
    parentId: contentId,
    task: (task) => checkFields(task, [], NEW_TASK, taskRecord),
  },
  'update-task': { changes: taskChanges, occurrence },
  'set-task-state': { stateId: definitionId, occurrence, cascade },
  'skip-task': { occurrence, cascade },
  'undo-task-completion': {},
  'set-task-dependencies': { dependencies: taskDependencies, occurrence },
  'materialize-task': { occurrence: parseTaskOccurrenceKey },
  'delete-task': { occurrence },
  'set-task-settings': { workId: contentId, settings: validateTaskSettings },
  'set-task-defaults': { settings: validateTaskSettings, teamspace: optional(teamspace) },
  'use-task-defaults': { workId: contentId },
  'move-task': { workId: contentId },
  'create-task-series': {
    sourceId: contentId,
    recurrence: validateTaskRecurrence,
    // Validates `recurrence` again to get a typed `timing`, so this check does not depend on the
    // order in which fields are visited. With `all-day`, a `dtstart` of `2025-01-01` passes; with
    // `timed` it needs a time as well.
    schedule: (schedule, { recurrence }) =>
      validateTaskSchedule(schedule, validateTaskRecurrence(recurrence).timing),
  },
  'edit-task-series': {
    scope: (scope, { from }) => {
      if (scope !== 'all' && scope !== 'future') {
        throw new Error('Edit this and future occurrences, or the whole series.')
      }
      // Scope and `from` must agree both ways. For `future` without `from` the comparison is true
      // against false, and for `all` with `from` it is false against true; both throw.
      if ((scope === 'future') !== (from !== undefined)) {
        throw new Error('A this-and-future edit starts at an occurrence.')
      }
    },
    from: optional(slot),
    nodes: changesOf(nodeChange),
    add: changesOf(templateNode),
    remove: changesOf(definitionId),
    // The series' own timing decides what a schedule may hold, and the command does not carry it.
    schedule: absentOr((schedule, { nodes, add, remove }) => {
      // Judges no more than that the schedule is an object; null is refused too.
      if (schedule !== undefined && !jsonObject(schedule)) throw new Error('Choose a schedule.')
      // Sits in the check of `schedule` because absentOr runs it even when that field is absent,
      // so an edit with no part at all is still caught. An edit with `nodes: []` passes, since the
      // list is not undefined.
      if ([schedule, nodes, add, remove].every((change) => change === undefined)) {
        throw new Error('Choose a series change.')
      }
    }),
  },
  'stop-task-series': {},
  'resume-task-series': { next: slot },
  'delete-task-series': {},
}

/**
 * Checks from the outside in: the object, its ID, its type, then the fields of that type. The
 * first failure throws, and success returns the same object, not a copy.
 */
export function parseTaskCommand(value: unknown): TaskCommand {
  if (!jsonObject(value)) throw new Error('Invalid task command.')
  contentId(value.id)
  // Must come before COMMANDS is indexed: a type such as `constructor` would otherwise find an
  // inherited property instead of a set of checks.
  if (!isOneOf(TASK_COMMAND_TYPES, value.type)) throw new Error('Unknown task command.')
  checkFields(value, ['type', 'id'], COMMANDS[value.type], taskRecord)
  return value as unknown as TaskCommand
}
