/**
 * How tasks and calendar events write time: dates and wall-clock times with the zone that reads
 * them, offsets, and what makes a series repeat. Recurrence rules are checked by their syntax; the
 * local service's recurrence engine interprets them.
 */

import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import { contentId } from './identity.ts'
import { type SeriesTiming, validateTaskRrule } from './recurrence-rule.ts'
import { definitionId, TASK_LIMITS, taskList, taskRecord, taskText } from './task-checks.ts'

export type { SeriesTiming }

export interface AllDayDate {
  date: string
}

/** A wall-clock time and the zone that reads it. */
export interface TimedDate {
  dateTime: string
  timeZone: string
}

export type TaskDate = AllDayDate | TimedDate

export const TASK_CALENDAR_UNITS = ['years', 'months', 'weeks', 'days'] as const
export const TASK_ELAPSED_UNITS = ['hours', 'minutes', 'seconds'] as const
export type TaskOffsetUnit =
  | (typeof TASK_CALENDAR_UNITS)[number]
  | (typeof TASK_ELAPSED_UNITS)[number]

export interface TaskOffset {
  amount: number
  unit: TaskOffsetUnit
}

export interface TaskRecurrence {
  timing: SeriesTiming
  timeZone: string
  /** The date of the task that the series repeats from. */
  anchor: 'start' | 'deadline'
}

/** Repetition by a recurrence rule, whatever becomes of the occurrences. */
export interface FixedSchedule {
  kind: 'fixed'
  dtstart: string
  rrule: string
  /** Occurrences beyond those of the rule, and those left out of it. */
  rdates: string[]
  exdates: string[]
}

/** Repetition that counts from when the last occurrence was done or skipped. */
export interface CompletionSchedule {
  kind: 'completion'
  every: TaskOffset
  until: string | null
  count: number | null
  /** Which valid day to take when the computed one does not exist in its month. */
  invalidDate: 'previous' | 'next'
}

export type TaskSchedule = FixedSchedule | CompletionSchedule

/** Names one projected occurrence of a series; clients copy it exactly as a query gave it. */
export interface TaskOccurrenceKey {
  seriesId: string
  segmentId: string
  slot: string
  templateId: string
}

const DATE = /^(\d{4})-(\d{2})-(\d{2})$/
const LOCAL_DATE_TIME = /^(\d{4}-\d{2}-\d{2})T(\d{2}):(\d{2})(?::(\d{2}))?$/

