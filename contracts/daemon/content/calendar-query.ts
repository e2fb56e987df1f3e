/**
 * Asking one store for a page of its events. Repeating events appear as those of their occurrences
 * that fall into the query's window.
 */

import { CALENDAR_LIMITS, calendarList, calendarRecord, calendarText } from './calendar-checks.ts'
import { contentId, plainCopy } from './identity.ts'
import {
  asksDetails,
  type ContentOwnerScope,
  isQueryWindow,
  ownerScope,
  QUERY_LIMITS,
  type QueryWindow,
} from './task-query.ts'
import { isWhole } from './value-checks.ts'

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

const QUERY_KEYS = [
  'storeId',
  'workIds',
  'desk',
  'window',
  'ids',
  'text',
  'limit',
  'cursor',
  'details',
] as const satisfies readonly (keyof CalendarQuery)[]

/** A checked copy of a query, with its keys in the order they came. */
export function parseCalendarQuery(value: unknown): CalendarQuery {
  const query = calendarRecord(value, QUERY_KEYS, ['storeId', 'workIds', 'window'])
  contentId(query.storeId)
  ownerScope(query.workIds)
  if (query.desk !== undefined) contentId(query.desk)
  if (query.ids !== undefined) {
    calendarList(query.ids, CALENDAR_LIMITS.pageSize)
    for (const id of query.ids) contentId(id)
  }
  if (query.text !== undefined) calendarText(query.text, 200)
  if (!isQueryWindow(calendarRecord(query.window, ['from', 'to']), CALENDAR_LIMITS.windowDays)) {
    throw new Error('Choose a finite calendar window of at most 400 days.')
  }
  if (query.limit !== undefined && !isWhole(query.limit, 1, CALENDAR_LIMITS.pageSize)) {
    throw new Error('Page sizes are 1–200.')
  }
  if (query.cursor !== undefined) calendarText(query.cursor, QUERY_LIMITS.cursor, true)
  if (!asksDetails(query)) throw new Error('Details are available for specific events.')
  return plainCopy(value as CalendarQuery)
}
