/**
 * Slots name the occurrences of a series: a date, or a wall-clock time with its offset, so that the
 * hour that a clock shows twice has two. They are put in order by their times: the moment, or for a
 * date its midnight in UTC.
 */

import type { CalendarRecurrence } from '@zarvo/contracts/daemon/content/calendar'
import {
  type TaskDate,
  type TimedDate,
  validTimeZone,
} from '@zarvo/contracts/daemon/content/task-dates'
import type { Temporal } from 'temporal-polyfill'
import { temporal } from './libraries.ts'

/** What reads the local values of a series: dates or times, and in which zone. */
export type SeriesClock = CalendarRecurrence

/** From a time on, up to another one and without it. */
export interface Stretch {
  from: number
  to: number
}

export function timeOf(slot: string): number {
  return Date.parse(slot)
}

/** The day of a slot, as a date. */
export function dayOf(slot: string): string {
  return slot.slice(0, 10)
}

/** Another device may know zones that this one doesn't; they are read as UTC. */
export function knownZone(timeZone: string): string {
  return validTimeZone(timeZone) ? timeZone : 'UTC'
}

/**
 * Reads a wall clock. Of a time that it shows twice, the first is meant; one that it skips counts on
 * from the hour before.
 */
function readClock(dateTime: string, timeZone: string): Temporal.ZonedDateTime {
  return temporal().PlainDateTime.from(dateTime).toZonedDateTime(knownZone(timeZone))
}

export function momentOf({ dateTime, timeZone }: TimedDate): number {
  return readClock(dateTime, timeZone).epochMilliseconds
}

/** The slot of a local value of the series: a date, or a time on its clock. */
export function localSlot(local: string, { timing, timeZone }: SeriesClock): string {
  return timing === 'all-day' ? dayOf(local) : timedSlot(readClock(local, timeZone))
}

/** Where a moment falls in the series. */
export function slotAt(moment: number, { timing, timeZone }: SeriesClock): string {
  const slot = timedSlot(
    temporal().Instant.fromEpochMilliseconds(moment).toZonedDateTimeISO(knownZone(timeZone)),
  )
  return timing === 'all-day' ? dayOf(slot) : slot
}

function timedSlot(time: Temporal.ZonedDateTime): string {
  return time.toString({ smallestUnit: 'second', timeZoneName: 'never' })
}

/** What the clock of a series shows at a slot; a day's beginning for a date. */
export function wallClock(slot: string): Temporal.PlainDateTime {
  return temporal().PlainDateTime.from(slot)
}

/** A wall-clock time as tasks and events write it. */
export function timedDate(time: Temporal.PlainDateTime, timeZone: string): TimedDate {
  const smallestUnit = time.second === 0 ? 'minute' : 'second'
  return { dateTime: time.toString({ smallestUnit }), timeZone }
}

export function isSameDate(one: TaskDate | null, other: TaskDate | null): boolean {
  if (one === null || other === null) return one === other
  if ('date' in one) return 'date' in other && one.date === other.date
  return 'dateTime' in other && momentOf(one) === momentOf(other)
}
