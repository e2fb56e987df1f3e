/** Days as this computer has them: a date without a time is its whole day here, wherever that is. */

import { DAY } from '@zarvo/basics/time'
import type { TaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import type { QueryWindow } from '@zarvo/contracts/daemon/content/task-query'
import { momentOf, type SeriesClock, type Stretch, timeOf } from '../recurrence/slots.ts'

/** The moment of a date: of a day, when it begins here. Of a time it may be known already. */
export function momentHere(date: TaskDate, moment?: number): number {
  // Without an offset, a time is read on this computer's clock.
  if ('date' in date) return Date.parse(`${date.date}T00:00`)
  return moment ?? momentOf(date)
}

/** Whether a deadline is over: its day here, or its moment. */
export function hasPassed(date: TaskDate, moment: number | undefined, now: number): boolean {
  return 'date' in date ? timeOf(date.date) < dateAt(now) : (moment ?? momentOf(date)) < now
}

/** The midnight in UTC of the date that a moment falls on here. */
function dateAt(moment: number): number {
  const local = new Date(moment)
  return Date.UTC(local.getFullYear(), local.getMonth(), local.getDate())
}

export function windowOf({ from, to }: QueryWindow): Stretch {
  return { from: Date.parse(from), to: Date.parse(to) }
}

/** A stretch of moments as slots of a series are put in order: whole days for a series of dates. */
export function slotStretch(
  { from, to }: Stretch,
  { timing }: Pick<SeriesClock, 'timing'>,
): Stretch {
  return timing === 'timed' ? { from, to } : { from: dateAt(from), to: dateAt(to - 1) + DAY }
}

/** Whether an occurrence falls into a window: its moment, or some of its day here. */
export function isSlotIn(slot: string, window: Stretch): boolean {
  const { from, to } = slotStretch(window, { timing: slot.length === 10 ? 'all-day' : 'timed' })
  return timeOf(slot) >= from && timeOf(slot) < to
}
