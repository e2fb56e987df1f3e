/**
 * Calendar events, the series that repeat them, and the commands that change both. One occurrence of
 * a series exists only as a projection until a command changes it.
 */

import { jsonObject } from '@zarvo/basics/json'
import { DAY } from '@zarvo/basics/time'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import {
  CALENDAR_LIMITS,
  calendarList,
  calendarRecord,
  calendarText,
  segmentId,
} from './calendar-checks.ts'
import { commandTest, distinct } from './family-checks.ts'
import {
  absentOr,
  checkFields,
  type CommandChecks,
  type FieldChecks,
  optional,
  partial,
} from './field-checks.ts'
import { contentId } from './identity.ts'
import { type RichDocument, validateContentDocument } from './rich-document.ts'
import {
  type FixedSchedule,
  parseTaskDate,
  type SeriesTiming,
  seriesTimeZone,
  seriesTiming,
  type TaskDate,
  validateTaskSchedule,
} from './task-dates.ts'
import { CALENDAR_COLORS, type CalendarColor } from '../looks.ts'
import { type TitleMention, titleMentionsField } from './title-mentions.ts'

export const CALENDAR_KINDS = ['calendar-event', 'calendar-series'] as const

export const CALENDAR_COMMAND_TYPES = [
  'create-calendar-event',
  'update-calendar-event',
  'delete-calendar-event',
  'create-calendar-series',
  'edit-calendar-series',
  'stop-calendar-series',
  'delete-calendar-series',
] as const

export interface CalendarContent {
  title: string
  titleMentions?: TitleMention[]
  description: RichDocument
  location: string
  /** Null takes the owner's default colour. */
  color: CalendarColor | null
  /** Desks that the event is linked to. */
  desks?: string[]
}

/** When an event is; an all-day end is the day after the last one. */
export interface CalendarSpan {
  start: TaskDate
  end: TaskDate
}

/** A task planned inside an event; `storeId` only when it lives in another store. */
export interface PlannedTask {
  taskId: string
  workId: string
  storeId?: string
}

export interface CalendarEvent extends CalendarContent, CalendarSpan {
  tasks: PlannedTask[]
}

export type CalendarEventChanges = Partial<CalendarContent> & { tasks?: PlannedTask[] } & (
    | CalendarSpan
    | { start?: undefined; end?: undefined }
  )

/** Names one projected occurrence of a series; clients copy it exactly as a query gave it. */
export interface CalendarOccurrenceKey {
  seriesId: string
  segmentId: string
  slot: string
}

export interface CalendarRecurrence {
  timing: SeriesTiming
  timeZone: string
}

export interface CalendarDuration {
  amount: number
  unit: 'minutes' | 'hours' | 'days' | 'weeks'
}

export type CalendarSeriesChanges = Partial<CalendarContent> & { duration?: CalendarDuration }

interface SeriesEdit {
  changes?: CalendarSeriesChanges
  schedule?: FixedSchedule
}

/** The id names the event or series that the command acts on. */
export type CalendarCommand =
  | { type: 'create-calendar-event'; id: string; parentId: string; event: CalendarEvent }
  | {
      type: 'update-calendar-event'
      id: string
      changes: CalendarEventChanges
      occurrence?: CalendarOccurrenceKey
    }
  | { type: 'delete-calendar-event'; id: string; occurrence?: CalendarOccurrenceKey }
  | {
      type: 'create-calendar-series'
      id: string
      sourceId: string
      recurrence: CalendarRecurrence
      schedule: FixedSchedule
    }
  | ({ type: 'edit-calendar-series'; id: string; scope: 'all'; from?: undefined } & SeriesEdit)
  | ({ type: 'edit-calendar-series'; id: string; scope: 'future'; from: string } & SeriesEdit)
  | { type: 'stop-calendar-series'; id: string; from?: string }
  | { type: 'delete-calendar-series'; id: string }

/** The place of an occurrence in its series. */
function slot(value: unknown): void {
  calendarText(value, 40, true)
}

const CALENDAR_CONTENT: FieldChecks<CalendarContent> = {
  title: (title) => calendarText(title, CALENDAR_LIMITS.title, true),
  titleMentions: titleMentionsField,
  description: validateContentDocument,
  location: (location) => calendarText(location, CALENDAR_LIMITS.location),
  color: (color) => {
    if (color !== null && !isOneOf(CALENDAR_COLORS, color)) {
      throw new Error('Choose a calendar color.')
    }
  },
  desks: optional((desks) => {
    calendarList(desks, CALENDAR_LIMITS.desks)
    for (const desk of desks) contentId(desk)
    if (!distinct(desks)) throw new Error('Link each Desk once.')
  }),
}

/** The fields that events and series share. */
export const CALENDAR_COMMON_FIELDS = Object.keys(CALENDAR_CONTENT)

function plannedTasks(value: unknown): void {
  calendarList(value, CALENDAR_LIMITS.tasks)
  const planned = new Set<string>()
  for (const entry of value) {
    const { taskId, workId, storeId } = calendarRecord(
      entry,
      ['taskId', 'workId', 'storeId'],
      ['taskId', 'workId'],
    )
    const task = contentId(taskId)
    contentId(workId)
    if (storeId !== undefined) contentId(storeId)
    if (planned.has(task)) throw new Error('Plan each task once in a block.')
    planned.add(task)
  }
}

/** A date's midnight, or the wall-clock time as if it were UTC. */
function wallClock(date: TaskDate): number {
  return Date.parse('date' in date ? date.date : `${date.dateTime}Z`)
}

