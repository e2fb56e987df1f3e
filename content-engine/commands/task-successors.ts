/**
 * Tasks that come back a while after they were done. There is one open occurrence at a time, and
 * closing it makes the next.
 */

import type {
  TaskResource,
  TaskSeriesResource,
  TaskSeriesSegment,
} from '@zarvo/content-domain/resources'
import type { Transaction } from '../apply/transaction.ts'
import { slotAfter } from '../recurrence/completion.ts'
import { segmentAt } from '../recurrence/series.ts'
import { mainNodeOf, tasksAt } from '../recurrence/task-template.ts'
import { invalid } from '../refusal.ts'
import { savedOccurrences } from './occurrences.ts'
import { removeWhole } from './places.ts'
import { createTask } from './task-occurrences.ts'

/** Makes the next occurrence of a task that was done or skipped, if its series goes on. */
export function continueSeries(transaction: Transaction, task: TaskResource): void {
  const series = task.occurrence && transaction.find(task.occurrence.seriesId)
  if (series?.kind !== 'task-series' || successorOf(transaction, task)) return
  if (series.deletedAt !== undefined || series.stopped !== undefined) return
  const segment = series.segments.find(({ id }) => id === task.occurrence?.segmentId)
  const isWhole = task.occurrence?.templateId === mainNodeOf(series)
  if (segment?.schedule.kind !== 'completion' || !isWhole) return

  const slot = slotAfter(segment.schedule, series.recurrence, transaction.context.at.getTime())
  const { count } = segment.schedule
  if (slot === undefined) return
  if (count !== null && occurrencesSoFar(transaction, series, segment) >= count) return
  task.successorId = createOccurrence(transaction, series, slot, task.id)
}

/** Saves an occurrence that no schedule plans, and answers its task's id. */
export function createOccurrence(
  transaction: Transaction,
  series: TaskSeriesResource,
  slot: string,
  ...reason: string[]
): string | undefined {
  const segment = segmentAt(series, slot)
  // The schedule may have become a fixed one from there on, which plans by itself.
  if (segment?.schedule.kind !== 'completion') return undefined
  const idOf = (node: string) => transaction.derived('occurrence', ...reason, node)
  const tasks = tasksAt(series, segment, slot, idOf)
  for (const task of tasks) createTask(transaction, series, task)
  return tasks[0]?.id
}

function occurrencesSoFar(
  transaction: Transaction,
  series: TaskSeriesResource,
  { id, removed }: TaskSeriesSegment,
): number {
  const saved = savedOccurrences(transaction, 'task', series.id).filter(
    ({ occurrence }) =>
      occurrence?.segmentId === id && occurrence.templateId === mainNodeOf(series),
  )
  return saved.length + removed.length
}

/** The live task that followed this one. */
export function successorOf(
  transaction: Transaction,
  task: TaskResource,
): TaskResource | undefined {
  const next = task.successorId === undefined ? undefined : transaction.find(task.successorId)
  return next?.kind === 'task' && next.deletedAt === undefined ? next : undefined
}

/** Takes back the next occurrence, unless somebody has already worked on it. */
export function removeSuccessor(transaction: Transaction, task: TaskResource): void {
  const successor = successorOf(transaction, task)
  delete task.successorId
  if (!successor) return
  const { createdAt } = successor
  const whole = [successor, ...transaction.below(successor.id, (node) => !node.deletedAt)]
  if (whole.some((node) => node.createdAt !== createdAt || node.updatedAt !== createdAt)) {
    throw invalid('The next one was already changed. Delete it first to undo this.')
  }
  removeWhole(transaction, successor)
}
