/**
 * The text that repeats a series: the value of an iCalendar recurrence rule, with the calendars and
 * the treatment of missing days that RFC 7529 adds. Only its syntax is checked; what the BY parts
 * select is the recurrence engine's business.
 */

import { isOneOf } from '@zarvo/basics/values'
import { TASK_LIMITS, taskText } from './task-checks.ts'

/** Whether the values of a series are dates, or local dates with a time. */
export type SeriesTiming = 'all-day' | 'timed'

export const RRULE_PARTS = [
  'FREQ',
  'INTERVAL',
  'COUNT',
  'UNTIL',
  'BYSECOND',
  'BYMINUTE',
  'BYHOUR',
  'BYDAY',
  'BYMONTHDAY',
  'BYYEARDAY',
  'BYWEEKNO',
  'BYMONTH',
  'BYSETPOS',
  'WKST',
  'RSCALE',
  'SKIP',
] as const
export type RrulePart = (typeof RRULE_PARTS)[number]

export const TASK_CALENDARS = ['GREGORIAN', 'CHINESE', 'HEBREW', 'INDIAN'] as const

const DAY_FREQUENCIES = ['YEARLY', 'MONTHLY', 'WEEKLY', 'DAILY'] as const
const TIME_FREQUENCIES = ['HOURLY', 'MINUTELY', 'SECONDLY'] as const
const TIME_PARTS = ['BYHOUR', 'BYMINUTE', 'BYSECOND'] as const

/** The parts of a rule by name, each at most once. */
export function rruleParts(rule: string): Map<RrulePart, string> {
  const parts = new Map<RrulePart, string>()
  for (const part of rule.split(';')) {
    const [name, value = '', ...rest] = part.split('=')
    if (
      !isOneOf(RRULE_PARTS, name) ||
      parts.has(name) ||
      rest.length > 0 ||
      !/^[A-Z0-9,+-]+$/.test(value)
    ) {
      throw new Error(`Unsupported recurrence rule part: ${part || '(empty)'}.`)
    }
    parts.set(name, value)
  }
  return parts
}

export function validateTaskRrule(rule: unknown, timing: SeriesTiming): asserts rule is string {
  taskText(rule, TASK_LIMITS.rrule, true)
  const parts = rruleParts(rule)
  const frequency = parts.get('FREQ')
  if (!isOneOf([...DAY_FREQUENCIES, ...TIME_FREQUENCIES], frequency)) {
    throw new Error('A recurrence rule needs a supported FREQ.')
  }
  const until = parts.get('UNTIL')
  if (parts.has('COUNT') && until !== undefined) throw new Error('Use COUNT or UNTIL, not both.')
  const calendar = parts.get('RSCALE')
  const skip = parts.get('SKIP')
  if (skip !== undefined && calendar === undefined) throw new Error('SKIP requires RSCALE.')
  if (calendar !== undefined && !isOneOf(TASK_CALENDARS, calendar)) {
    throw new Error('Choose a supported calendar: Gregorian, Chinese, Hebrew or Indian.')
  }
  if (skip !== undefined && !isOneOf(['OMIT', 'BACKWARD', 'FORWARD'], skip)) {
    throw new Error('SKIP must be OMIT, BACKWARD or FORWARD.')
  }
  for (const name of ['INTERVAL', 'COUNT'] as const) {
    if (!/^[1-9]\d{0,5}$/.test(parts.get(name) ?? '1')) {
      throw new Error(`${name} must be a positive integer.`)
    }
  }
  if (timing === 'timed') {
    if (until !== undefined && !/^\d{8}T\d{6}Z$/.test(until)) {
      throw new Error('A timed UNTIL is a UTC date-time (YYYYMMDDTHHMMSSZ).')
    }
    return
  }
  if (until !== undefined && !/^\d{8}$/.test(until)) {
    throw new Error('An all-day UNTIL is a date (YYYYMMDD).')
  }
  if (isOneOf(TIME_FREQUENCIES, frequency) || TIME_PARTS.some((part) => parts.has(part))) {
    throw new Error('All-day series repeat by day or longer, without times.')
  }
}
