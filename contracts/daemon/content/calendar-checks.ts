/** What the checks of calendar commands, queries and provider copies have in common. */

import {
  type ListCheck,
  listCheck,
  recordCheck,
  type TextCheck,
  textCheck,
} from './family-checks.ts'
import { taskDefinitionId } from './task-checks.ts'

/** Counts, and lengths in UTF-16 units. */
export const CALENDAR_LIMITS = {
  title: 240,
  location: 500,
  /** Tasks planned in one event, and Desks that it is linked to. */
  tasks: 64,
  desks: 16,
  segments: 64,
  /** Days in the window of one query. */
  windowDays: 400,
  pageSize: 200,
  /** Occurrences projected for one series, and for all, in one query. */
  seriesOccurrences: 1000,
  projectedOccurrences: 5000,
  /** Days of the longest event. */
  durationDays: 366,
  /** The first guests that a provider lists. */
  guests: 100,
  guestEmail: 320,
  guestName: 200,
  conferenceName: 120,
  conferenceUrl: 2048,
} as const

export const calendarRecord = recordCheck('Unsupported or missing calendar fields.')
export const calendarText: TextCheck = textCheck('Calendar text')
export const calendarList: ListCheck = listCheck('A calendar list')

/** Names one of the segments that a series is made of. */
export function segmentId(value: unknown): void {
  if (!taskDefinitionId(value)) throw new Error('Calendar segments need stable IDs.')
}