/**
 * Bounds an event by its wall-clock times alone. Each end of a timed event may have a zone of its
 * own, so its end may read up to a day before its start; the store compares the real moments.
 */
export function validateCalendarSpan(start: unknown, end: unknown): void {
  const from = parseTaskDate(start)
  const to = parseTaskDate(end)
  const isAllDay = 'date' in from
  if (isAllDay !== 'date' in to) {
    throw new Error('An event is all-day or timed at both ends.')
  }
  const length = wallClock(to) - wallClock(from)
  if (isAllDay ? length < DAY : length <= -DAY) {
    throw new Error('An event must end after it starts.')
  }
  if (length > CALENDAR_LIMITS.durationDays * DAY) {
    throw new Error('An event lasts at most 366 days.')
  }
}

const DURATION_UNITS = {
  'all-day': ['days', 'weeks'],
  timed: ['minutes', 'hours', 'days', 'weeks'],
} as const

export function validateCalendarDuration(value: unknown, timing: SeriesTiming): void {
  const { amount, unit } = calendarRecord(value, ['amount', 'unit'])
  const mostMinutes = CALENDAR_LIMITS.durationDays * 24 * 60
  if (!isOneOf<string>(DURATION_UNITS[timing], unit) || !isWhole(amount, 1, mostMinutes)) {
    throw new Error('Choose a positive event duration.')
  }
}

export function validateCalendarRecurrence(value: unknown): CalendarRecurrence {
  const { timing, timeZone } = calendarRecord(value, ['timing', 'timeZone'])
  seriesTiming(timing)
  seriesTimeZone(timeZone)
  return value as CalendarRecurrence
}

function onSchedule(value: unknown): void {
  if (!jsonObject(value) || value.kind !== 'fixed') {
    throw new Error('Events repeat on a schedule.')
  }
}

/** Events repeat on fixed dates only, never by when the last one was over. */
export function validateCalendarSchedule(value: unknown, timing: SeriesTiming): FixedSchedule {
  onSchedule(value)
  validateTaskSchedule(value, timing)
  return value as FixedSchedule
}

export function parseCalendarOccurrenceKey(value: unknown): CalendarOccurrenceKey {
  const key = calendarRecord(value, ['seriesId', 'segmentId', 'slot'])
  contentId(key.seriesId)
  segmentId(key.segmentId)
  slot(key.slot)
  return value as CalendarOccurrenceKey
}

const NEW_EVENT: FieldChecks<CalendarEvent> = {
  ...CALENDAR_CONTENT,
  start: parseTaskDate,
  end: (end, { start }) => validateCalendarSpan(start, end),
  tasks: plannedTasks,
}

const CONTENT_CHANGES = partial(CALENDAR_CONTENT)

const EVENT_CHANGES: FieldChecks<CalendarEventChanges> = {
  ...CONTENT_CHANGES,
  start: absentOr((start, { end }) => {
    if ((start === undefined) !== (end === undefined)) {
      throw new Error("Change an event's start and end together.")
    }
  }),
  end: optional((end, { start }) => validateCalendarSpan(start, end)),
  tasks: optional(plannedTasks),
}

function eventChanges(value: unknown): void {
  if (jsonObject(value) && Object.keys(value).length === 0) {
    throw new Error('Choose an event change.')
  }
  checkFields(value, [], EVENT_CHANGES, calendarRecord)
}

const SERIES_CHANGES: FieldChecks<CalendarSeriesChanges> = {
  ...CONTENT_CHANGES,
  duration: optional((duration) => validateCalendarDuration(duration, 'timed')),
}

const occurrence = optional(parseCalendarOccurrenceKey)

const COMMANDS: CommandChecks<CalendarCommand> = {
  'create-calendar-event': {
    parentId: contentId,
    event: (event) => checkFields(event, [], NEW_EVENT, calendarRecord),
  },
  'update-calendar-event': { changes: eventChanges, occurrence },
  'delete-calendar-event': { occurrence },
  'create-calendar-series': {
    sourceId: contentId,
    recurrence: validateCalendarRecurrence,
    schedule: (schedule, { recurrence }) =>
      validateCalendarSchedule(schedule, validateCalendarRecurrence(recurrence).timing),
  },
  'edit-calendar-series': {
    scope: (scope) => {
      if (scope !== 'all' && scope !== 'future') {
        throw new Error('Edit all events or this and following events.')
      }
    },
    from: absentOr((from, { scope, changes, schedule }) => {
      if (scope === 'future') slot(from)
      else if (from !== undefined) {
        throw new Error('Only this-and-following edits start from an occurrence.')
      }
      if (changes === undefined && schedule === undefined) {
        throw new Error('Choose a series change.')
      }
    }),
    changes: optional((changes) => checkFields(changes, [], SERIES_CHANGES, calendarRecord)),
    // The series' own timing decides the rest, and the command does not carry it.
    schedule: optional(onSchedule),
  },
  'stop-calendar-series': { from: optional(slot) },
  'delete-calendar-series': {},
}

export const isCalendarCommand = commandTest(CALENDAR_COMMAND_TYPES)

export function parseCalendarCommand(value: unknown): CalendarCommand {
  if (!jsonObject(value)) throw new Error('Invalid calendar command.')
  contentId(value.id)
  if (!isOneOf(CALENDAR_COMMAND_TYPES, value.type)) throw new Error('Unknown calendar command.')
  checkFields(value, ['type', 'id'], COMMANDS[value.type], calendarRecord)
  return value as unknown as CalendarCommand
}
