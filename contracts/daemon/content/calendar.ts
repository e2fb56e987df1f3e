/**
 * Calendar events and the series that repeat them. The sync writer alone ties them to the events
 * of outside calendars; the person's commands never carry such copies.
 */

import type { RichDocument } from './rich-document.ts'
import type { FixedSchedule, SeriesTiming, TaskDate } from './task-dates.ts'
import type { ContentOwnerScope, QueryWindow } from './task-query.ts'
import type { TitleMention } from './title-mentions.ts'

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

/** The person's own answer to an invitation when it is not yes. */
export const CALENDAR_RESPONSES = ['declined', 'tentative', 'needs-action'] as const
export type CalendarResponse = (typeof CALENDAR_RESPONSES)[number]

export const CALENDAR_ANSWERS = ['accepted', 'declined', 'tentative', 'needs-action'] as const
export type CalendarAnswer = (typeof CALENDAR_ANSWERS)[number]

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

export interface CalendarGuest {
  email: string
  name?: string
  organizer?: true
  /** The guest is the person. */
  self?: true
  optional?: true
  answer?: CalendarAnswer
}

/** Ties an event, or a segment of a series, to an event of an outside calendar. */
export interface CalendarExternalLink {
  provider: string
  account: string
  calendarId: string
  remoteId: string
  uid: string
  version?: string
  /** The calendar link that keeps the copy. */
  linkId?: string
  /** What the provider lets the person do with the copy. */
  access?: 'edit' | 'view'
  /** The event was made here and published into the provider's calendar. */
  published?: true
  response?: CalendarResponse
  conference?: { name: string; url: string }
  guests?: CalendarGuest[]
}

/** The sync writer's command; null or an empty list leaves no copies. */
export interface CalendarExternalCommand {
  type: 'set-calendar-external'
  id: string
  segmentId?: string
  external: CalendarExternalLink[] | null
}

export interface CalendarQuery {
  storeId: string
  /** The Desks whose events are asked. */
  workIds: ContentOwnerScope
  /** The Desk whose linked events are asked. */
  desk?: string
  window: QueryWindow
  ids?: string[]
  text?: string
  limit?: number
  cursor?: string
  details?: boolean
}