function isDate(value: unknown): value is string {
  const match = typeof value === 'string' ? DATE.exec(value) : null
  if (!match) return false
  const [year, month, day] = match.slice(1).map(Number) as [number, number, number]
  const isLeap = (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0
  const days = [31, isLeap ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31][month - 1] ?? 0
  return year >= 1 && day >= 1 && day <= days
}

function isLocalDateTime(value: unknown): value is string {
  const match = typeof value === 'string' ? LOCAL_DATE_TIME.exec(value) : null
  if (!match) return false
  const [, date, hour, minute, second = '00'] = match
  return isDate(date) && Number(hour) < 24 && Number(minute) < 60 && Number(second) < 60
}

/** Whether a text is a real date, with or without a wall-clock time. */
export function validTaskDate(text: string): boolean {
  return isDate(text) || isLocalDateTime(text)
}

/** Zones already found in the platform's database, since each look-up costs a formatter. */
const knownZones = new Set<string>()

export function validTimeZone(value: unknown): value is string {
  if (typeof value !== 'string') return false
  if (knownZones.has(value)) return true
  // Some platforms take offsets for zones and others refuse them; none of ours writes them.
  if (value.length < 1 || value.length > 64 || /^[+-]/.test(value)) return false
  try {
    new Intl.DateTimeFormat('en-US', { timeZone: value })
  } catch {
    return false
  }
  if (knownZones.size < 1000) knownZones.add(value)
  return true
}

export function parseTaskDate(value: unknown): TaskDate {
  if (!jsonObject(value)) throw new Error('Choose a valid task date.')
  if (Object.hasOwn(value, 'date')) {
    if (!isDate(taskRecord(value, ['date']).date)) throw new Error('Choose a valid all-day date.')
  } else {
    const { dateTime, timeZone } = taskRecord(value, ['dateTime', 'timeZone'])
    if (!isLocalDateTime(dateTime) || !validTimeZone(timeZone)) {
      throw new Error('Choose a valid date, time and time zone.')
    }
  }
  return value as unknown as TaskDate
}

/** A signed offset may also stay in place or go back. */
export function offset(value: unknown, signed = true): TaskOffset {
  const { amount, unit } = taskRecord(value, ['amount', 'unit'])
  if (
    !(isOneOf(TASK_CALENDAR_UNITS, unit) || isOneOf(TASK_ELAPSED_UNITS, unit)) ||
    !isWhole(amount, signed ? -1_000_000 : 1, 1_000_000)
  ) {
    throw new Error('Choose a valid task offset.')
  }
  return value as TaskOffset
}

export function seriesTiming(value: unknown): SeriesTiming {
  if (value === 'all-day' || value === 'timed') return value
  throw new Error('Choose all-day or timed repetition.')
}

export function seriesTimeZone(value: unknown): string {
  if (validTimeZone(value)) return value
  throw new Error('Choose the time zone that interprets this series.')
}

export function validateTaskRecurrence(value: unknown): TaskRecurrence {
  const { timing, timeZone, anchor } = taskRecord(value, ['timing', 'timeZone', 'anchor'])
  seriesTiming(timing)
  seriesTimeZone(timeZone)
  if (anchor !== 'start' && anchor !== 'deadline') {
    throw new Error('Repeat from the start date or the deadline.')
  }
  return value as TaskRecurrence
}

/** A date, or a wall-clock time in the series' zone. */
function localValue(value: unknown, timing: SeriesTiming): void {
  if (timing === 'all-day' && !isDate(value)) throw new Error('Choose a valid date.')
  if (timing === 'timed' && !isLocalDateTime(value)) {
    throw new Error('Choose a valid local date and time.')
  }
}

function fixedSchedule(value: JsonObject, timing: SeriesTiming): void {
  const { dtstart, rrule, rdates, exdates } = taskRecord(value, [
    'kind',
    'dtstart',
    'rrule',
    'rdates',
    'exdates',
  ])
  localValue(dtstart, timing)
  validateTaskRrule(rrule, timing)
  for (const dates of [rdates, exdates]) {
    taskList(dates, TASK_LIMITS.dates)
    for (const date of dates) localValue(date, timing)
  }
}

function completionSchedule(value: JsonObject, timing: SeriesTiming): void {
  const { every, until, count, invalidDate } = taskRecord(value, [
    'kind',
    'every',
    'until',
    'count',
    'invalidDate',
  ])
  const { unit } = offset(every, false)
  if (timing === 'all-day' && !isOneOf(TASK_CALENDAR_UNITS, unit)) {
    throw new Error('All-day series repeat by days, weeks, months or years.')
  }
  // A series ends on a day, whatever the times of its occurrences.
  if (until !== null) localValue(until, 'all-day')
  if (count !== null && !isWhole(count, 1, 100_000)) {
    throw new Error('Choose a positive occurrence count.')
  }
  if (invalidDate !== 'previous' && invalidDate !== 'next') {
    throw new Error('Choose the previous or next valid date for missing days.')
  }
}

export function validateTaskSchedule(value: unknown, timing: SeriesTiming): TaskSchedule {
  if (!jsonObject(value)) throw new Error('Choose a schedule.')
  if (value.kind === 'fixed') fixedSchedule(value, timing)
  else if (value.kind === 'completion') completionSchedule(value, timing)
  else throw new Error('Choose fixed or completion-relative repetition.')
  return value as unknown as TaskSchedule
}

export function parseTaskOccurrenceKey(value: unknown): TaskOccurrenceKey {
  const { seriesId, segmentId, slot, templateId } = taskRecord(value, [
    'seriesId',
    'segmentId',
    'slot',
    'templateId',
  ])
  contentId(seriesId)
  definitionId(segmentId)
  definitionId(templateId)
  taskText(slot, 40, true)
  return value as TaskOccurrenceKey
}
