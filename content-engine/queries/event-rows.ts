/** The events that a query chooses from: the saved ones, and those that series plan in its window. */

import { DAY } from '@zarvo/basics/time'
import type { CalendarItem } from '@zarvo/content-domain/answers'
import type { CalendarSeriesResource, CalendarSeriesSegment } from '@zarvo/content-domain/resources'
import type { PlannedTask } from '@zarvo/contracts/daemon/content/calendar'
import { contentOf, eventAt } from '../recurrence/event-template.ts'
import { lengthOf } from '../recurrence/offsets.ts'
import { occurrenceId } from '../recurrence/series.ts'
import { type Stretch, timeOfDate } from '../recurrence/slots.ts'
import { findItem } from '../store/items.ts'
import { planner } from './planned.ts'
import { type Reading, visibleItems } from './reading.ts'
import { slotStretch } from './windows.ts'

export type EventItem = Omit<CalendarItem, 'tasks'> & { tasks: PlannedTask[] }

export interface EventRow {
  id: string
  isAllDay: boolean
  /** The moments of the event; of days, their midnights in UTC. */
  startsAt: number
  endsAt: number
  /** The event itself, which not every query has to look at. */
  read(): EventItem
}

/** The events of some Desks that overlap a window. */
export function savedEvents(reading: Reading, workIds: string[], window: Stretch): EventRow[] {
  const { database, storeId } = reading.file
  const [isVisible, policies] = visibleItems(reading.access)
  const found = database.all<{ id: string; allDay: number; startsAt: number; endsAt: number }>(
    `SELECT items.id, events.allDay, events.startsAt, events.endsAt
      -- A cross join looks at the events of that time first, instead of all in these Desks.
      FROM events CROSS JOIN items USING (position)
      WHERE events.endsAt >= ? AND events.startsAt < ? AND items.deletedAt IS NULL
        AND items.workId IN (SELECT value FROM json_each(?)) AND ${isVisible}`,
    // Days begin at other moments here than in UTC.
    window.from - DAY,
    window.to + DAY,
    JSON.stringify(workIds),
    ...policies,
  )
  return found
    .map(({ allDay, ...row }) => ({
      ...row,
      isAllDay: allDay === 1,
      read: () => savedItem(row.id),
    }))
    .filter((row) => overlaps(row, window))

  function savedItem(id: string): EventItem {
    const item = findItem(database, storeId, id)
    if (item?.kind !== 'calendar-event') throw new Error('Events have rows of their own.')
    const { workId, start, end, tasks, external, occurrence, revision, updatedAt } = item
    return {
      id,
      workId,
      ...contentOf(item),
      start,
      end,
      tasks,
      ...(external && { external }),
      ...(occurrence && { occurrence }),
      revision,
      updatedAt,
    }
  }
}

/** The unsaved occurrences of some Desks' series that overlap a window. */
export function* plannedEvents(
  reading: Reading,
  workIds: string[],
  window: Stretch,
): Generator<EventRow[]> {
  for (const rows of plannedRows(reading, workIds, window)) {
    yield rows.filter((row) => overlaps(row, window))
  }
}

const plannedRows = planner(
  'calendar-series',
  (series, segment, slot) => [rowAt(series, segment, slot)],
  // An event may have begun long before, and a little earlier still when a clock changed meanwhile.
  ({ segments }) => Math.max(...segments.map(({ duration }) => lengthOf(duration) ?? 0)) + DAY,
)

function rowAt(
  series: CalendarSeriesResource,
  segment: CalendarSeriesSegment,
  slot: string,
): EventRow {
  const id = occurrenceId(series.id, segment.id, slot)
  const event = eventAt(series, segment, slot)
  const item: EventItem = {
    id,
    workId: series.workId,
    ...event,
    ...(segment.external && { external: segment.external }),
    revision: null,
    updatedAt: series.updatedAt,
  }
  return {
    id,
    isAllDay: 'date' in event.start,
    startsAt: timeOfDate(event.start),
    endsAt: timeOfDate(event.end),
    read: () => item,
  }
}

/** An event that takes no time counts where it stands. */
function overlaps({ isAllDay, startsAt, endsAt }: EventRow, window: Stretch): boolean {
  const { from, to } = slotStretch(window, { timing: isAllDay ? 'all-day' : 'timed' })
  return startsAt < to && (endsAt > from || startsAt >= from)
}
