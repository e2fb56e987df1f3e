/** Repeating tasks: when they come back, and for how long. */

import { DAY } from '@zarvo/basics/time'
import { derivedId } from '@zarvo/content-domain/derived-id'
import type { TaskResource, TaskSeriesResource } from '@zarvo/content-domain/resources'
import { TASK_LIMITS } from '@zarvo/contracts/daemon/content/task-checks'
import {
  type TaskDate,
  type TaskSchedule,
  validateTaskSchedule,
} from '@zarvo/contracts/daemon/content/task-dates'
import { retitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { dateAt } from '../recurrence/offsets.ts'
import { checkSchedule } from '../recurrence/schedule.ts'
import { plannedSlots, segmentAt } from '../recurrence/series.ts'
import {
  isSameDate,
  isSlot,
  localSlot,
  momentOf,
  type SeriesClock,
  slotAt,
  timeOf,
} from '../recurrence/slots.ts'
import { mainNodeOf, templateOf } from '../recurrence/task-template.ts'
import { checked, invalid } from '../refusal.ts'
import { isClosed, startingState } from '../tasks/settings.ts'
import { settingsOf } from './desk-tasks.ts'
import { type Occurrence, savedOccurrences } from './occurrences.ts'
import { addSegment, besides, firstSlot, type Occurrences, reach, stopAt } from './series.ts'
import { savePlanned } from './task-occurrences.ts'
import { subtasksOf } from './task-states.ts'
import { continueSeries, createOccurrence } from './task-successors.ts'
import { editTemplates } from './task-templates.ts'

/**
 * Takes a task series from its first repetition to its removal. A series holds segments, each with
 * a schedule and template nodes, and a saved task points back through `occurrence`, which names
 * the series, the segment, the slot and the template node. The commands change the series and
 * bring its saved tasks into line; `reach` and `stopAt` get the callbacks of `tasksOf` for that,
 * to release a task or move its dates. Slots are local to the series' recurrence, so code here
 * orders them by `timeOf`.
 */
export const taskSeriesCommands: CommandHandlers<
  | 'create-task-series'
  | 'edit-task-series'
  | 'stop-task-series'
  | 'resume-task-series'
  | 'delete-task-series'
> = {
  'create-task-series'(transaction, { id, sourceId, recurrence, schedule }) {
    const source = transaction.edit(sourceId, 'task')
    // The recurrence names the date field to count from. Without a value there, the template would
    // have no origin to measure its offsets from.
    const anchor = source[recurrence.anchor]
    if (!anchor) throw invalid('Give the task the date that it repeats from first.')
    const tasks = [source, ...subtasksOf(transaction, source)]
    // Subtasks count too, since a task has room for one `occurrence` and the loop below would
    // overwrite it.
    if (tasks.some(({ occurrence }) => occurrence)) throw invalid('This task repeats already.')
    checkRepetition(schedule, recurrence)

    const anchored = slotOfDate(anchor, recurrence)
    // Slot and origin can differ. With an anchor on the day 2025-03-10 and a fixed start on
    // 2025-03-12 at 09:00, the slot lies on the 12th, while the template is measured from the 10th
    // at 09:00, because `slice(10)` drops the day and keeps the time.
    const slot = schedule.kind === 'fixed' ? localSlot(schedule.dtstart, recurrence) : anchored
    // A task that is due on a day repeats at the times of its schedule all the same.
    const origin = 'date' in anchor ? anchor.date + slot.slice(10) : anchored
    const { settings } = settingsOf(transaction, source.workId)
    const segmentId = derivedId(id)
    transaction.create<'task-series'>({
      id,
      kind: 'task-series',
      ...besides(source),
      recurrence,
      segments: [
        {
          id: segmentId,
          from: null,
          removed: [],
          schedule,
          nodes: templateOf(tasks, origin, recurrence, (state) => startingState(settings, state)),
        },
      ],
    })
    // The tasks that served as the pattern become the first occurrence themselves. Their own ids
    // double as template ids, by which `moveDates` and `openOccurrences` find the matching node.
    for (const task of tasks) {
      transaction.follow(task)
      task.occurrence = { seriesId: id, segmentId, slot, templateId: task.id }
    }
    // A source completed beforehand has already been through `set-task-state`, so its next
    // occurrence has to be started here.
    if (source.completedAt !== undefined) continueSeries(transaction, source)
  },

  'edit-task-series'(transaction, { id, from, schedule, ...edit }) {
    const series = transaction.edit(id, 'task-series')
    if (schedule) {
      checked(() => validateTaskSchedule(schedule, series.recurrence.timing))
      checkRepetition(schedule, series.recurrence)
      // Comes before `reach` gets the new schedule, because `keepOneOpen` acts only while a fixed
      // schedule is still in force where the change begins.
      if (schedule.kind === 'completion') keepOneOpen(transaction, series, from)
    }
    const segments = reach(transaction, series, { from, schedule }, tasksOf(transaction, series))
    editTemplates(transaction, series, segments, edit)
    // The series goes by the title of the main node in its last segment, so the title is taken
    // only after the templates are edited.
    const main = series.segments.at(-1)?.nodes[0]
    if (main) retitle(series, main.title, main.titleMentions ?? [])
  },

  'stop-task-series'(transaction, { id }) {
    const series = transaction.edit(id, 'task-series')
    // Stopping a second time leaves the first stop as it was.
    if (series.stopped !== undefined) return
    stopAt(transaction, series, undefined, tasksOf(transaction, series))
  },

  'resume-task-series'(transaction, { id, next }) {
    const series = transaction.edit(id, 'task-series')
    const { stopped, segments, recurrence } = series
    const last = segments.at(-1)
    if (stopped === undefined || !last) throw invalid('This series goes on already.')
    if (!isSlot(next, recurrence)) throw invalid('Choose a date to go on from.')
    delete series.stopped
    // A series that counts from completion needs no new segment, just one open occurrence to be
    // completed. If one is still open, `next` goes unused.
    if (last.schedule.kind === 'completion') {
      const isOpen = openOccurrences(transaction, series).length > 0
      if (!isOpen) createOccurrence(transaction, series, next)
      return
    }
    // When `next` is no later than the stop there is no pause to keep, and clearing `stopped` is
    // enough to let the last segment run on.
    if (timeOf(next) <= timeOf(stopped)) return
    // A real pause has to stay empty. Stopped on 10 March and resumed on 1 April, the old segment
    // keeps its end on the 10th and a new one begins on the 1st, so the days between them don't
    // fill up afterwards.
    addSegment(series, last, derivedId(id, next), next)
    last.stopped = stopped
  },

  'delete-task-series'(transaction, { id }) {
    const series = transaction.edit(id, 'task-series')
    // Released first, or the tasks would go on pointing to a series that is gone.
    for (const task of savedOccurrences(transaction, 'task', id)) {
      transaction.follow(task)
      release(task)
    }
    transaction.remove(series)
  },
}

function checkRepetition(schedule: TaskSchedule, clock: SeriesClock): void {
  if (schedule.kind === 'fixed') checkSchedule(schedule, clock)
}

function slotOfDate(date: TaskDate, clock: SeriesClock): string {
  // A day without a time is read directly in the series' clock, while a date with a time becomes a
  // moment first and then the slot of that moment in the same clock.
  return 'date' in date ? localSlot(date.date, clock) : slotAt(momentOf(date), clock)
}

/** The saved main tasks of a series that are still open, in order. */
function openOccurrences(transaction: Transaction, series: TaskSeriesResource): TaskResource[] {
  const { settings } = settingsOf(transaction, series.workId)
  // Subtasks of an occurrence carry its slot as well, so only tasks made from the main node count.
  // `keepOneOpen` relies on the order to get the earliest one first.
  return savedOccurrences(transaction, 'task', series.id)
    .filter(({ occurrence }) => occurrence?.templateId === mainNodeOf(series))
    .filter(({ stateId }) => !isClosed(settings, stateId))
    .toSorted((a, b) => timeOf(a.occurrence?.slot ?? '') - timeOf(b.occurrence?.slot ?? ''))
}

/**
 * Before a series begins to count from completion: one open occurrence stays in it, the first from
 * where the change begins, and is saved if need be. Other open ones stand alone.
 */
function keepOneOpen(transaction: Transaction, series: TaskSeriesResource, from?: string): void {
  const start = from ?? firstSlot(series)
  // Where no fixed schedule holds at the start, for instance because the series counts from
  // completion already, nothing is saved or released.
  if (start === undefined || segmentAt(series, start)?.schedule.kind !== 'fixed') return
  // Open occurrences before the start lie outside the change: they are neither the one to keep nor
  // among those released.
  const [first, ...others] = openOccurrences(transaction, series).filter(
    ({ occurrence }) => timeOf(occurrence?.slot ?? '') >= timeOf(start),
  )
  if (!first) {
    // With nothing open, no completion could carry the series on, so a planned slot is saved. The
    // search begins at the later of the start and now: for a start on 1 March and a now of 10
    // March, on the 10th. If the window holds no slot, nothing is saved.
    const now = timeOf(slotAt(transaction.context.at.getTime(), series.recurrence))
    const soon = Math.max(timeOf(start), now)
    const [next] = plannedSlots(series, { from: soon, to: soon + TASK_LIMITS.windowDays * DAY })
    if (next) savePlanned(transaction, series, next.segment, next.slot)
    return
  }
  // Goes by slot and not by task id, so that the subtasks of an occurrence leave the series
  // together with it.
  const alone = new Set(others.map(({ occurrence }) => occurrence?.slot))
  for (const task of savedOccurrences(transaction, 'task', series.id)) {
    if (!alone.has(task.occurrence?.slot)) continue
    transaction.follow(task)
    release(task)
  }
}

function tasksOf(transaction: Transaction, series: TaskSeriesResource): Occurrences {
  return {
    kind: 'task',
    release,
    move(item, former, slot) {
      if (item.kind === 'task') moveDates(transaction, series, item, former, slot)
    },
  }
}

/** A task that its series no longer has stays, and stands alone. */
function release(item: Occurrence): void {
  delete item.occurrence
  if (item.kind === 'task') delete item.successorId
}

/** Moves the dates of an open task along with its occurrence, as far as nobody set others. */
function moveDates(
  transaction: Transaction,
  series: TaskSeriesResource,
  task: TaskResource,
  former: string,
  slot: string,
): void {
  const { settings } = settingsOf(transaction, task.workId)
  const { templateId } = task.occurrence ?? {}
  // Looked up in the segment that covers the new slot, so the offsets are the ones in force there.
  const node = segmentAt(series, slot)?.nodes.find(({ id }) => id === templateId)
  // A closed task keeps the dates it was closed with, and one whose node isn't in the template has
  // no offsets to go by.
  if (!node || isClosed(settings, task.stateId)) return
  for (const field of ['start', 'deadline'] as const) {
    const offset = node[field]
    // A date that still equals what the template gives for the former slot counts as untouched,
    // separately for each field. With a deadline two days after the slot, a move from 10 to 11
    // March turns 12 March into 13 March, but a deadline set to 14 March stays.
    if (offset && isSameDate(task[field], dateAt(former, offset, series.recurrence))) {
      task[field] = dateAt(slot, offset, series.recurrence)
    }
  }
}
