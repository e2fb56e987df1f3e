/** Lists of events over many Desks, with the series that they belong to. */

import type { CalendarSeriesItem } from '@zarvo/content-domain/answers'
import type { CalendarQuery } from '@zarvo/contracts/daemon/content/calendar-query'
import { contentDocumentText } from '@zarvo/contracts/daemon/content/rich-document'
import { findItem } from '../store/items.ts'
import { desksIn, ownersOf } from './desks.ts'
import { type EventItem, type EventRow, plannedEvents, savedEvents } from './event-rows.ts'
import { type Order, PAGE, pageOf } from './pages.ts'
import { findPlanned } from './planned.ts'
import type { Queries, Reading } from './reading.ts'
import { settingsReader } from './task-settings.ts'
import { summariesOf } from './task-summaries.ts'
import { momentHere, windowOf } from './windows.ts'
import { wordTest } from './words.ts'

/**
 * Answers a calendar query in two stages. Saved events and planned occurrences are first gathered
 * as light rows, filtered, sorted and cut to one page; the whole event is then read for the rows
 * of that page. Task summaries, owners and series are looked up from the page's items, so their
 * cost follows the page size and not the window.
 */
export const calendarQueries: Queries<'calendar'> = {
  calendar(reading, { query }) {
    const { limit = PAGE, cursor } = query
    const desks = desksIn(reading, query.workIds)
    const found = eventsFor(reading, query, [...desks.keys()]).filter(filterOf(query))
    const page = pageOf(found, eventOrder(startOfRow), { limit, cursor })
    const events = page.items.map((row) => row.read())
    const tasks = summariesOf(
      reading,
      events.flatMap((event) => event.tasks.map(({ taskId }) => taskId)),
      settingsReader(reading),
    )
    const items = events.map((event) => ({
      ...event,
      tasks: event.tasks.map((task) => ({
        ...task,
        ...(tasks.get(task.taskId) ?? { title: '', category: 'todo' as const }),
      })),
    }))
    return {
      items,
      next: page.next,
      owners: ownersOf(reading, desks, items),
      series: seriesOf(reading, items),
    }
  },
}

/** How events are sorted, be they rows of a store or items of its answer. */
export function eventOrder<Event extends { id: string }>(
  startOf: (event: Event) => number,
): Order<Event> {
  return { direction: 'asc', placeOf: (event) => ({ id: event.id, value: startOf(event) }) }
}

/**
 * An all-day row holds midnight in UTC, which is not when that day begins here. Its date is taken
 * back out of the moment, so 2024-03-05T00:00Z gives '2024-03-05', and `momentHere` turns that
 * into a moment that can be sorted among timed events.
 */
function startOfRow({ isAllDay, startsAt }: EventRow): number {
  const date = new Date(startsAt).toISOString().slice(0, 10)
  return isAllDay ? momentHere({ date }) : startsAt
}

function eventsFor(
  reading: Reading,
  { ids, window }: CalendarQuery,
  workIds: string[],
): EventRow[] {
  const stretch = windowOf(window)
  const saved = savedEvents(reading, workIds, stretch)
  const planned = plannedEvents(reading, workIds, stretch)
  if (!ids) return [...saved, ...[...planned].flat()]
  const found = saved.filter(({ id }) => ids.includes(id))
  // Ids that no saved event in the window has may still belong to occurrences that a series only
  // plans, so just these are looked for there.
  const missing = new Set(ids.filter((id) => !found.some((event) => event.id === id)))
  return [...found, ...findPlanned(planned, missing).filter(({ id }) => missing.has(id))]
}

/** A test for events that belong to a Desk, or are linked to it, and say what is searched for. */
function filterOf({ desk, text }: CalendarQuery): (row: EventRow) => boolean {
  const hasWords = wordTest(text)
  // With neither a Desk nor words to test, rows pass without being read.
  if (desk === undefined && !hasWords) return () => true
  return (row) => {
    const { title, description, location, desks = [], workId } = row.read()
    const isLinked = desk === undefined || workId === desk || desks.includes(desk)
    // Kept as a function, so that the text of a description is taken out only for linked events,
    // and only when there are words to look for.
    const texts = () => [title, contentDocumentText(description), location].join('\n')
    return isLinked && (!hasWords || hasWords(texts()))
  }
}

/** The series of some events, without their templates. */
function seriesOf({ file }: Reading, items: readonly EventItem[]): CalendarSeriesItem[] {
  // Events outside a series give an empty array, which `flatMap` drops; the set keeps one id for
  // several occurrences of a series.
  const ids = new Set(items.flatMap(({ occurrence }) => occurrence?.seriesId ?? []))
  return [...ids].flatMap((id) => {
    const series = findItem(file.database, file.storeId, id)
    if (series?.kind !== 'calendar-series') return []
    const segments = series.segments.map(({ id: segmentId, from, schedule, external }) => ({
      id: segmentId,
      from,
      schedule,
      ...(external && { external }),
    }))
    return [{ id, recurrence: series.recurrence, segments }]
  })
}
