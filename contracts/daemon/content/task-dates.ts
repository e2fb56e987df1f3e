/**
 * How tasks and calendar events write time: dates and wall-clock times with the zone that reads
 * them, offsets, and what makes a series repeat. Recurrence rules are checked by their syntax; the
 * local service's recurrence engine interprets them.
 */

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

/** Whether the values of a series are dates, or local dates with a time. */
export type SeriesTiming = 'all-day' | 'timed'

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
