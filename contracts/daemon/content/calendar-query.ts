/**
 * Asking one store for a page of its events. Repeating events appear as those of their occurrences
 * that fall into the query's window.
 */

import { plainCopy } from '@zarvo/basics/json'
import { CALENDAR_LIMITS, calendarList, calendarRecord, calendarText } from './calendar-checks.ts'
import { checkFields, type FieldChecks, optional } from './field-checks.ts'
import { contentId } from './identity.ts'
import {
  type ContentOwnerScope,
  isDetailsFlag,
  isQueryWindow,
  ownerScope,
  QUERY_LIMITS,
  queryLimit,
  type QueryWindow,
} from './task-query.ts'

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

const CALENDAR_QUERY: FieldChecks<CalendarQuery> = {
  storeId: contentId,
  workIds: ownerScope,
  desk: optional(contentId),
  ids: optional((ids) => {
    calendarList(ids, CALENDAR_LIMITS.pageSize)
    for (const id of ids) contentId(id)
  }),
  text: optional((text) => calendarText(text, 200)),
  window: (window) => {
    if (!isQueryWindow(calendarRecord(window, ['from', 'to']), CALENDAR_LIMITS.windowDays)) {
      throw new Error('Choose a finite calendar window of at most 400 days.')
    }
  },
  limit: optional(queryLimit),
  cursor: optional((cursor) => calendarText(cursor, QUERY_LIMITS.cursor, true)),
  details: optional((details, { ids }) => {
    if (!isDetailsFlag(details, ids)) {
      throw new Error('Details are available for specific events.')
    }
  }),
}

/** A checked copy of a query, with its keys in the order they came. */
export function parseCalendarQuery(value: unknown): CalendarQuery {
  checkFields(value, [], CALENDAR_QUERY, calendarRecord)
  return plainCopy(value as CalendarQuery)
}
