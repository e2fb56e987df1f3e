/**
 * What the checks of tasks, their dates, settings and queries have in common, and the bounds that
 * every side keeps to.
 */

import {
  type ListCheck,
  listCheck,
  recordCheck,
  type TextCheck,
  textCheck,
} from './family-checks.ts'

/** Counts, and lengths in UTF-16 units. */
export const TASK_LIMITS = {
  title: 240,
  labels: 32,
  label: 64,
  fieldText: 4000,
  fields: 64,
  fieldOptions: 128,
  workflows: 16,
  states: 32,
  /** Blocking tasks of one task. */
  dependencies: 64,
  /** Entries in each list of a series edit. */
  templateNodes: 64,
  segments: 64,
  /** Extra dates, and excluded dates, of a fixed schedule. */
  dates: 128,
  rrule: 1000,
  /** Days in the window of one query. */
  windowDays: 400,
  pageSize: 200,
  /** Occurrences projected for one series, and for all, in one query. */
  seriesOccurrences: 1000,
  projectedOccurrences: 5000,
} as const

/** The length of names of workflows, states, fields and options. */
const NAME = 80

export const taskRecord = recordCheck('Unsupported or missing task fields.')
export const taskText: TextCheck = textCheck('Task text')
export const taskList: ListCheck = listCheck('A task list')

export function taskEntries(value: unknown, limit: number, check: (entry: unknown) => void): void {
  taskList(value, limit)
  for (const entry of value) check(entry)
}

export function taskName(value: unknown): asserts value is string {
  taskText(value, NAME, true)
}

/** Whether a value can name what lives inside settings, templates, Ruzavures and views. */
export function taskDefinitionId(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9-]{1,64}$/.test(value)
}

export function definitionId(value: unknown): asserts value is string {
  if (!taskDefinitionId(value)) throw new Error('Task definitions need stable IDs.')
}

/** Takes an id for one definition; throws when it is none, or already taken. */
export type IdClaim = (id: unknown) => void

/** A claim for definitions that share one set of ids; `subject` begins its sentences. */
export function idClaim(subject: string): IdClaim {
  const taken = new Set<string>()
  return (id) => {
    if (!taskDefinitionId(id)) throw new Error(`${subject} need stable IDs.`)
    if (taken.has(id)) throw new Error(`${subject} need unique IDs.`)
    taken.add(id)
  }
}

/** A definition is retired or says nothing about it. */
export function retirement(value: unknown, subject: string): asserts value is true | undefined {
  if (value !== undefined && value !== true) throw new Error(`Invalid ${subject} retirement.`)
}
