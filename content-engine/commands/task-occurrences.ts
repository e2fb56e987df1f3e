/** Repeating tasks: the occurrence that a command means is saved as soon as something is done to it. */

import type {
  TaskResource,
  TaskSeriesResource,
  TaskSeriesSegment,
} from '@zarvo/content-domain/resources'
import type { TaskOccurrenceKey } from '@zarvo/contracts/daemon/content/task-dates'
import type { Transaction } from '../apply/transaction.ts'
import { occurrenceId, segmentAt } from '../recurrence/series.ts'
import { mainNodeOf, tasksAt, type TemplateTask } from '../recurrence/task-template.ts'
import { plannedSegment, savedOccurrences } from './occurrences.ts'

/** The task that a command changes: the one with this id, or the occurrence that its key names. */
export function taskToEdit(
  transaction: Transaction,
  id: string,
  occurrence: TaskOccurrenceKey | undefined,
): TaskResource {
  return transaction.edit(occurrence ? saveOccurrence(transaction, id, occurrence) : id, 'task')
}

/**
 * Saves an occurrence under the ids that it was listed with, subtasks and all, and answers the id of
 * the task that is meant. Whoever comes second finds the saved one, whatever its id.
 */
export function saveOccurrence(
  transaction: Transaction,
  id: string,
  key: TaskOccurrenceKey,
): string {
  const saved = savedOccurrence(transaction, id, key)
  if (saved) return saved.id
  const series = transaction.item(key.seriesId, 'task-series')
  transaction.require(series, 'editor')
  const segment = plannedSegment(transaction, 'task', series, id, key)
  savePlanned(transaction, series, segment, key.slot, key.segmentId)
  return id
}

/** `listedIn` names the segment that the occurrence had in the eyes of whoever saw it last. */
export function savePlanned(
  transaction: Transaction,
  series: TaskSeriesResource,
  segment: TaskSeriesSegment,
  slot: string,
  listedIn = segment.id,
): void {
  const idOf = (node: string) => occurrenceId(series.id, listedIn, slot, node)
  for (const task of tasksAt(series, segment, slot, idOf)) createTask(transaction, series, task)
}

function savedOccurrence(
  transaction: Transaction,
  id: string,
  { seriesId, slot, templateId }: TaskOccurrenceKey,
): TaskResource | undefined {
  const saved = savedOccurrences(transaction, 'task', seriesId, slot)
  return (
    saved.find((task) => task.id === id) ??
    saved.find(({ occurrence }) => occurrence?.templateId === templateId)
  )
}

/**
 * Deletes an occurrence that nobody has saved, which only takes its slot out of the series. Answers
 * whether that was enough: a subtask needs the rest of its occurrence to be saved first.
 */
export function deletePlanned(
  transaction: Transaction,
  id: string,
  key: TaskOccurrenceKey,
): boolean {
  if (savedOccurrence(transaction, id, key)) return false
  const series = transaction.edit(key.seriesId, 'task-series')
  const segment = plannedSegment(transaction, 'task', series, id, key)
  if (key.templateId !== mainNodeOf(series)) return false
  segment.removed.push(key.slot)
  return true
}

/** Keeps a deleted occurrence from being planned again. Its deleted subtasks need nothing. */
export function forgetOccurrence(transaction: Transaction, key: TaskOccurrenceKey): void {
  const series = transaction.find(key.seriesId)
  if (series?.kind !== 'task-series' || series.deletedAt !== undefined) return
  if (key.templateId !== mainNodeOf(series)) return
  transaction.follow(series)
  segmentAt(series, key.slot)?.removed.push(key.slot)
}

export function createTask(
  transaction: Transaction,
  { workId, parentId, policyId, policySource }: TaskSeriesResource,
  task: TemplateTask,
): TaskResource {
  transaction.create<'task'>({
    kind: 'task',
    workId,
    policyId,
    policySource: task.parentId === parentId ? policySource : 'parent',
    ...task,
  })
  return transaction.item(task.id, 'task')
}
