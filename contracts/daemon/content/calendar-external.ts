/**
 * The events of outside calendars that an event or series stands for. Only the calendar sync writer
 * ties them together; the person's commands never carry such copies.
 */

import { isOneOf } from '@zarvo/basics/values'
import {
  CALENDAR_LIMITS,
  calendarList,
  calendarRecord,
  calendarText,
  segmentId,
} from './calendar-checks.ts'
import { commandTest } from './family-checks.ts'
import { contentId } from './identity.ts'

/** The person's own answer to an invitation when it is not yes. */
export const CALENDAR_RESPONSES = ['declined', 'tentative', 'needs-action'] as const
export type CalendarResponse = (typeof CALENDAR_RESPONSES)[number]

export const CALENDAR_ANSWERS = ['accepted', 'declined', 'tentative', 'needs-action'] as const
export type CalendarAnswer = (typeof CALENDAR_ANSWERS)[number]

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

/** Copies that one event or segment may have. */
const COPIES = 8

export function httpsUrl(value: unknown): boolean {
  return typeof value === 'string' && URL.canParse(value) && new URL(value).protocol === 'https:'
}

/** A flag is set or absent. */
function flag(value: unknown, sentence: string): void {
  if (value !== undefined && value !== true) throw new Error(sentence)
}

function conference(value: unknown): void {
  const { name, url } = calendarRecord(value, ['name', 'url'])
  calendarText(name, CALENDAR_LIMITS.conferenceName, true)
  calendarText(url, CALENDAR_LIMITS.conferenceUrl, true)
  if (!httpsUrl(url)) throw new Error('A call joins at an https address.')
}

function guest(value: unknown): void {
  const { email, name, organizer, self, optional, answer } = calendarRecord(
    value,
    ['email', 'name', 'organizer', 'self', 'optional', 'answer'],
    ['email'],
  )
  calendarText(email, CALENDAR_LIMITS.guestEmail, true)
  if (name !== undefined) calendarText(name, CALENDAR_LIMITS.guestName, true)
  for (const role of [organizer, self, optional]) flag(role, 'Invalid calendar guest.')
  if (answer !== undefined && !isOneOf(CALENDAR_ANSWERS, answer)) {
    throw new Error('Invalid invitation answer.')
  }
}

const COPY_NAMES = ['provider', 'account', 'calendarId', 'remoteId', 'uid']

export function externalLink(value: unknown): asserts value is CalendarExternalLink {
  const link = calendarRecord(
    value,
    [...COPY_NAMES, 'version', 'linkId', 'access', 'published', 'response', 'conference', 'guests'],
    COPY_NAMES,
  )
  for (const name of COPY_NAMES) calendarText(link[name], 1024, true)
  if (link.version !== undefined) calendarText(link.version, 256, true)
  if (link.linkId !== undefined) calendarText(link.linkId, 64, true)
  if (link.access !== undefined && !isOneOf(['edit', 'view'], link.access)) {
    throw new Error('Invalid external calendar access.')
  }
  flag(link.published, 'Invalid external calendar origin.')
  if (link.response !== undefined && !isOneOf(CALENDAR_RESPONSES, link.response)) {
    throw new Error('Invalid invitation answer.')
  }
  if (link.conference !== undefined) conference(link.conference)
  if (link.guests !== undefined) {
    calendarList(link.guests, CALENDAR_LIMITS.guests)
    for (const entry of link.guests) guest(entry)
  }
}

export const isCalendarExternalCommand = commandTest(['set-calendar-external'])

export function parseCalendarExternalCommand(value: unknown): CalendarExternalCommand {
  const command = calendarRecord(
    value,
    ['type', 'id', 'segmentId', 'external'],
    ['type', 'id', 'external'],
  )
  if (command.type !== 'set-calendar-external') throw new Error('Unknown calendar sync command.')
  const { id, segmentId: segment, external } = command
  contentId(id)
  if (segment !== undefined) segmentId(segment)
  if (external !== null) {
    calendarList(external, COPIES)
    for (const copy of external) externalLink(copy)
  }
  return value as CalendarExternalCommand
}
