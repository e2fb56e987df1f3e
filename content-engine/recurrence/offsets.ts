/**
 * How far dates lie from the occurrence that they belong to. Everything but the length of an event
 * is counted on the series' own clock: what is due at nine stays due at nine when the clocks change.
 * Calendar units lead to a day, elapsed ones to a time of day.
 */

import type { CalendarDuration, CalendarSpan } from '@zarvo/contracts/daemon/content/calendar'
import { DAY, isOneOf } from '@zarvo/contracts/daemon/content/identity'
import {
  TASK_CALENDAR_UNITS,
  type TaskDate,
  type TaskOffset,
  type TaskOffsetUnit,
} from '@zarvo/contracts/daemon/content/task-dates'
import { temporal } from './libraries.ts'
import { dayOf, momentOf, type SeriesClock, slotAt, timeOf } from './slots.ts'

const MINUTE = 60_000
const LENGTHS = new Map<TaskOffsetUnit, number>([
  ['weeks', 7 * DAY],
  ['days', DAY],
  ['hours', 60 * MINUTE],
  ['minutes', MINUTE],
  ['seconds', 1000],
])

/** How long an offset is while no clock changes; nothing for months and years, which differ. */
export function lengthOf({ amount, unit }: TaskOffset): number | undefined {
  const length = LENGTHS.get(unit)
  return length === undefined ? undefined : amount * length
}

/** How long it is whatever the clocks do; nothing for calendar units. */
export function elapsed(offset: TaskOffset): number | undefined {
  return isOneOf(TASK_CALENDAR_UNITS, offset.unit) ? undefined : lengthOf(offset)
}

/** A local time as the clock shows it, up to the second; midnight for a date. */
function shown(local: string): string {
  return local.length === 10 ? `${local}T00:00:00` : local.slice(0, 19)
}

/** The same after an offset. Of a day that its month lacks, the month's last day is left. */
export function shifted(local: string, offset: TaskOffset): string {
  const length = lengthOf(offset)
  if (length !== undefined) {
    return new Date(Date.parse(`${shown(local)}Z`) + length).toISOString().slice(0, 19)
  }
  const time = temporal().PlainDateTime.from(shown(local))
  return time.add({ [offset.unit]: offset.amount }).toString({ smallestUnit: 'second' })
}

function timedDate(local: string, timeZone: string): TaskDate {
  const time = shown(local)
  return { dateTime: time.endsWith(':00') ? time.slice(0, 16) : time, timeZone }
}

/** The date of a template in the occurrence at a slot. */
export function dateAt(slot: string, offset: TaskOffset, { timeZone }: SeriesClock): TaskDate {
  const local = offset.amount === 0 ? slot : shifted(slot, offset)
  return isOneOf(TASK_CALENDAR_UNITS, offset.unit)
    ? { date: dayOf(local) }
    : timedDate(local, timeZone)
}

/** The offset that leads from a local time of the series to a date. */
export function offsetTo(date: TaskDate, origin: string, { timeZone }: SeriesClock): TaskOffset {
  if ('date' in date) {
    return { amount: (timeOf(date.date) - timeOf(dayOf(origin))) / DAY, unit: 'days' }
  }
  const local = slotAt(momentOf(date), { timing: 'timed', timeZone })
  const minutes = (Date.parse(`${shown(local)}Z`) - Date.parse(`${shown(origin)}Z`)) / MINUTE
  return Number.isInteger(minutes)
    ? { amount: minutes, unit: 'minutes' }
    : { amount: Math.round(minutes * 60), unit: 'seconds' }
}

/** When the event at a slot begins and ends. */
export function spanAt(slot: string, duration: CalendarDuration, clock: SeriesClock): CalendarSpan {
  if (clock.timing === 'all-day') {
    return { start: { date: slot }, end: { date: dayOf(shifted(slot, duration)) } }
  }
  const length = elapsed(duration)
  const end = length === undefined ? shifted(slot, duration) : slotAt(timeOf(slot) + length, clock)
  return { start: timedDate(slot, clock.timeZone), end: timedDate(end, clock.timeZone) }
}

export function durationOf({ start, end }: CalendarSpan): CalendarDuration {
  if ('date' in start && 'date' in end) {
    return { amount: (timeOf(end.date) - timeOf(start.date)) / DAY, unit: 'days' }
  }
  const length = 'date' in start || 'date' in end ? 0 : momentOf(end) - momentOf(start)
  return { amount: Math.round(length / MINUTE), unit: 'minutes' }
}
