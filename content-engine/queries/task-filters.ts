/** Which tasks a query lets through, and how it sorts them. */

import { foldText } from '@zarvo/basics/fold'
import { canonical } from '@zarvo/basics/json'
import type { TaskDates } from '@zarvo/contracts/daemon/content/task-commands'
import { type TimedDate, validTaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import type {
  TaskFieldFilter,
  TaskQuery,
  TaskSort,
} from '@zarvo/contracts/daemon/content/task-query'
import type {
  FieldValue,
  TaskCategory,
  TaskPriority,
} from '@zarvo/contracts/daemon/content/task-settings'
import { isSameDate, momentOf } from '../recurrence/slots.ts'
import { type Order, type SortValue, textValue } from './pages.ts'
import type { TaskRow } from './task-rows.ts'
import { momentHere } from './windows.ts'
import { wordTest } from './words.ts'

/** What a filter has to ask beyond the task itself. */
export interface FilterContext {
  accountId: string | undefined
  categoryOf(row: TaskRow): TaskCategory
  /** What a search looks through beside the title. */
  textOf(row: TaskRow): string
}

type Filter = (row: TaskRow) => boolean

/** A list that names nothing leaves everything through, like one that isn't there. */
function among<Value>(allowed: readonly Value[] | undefined, valuesOf: (row: TaskRow) => Value[]) {
  if (!allowed?.length) return []
  return [(row: TaskRow) => valuesOf(row).some((value) => allowed.includes(value))]
}

export function filterOf(query: TaskQuery, context: FilterContext): Filter {
  const { categories, stateIds, priorities, labels, assignee, fields = [], text } = query
  const filters: Filter[] = [
    ...among(categories, (row) => [context.categoryOf(row)]),
    ...among(stateIds, ({ facets }) => [facets.stateId]),
    ...among(priorities, ({ facets }) => [facets.priority]),
    ...among(labels, ({ facets }) => facets.labels),
    ...fields.map(fieldFilter),
  ]
  if (assignee === 'unassigned') filters.push(({ facets }) => facets.assigneeId === null)
  if (assignee === 'self') {
    const { accountId } = context
    filters.push(({ facets }) => facets.assigneeId !== null && facets.assigneeId === accountId)
  }
  const hasWords = wordTest(text)
  if (hasWords) filters.push((row) => hasWords(`${row.title}\n${context.textOf(row)}`))
  return (row) => filters.every((filter) => filter(row))
}

/** What a field can't be compared by lets nothing through. */
function fieldFilter(filter: TaskFieldFilter): Filter {
  return ({ facets }) => {
    const value = facets.fields[filter.fieldId]
    if (!('value' in filter)) return (value !== undefined) === (filter.op === 'set')
    if (value === undefined) return false
    if (filter.op === 'eq') return isEqual(value, filter.value)
    if (filter.op === 'contains') return contains(value, filter.value)
    const difference = compare(value, filter.value)
    return difference !== undefined && (filter.op === 'gt' ? difference > 0 : difference < 0)
  }
}

/** One option also equals a list that holds it. */
function isEqual(value: FieldValue, wanted: FieldValue): boolean {
  if (Array.isArray(value) && typeof wanted === 'string') return value.includes(wanted)
  if (isTimed(value) && isTimed(wanted)) return isSameDate(value, wanted)
  return canonical(value) === canonical(wanted)
}

function contains(value: FieldValue, wanted: FieldValue): boolean {
  if (Array.isArray(value))
    return [wanted].flat().every((option) => value.some((held) => held === option))
  const areTexts = typeof value === 'string' && typeof wanted === 'string'
  return areTexts && foldText(value).includes(foldText(wanted))
}

function compare(value: FieldValue, wanted: FieldValue): number | undefined {
  if (typeof value === 'number' && typeof wanted === 'number') return value - wanted
  if (isTimed(value) && isTimed(wanted)) return momentOf(value) - momentOf(wanted)
  const days = [value, wanted].map((date) => (isDay(date) ? Date.parse(date) : NaN))
  const [one = NaN, other = NaN] = days
  return Number.isNaN(one - other) ? undefined : one - other
}

function isTimed(value: FieldValue): value is TimedDate {
  return typeof value === 'object' && !Array.isArray(value)
}

function isDay(value: FieldValue): value is string {
  return typeof value === 'string' && value.length === 10 && validTaskDate(value)
}

const DEFAULT_SORT: TaskSort = { key: 'deadline', direction: 'asc' }

interface Dated extends TaskDates {
  priority: TaskPriority
  /** The moments of dates that have a time, where they are known. */
  startsAt?: number
  dueAt?: number
}

/** How tasks are sorted, be they rows of a store or items of its answer. */
export function taskOrder<
  Task extends { id: string; title: string; createdAt: string; updatedAt: string },
>({ key, direction }: TaskSort = DEFAULT_SORT, datesOf: (task: Task) => Dated): Order<Task> {
  const valueOf = (task: Task): SortValue => {
    const { start, startsAt, deadline, dueAt, priority } = datesOf(task)
    switch (key) {
      case 'deadline':
        return deadline && momentHere(deadline, dueAt)
      case 'start':
        return start && momentHere(start, startsAt)
      // The first priority is the urgent one, and none comes last like every missing value.
      case 'priority':
        return priority === 0 ? null : -priority
      case 'updated':
        return task.updatedAt
      case 'created':
        return task.createdAt
      case 'title':
        return textValue(foldText(task.title))
    }
  }
  return { direction, placeOf: (task) => ({ value: valueOf(task), id: task.id }) }
}
