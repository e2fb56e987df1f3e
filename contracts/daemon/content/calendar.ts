/**
 * Calendar events, the series that repeat them, and the commands that change both. One occurrence of
 * a series exists only as a projection until a command changes it.
 */

import {
  CALENDAR_LIMITS,
  calendarList,
  calendarRecord,
  calendarText,
  segmentId,
} from './calendar-checks.ts'
import { commandTest, distinct } from './family-checks.ts'
import { contentId, DAY, isOneOf, type JsonObject, jsonObject } from './identity.ts'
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
import { parseTitleMentions, type TitleMention } from './title-mentions.ts'
import { isWhole } from './value-checks.ts'

export const CALENDAR_KINDS = ['calendar-event', 'calendar-series'] as const

/** The colours of events, icons, Ruzavures, agents and synced calendars. */
export const CALENDAR_COLORS = [
  'red',
  'orange',
  'yellow',
  'green',
  'teal',
  'blue',
  'purple',
  'pink',
  'gray',
] as const
export type CalendarColor = (typeof CALENDAR_COLORS)[number]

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

/** What events and series share: the keys of `CalendarContent`. */
export const CALENDAR_COMMON_FIELDS = [
  'title',
  'titleMentions',
  'description',
  'location',
  'color',
  'desks',
] as const satisfies readonly (keyof CalendarContent)[]

/** The place of an occurrence in its series. */
function slot(value: unknown): void {
  calendarText(value, 40, true)
}

/** Checks every shared field of a new event, or those present in a change. */
function commonFields(content: JsonObject, isNew: boolean): void {
  const { title, titleMentions, description, location, color, desks } = content
  if (isNew || title !== undefined) calendarText(title, CALENDAR_LIMITS.title, true)
  if (titleMentions !== undefined) {
    if (typeof title !== 'string') throw new Error('Send a title’s mentions with the title.')
    parseTitleMentions(titleMentions, title)
  }
  if (isNew || description !== undefined) validateContentDocument(description)
  if (isNew || location !== undefined) calendarText(location, CALENDAR_LIMITS.location)
  if ((isNew || color !== undefined) && color !== null && !isOneOf(CALENDAR_COLORS, color)) {
    throw new Error('Choose a calendar color.')
  }
  if (desks !== undefined) {
    calendarList(desks, CALENDAR_LIMITS.desks)
    for (const desk of desks) contentId(desk)
    if (!distinct(desks)) throw new Error('Link each Desk once.')
  }
}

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

function newEvent(value: unknown): void {
  const required = ['title', 'description', 'location', 'color', 'start', 'end', 'tasks']
  const event = calendarRecord(value, [...required, 'titleMentions', 'desks'], required)
  commonFields(event, true)
  validateCalendarSpan(event.start, event.end)
  plannedTasks(event.tasks)
}

function eventChanges(value: unknown): void {
  const changes = calendarRecord(value, [...CALENDAR_COMMON_FIELDS, 'start', 'end', 'tasks'], [])
  if (Object.keys(changes).length === 0) throw new Error('Choose an event change.')
  commonFields(changes, false)
  const { start, end, tasks } = changes
  if ((start === undefined) !== (end === undefined)) {
    throw new Error("Change an event's start and end together.")
  }
  if (start !== undefined) validateCalendarSpan(start, end)
  if (tasks !== undefined) plannedTasks(tasks)
}

function seriesEdit(command: JsonObject): void {
  const { scope, from, changes, schedule } = calendarRecord(
    command,
    ['type', 'id', 'scope', 'from', 'changes', 'schedule'],
    ['type', 'id', 'scope'],
  )
  if (scope === 'future') slot(from)
  else if (scope !== 'all') throw new Error('Edit all events or this and following events.')
  else if (from !== undefined) {
    throw new Error('Only this-and-following edits start from an occurrence.')
  }
  if (changes === undefined && schedule === undefined) throw new Error('Choose a series change.')
  if (changes !== undefined) {
    const edited = calendarRecord(changes, [...CALENDAR_COMMON_FIELDS, 'duration'], [])
    commonFields(edited, false)
    if (edited.duration !== undefined) validateCalendarDuration(edited.duration, 'timed')
  }
  // The series' own timing decides the rest, and the command does not carry it.
  if (schedule !== undefined) onSchedule(schedule)
}

const COMMAND_CHECKS: Record<CalendarCommand['type'], (command: JsonObject) => void> = {
  'create-calendar-event': (command) => {
    const { parentId, event } = calendarRecord(command, ['type', 'id', 'parentId', 'event'])
    contentId(parentId)
    newEvent(event)
  },
  'update-calendar-event': (command) => {
    const required = ['type', 'id', 'changes']
    const { changes, occurrence } = calendarRecord(command, [...required, 'occurrence'], required)
    eventChanges(changes)
    if (occurrence !== undefined) parseCalendarOccurrenceKey(occurrence)
  },
  'delete-calendar-event': (command) => {
    const { occurrence } = calendarRecord(command, ['type', 'id', 'occurrence'], ['type', 'id'])
    if (occurrence !== undefined) parseCalendarOccurrenceKey(occurrence)
  },
  'create-calendar-series': (command) => {
    const series = calendarRecord(command, ['type', 'id', 'sourceId', 'recurrence', 'schedule'])
    contentId(series.sourceId)
    const { timing } = validateCalendarRecurrence(series.recurrence)
    validateCalendarSchedule(series.schedule, timing)
  },
  'edit-calendar-series': seriesEdit,
  'stop-calendar-series': (command) => {
    const { from } = calendarRecord(command, ['type', 'id', 'from'], ['type', 'id'])
    if (from !== undefined) slot(from)
  },
  'delete-calendar-series': (command) => calendarRecord(command, ['type', 'id']),
}

export const isCalendarCommand = commandTest(CALENDAR_COMMAND_TYPES)

export function parseCalendarCommand(value: unknown): CalendarCommand {
  if (!jsonObject(value)) throw new Error('Invalid calendar command.')
  contentId(value.id)
  if (!isOneOf(CALENDAR_COMMAND_TYPES, value.type)) throw new Error('Unknown calendar command.')
  COMMAND_CHECKS[value.type](value)
  return value as unknown as CalendarCommand
}
