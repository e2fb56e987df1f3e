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

/** What reads the local values of a series: whether they are dates or times, and in which zone. */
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

/** The moment of a time; a day has none by itself and counts from its midnight in UTC. */
export function timeOfDate(date: TaskDate): number {
  return 'date' in date ? timeOf(date.date) : momentOf(date)
}

/** The slot of a local value of the series: a date, or a time on its clock. */
export function localSlot(local: string, { timing, timeZone }: SeriesClock): string {
  return timing === 'all-day' ? dayOf(local) : slotOf(readClock(local, timeZone))
}

/** Where a moment falls in the series. */
export function slotAt(moment: number, { timing, timeZone }: SeriesClock): string {
  const time = temporal().Instant.fromEpochMilliseconds(moment)
  const slot = slotOf(time.toZonedDateTimeISO(knownZone(timeZone)))
  return timing === 'all-day' ? dayOf(slot) : slot
}

function slotOf(time: Temporal.ZonedDateTime): string {
  return time.toString({ smallestUnit: 'second', timeZoneName: 'never' })
}

/** Whether a text that a client sent can name a place in the series. */
export function isSlot(text: string, { timing }: SeriesClock): boolean {
  const form =
    timing === 'all-day' ? /^\d{4}-\d\d-\d\d$/ : /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d[+-]\d\d:\d\d$/
  return form.test(text) && !Number.isNaN(timeOf(text))
}

export function isSameDate(one: TaskDate | null, other: TaskDate | null): boolean {
  if (one === null || other === null) return one === other
  if ('date' in one) return 'date' in other && one.date === other.date
  return 'dateTime' in other && momentOf(one) === momentOf(other)
}
