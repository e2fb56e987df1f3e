/**
 * How far dates lie from the occurrence that they belong to, counted on the series' own clock: what
 * is due at nine, or lasts until six, stays so when the clocks change. In a task's template calendar
 * units lead to a day and elapsed ones to a time of day.
 */

import { DAY, MINUTE } from '@zarvo/basics/time'
import { isOneOf } from '@zarvo/basics/values'
import type { CalendarDuration, CalendarSpan } from '@zarvo/contracts/daemon/content/calendar'
import {
  TASK_CALENDAR_UNITS,
  type TaskDate,
  type TaskOffset,
  type TaskOffsetUnit,
  type TimedDate,
} from '@zarvo/contracts/daemon/content/task-dates'
import { temporal } from './libraries.ts'
import { dayOf, momentOf, type SeriesClock, slotAt, timeOf, timeOfDate } from './slots.ts'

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
export function offsetTo(date: TaskDate, origin: string, clock: SeriesClock): TaskOffset {
  if ('date' in date) {
    return { amount: (timeOf(date.date) - timeOf(dayOf(origin))) / DAY, unit: 'days' }
  }
  const minutes = minutesBetween(origin, localTime(date, clock))
  return Number.isInteger(minutes)
    ? { amount: minutes, unit: 'minutes' }
    : { amount: Math.round(minutes * 60), unit: 'seconds' }
}

/** When the event at a slot begins and ends. */
export function spanAt(
  slot: string,
  duration: CalendarDuration,
  { timing, timeZone }: SeriesClock,
): CalendarSpan {
  const end = shifted(slot, duration)
  return timing === 'all-day'
    ? { start: { date: slot }, end: { date: dayOf(end) } }
    : { start: timedDate(slot, timeZone), end: timedDate(end, timeZone) }
}

export function durationOf({ start, end }: CalendarSpan, clock: SeriesClock): CalendarDuration {
  if ('date' in start || 'date' in end) {
    return { amount: (timeOfDate(end) - timeOfDate(start)) / DAY, unit: 'days' }
  }
  const minutes = minutesBetween(localTime(start, clock), localTime(end, clock))
  return { amount: Math.max(0, Math.round(minutes)), unit: 'minutes' }
}

/** What the clock of a series shows at a time, wherever that was written. */
function localTime(date: TimedDate, { timeZone }: SeriesClock): string {
  return slotAt(momentOf(date), { timing: 'timed', timeZone })
}

function minutesBetween(one: string, other: string): number {
  return (Date.parse(`${shown(other)}Z`) - Date.parse(`${shown(one)}Z`)) / MINUTE
}
