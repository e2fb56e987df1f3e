/** Repeating events. */

import { canonical, plainCopy } from '@zarvo/basics/json'
import { derivedId } from '@zarvo/content-domain/derived-id'
import type {
  CalendarEventResource,
  CalendarSeriesResource,
  CalendarSeriesSegment,
} from '@zarvo/content-domain/resources'
import {
  type CalendarContent,
  type CalendarSeriesChanges,
  type CalendarSpan,
  validateCalendarDuration,
  validateCalendarSchedule,
} from '@zarvo/contracts/daemon/content/calendar'
import { retitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { contentOf, eventAt } from '../recurrence/event-template.ts'
import { durationOf, spanAt } from '../recurrence/offsets.ts'
import { checkSchedule } from '../recurrence/schedule.ts'
import { segmentAt } from '../recurrence/series.ts'
import { isSameDate, localSlot } from '../recurrence/slots.ts'
import { checked, invalid } from '../refusal.ts'
import { change, changeAlong } from './changes.ts'
import { savedOccurrences } from './occurrences.ts'
import { removeWhole } from './places.ts'
import { copiesOf, requireProvider } from './provider-copies.ts'
import { besides, type Occurrences, reach, stopAt } from './series.ts'

/**
 * An event becomes repeating by turning into the first occurrence of a new series. From then on
 * the series holds segments, each a template with its own schedule, and only the occurrences that
 * somebody touched exist as saved events of their own.
 */
export const calendarSeriesCommands: CommandHandlers<
  | 'create-calendar-series'
  | 'edit-calendar-series'
  | 'stop-calendar-series'
  | 'delete-calendar-series'
> = {
  'create-calendar-series'(transaction, { id, sourceId, recurrence, schedule }) {
    // The source is edited and not replaced: it keeps its id and gets an occurrence key at the end
    // of this handler.
    const source = transaction.edit(sourceId, 'calendar-event')
    if (source.occurrence) throw invalid('This event repeats already.')
    requireProvider(transaction, copiesOf(transaction, source), ['schedule'])
    const isAllDay = 'date' in source.start
    // An event whose start has a date needs the timing all-day, and one with a dateTime needs
    // another timing. Either mismatch is refused, since the slots of the series are counted in the
    // unit of its timing.
    if (isAllDay !== (recurrence.timing === 'all-day')) {
      throw invalid('All-day events repeat by days, others at times.')
    }
    checkSchedule(schedule, recurrence)
    // Computed once, because the new segment and the key of the source event must name the same
    // id.
    const segmentId = derivedId(id)
    // The template keeps a length instead of an end, so that spanAt can lay it over whichever slot
    // is asked for.
    transaction.create<'calendar-series'>({
      id,
      kind: 'calendar-series',
      ...besides(source),
      recurrence,
      segments: [
        {
          id: segmentId,
          from: null,
          removed: [],
          schedule,
          ...contentOf(source),
          duration: durationOf(source, recurrence),
        },
      ],
    })
    // The slot is taken from dtstart and not from the start of the source, so the source stands
    // for the first slot of the schedule.
    const slot = localSlot(schedule.dtstart, recurrence)
    source.occurrence = { seriesId: id, segmentId, slot }
  },

  'edit-calendar-series'(transaction, { id, from, schedule, changes = {} }) {
    const series = transaction.edit(id, 'calendar-series')
    const { recurrence } = series
    if (schedule) {
      // The timing of the series stays as it was made, so a new schedule has to fit it.
      checked(() => validateCalendarSchedule(schedule, recurrence.timing))
      checkSchedule(schedule, recurrence)
    }
    if (changes.duration) {
      checked(() => validateCalendarDuration(changes.duration, recurrence.timing))
    }
    // The schedule arrives beside the changes and not among them, so its name is added by hand for
    // the provider check.
    const fields = [...Object.keys(changes), ...(schedule ? ['schedule'] : [])]
    const segments = reach(transaction, series, { from, schedule }, eventsOf(transaction, series))
    // Read after reach, which is handed the callbacks that can move or release saved events. A
    // list taken earlier could still hold events that are gone or no longer belong to the series.
    const saved = savedOccurrences(transaction, 'calendar-event', id)
    for (const segment of segments) {
      requireProvider(transaction, segment.external, fields)
      const events = saved.filter(({ occurrence }) => occurrence?.segmentId === segment.id)
      changeSegment(transaction, series, segment, events, changes)
    }
    // The series bears the title of its last segment, so it is set again once the segments have
    // changed.
    const last = series.segments.at(-1)
    if (last) retitle(series, last.title, last.titleMentions ?? [])
  },

  'stop-calendar-series'(transaction, { id, from }) {
    const series = transaction.edit(id, 'calendar-series')
    requireProvider(transaction, series.segments.at(-1)?.external, ['schedule'])
    stopAt(transaction, series, from, eventsOf(transaction, series))
  },

  'delete-calendar-series'(transaction, { id }) {
    const series = transaction.edit(id, 'calendar-series')
    requireProvider(transaction, series.segments.at(-1)?.external, ['schedule'])
    const { release } = eventsOf(transaction, series)
    // Saved events are released while the series still has its segments, because release compares
    // each event with the plan that they describe.
    for (const event of savedOccurrences(transaction, 'calendar-event', id)) release(event)
    transaction.remove(series)
  },
}

/**
 * Changes a template and then those of its saved events that still agree with it. The duration is
 * split off because an event has no such field: there it has to become a start and an end.
 */
function changeSegment(
  transaction: Transaction,
  { recurrence }: CalendarSeriesResource,
  segment: CalendarSeriesSegment,
  events: CalendarEventResource[],
  { duration, ...changes }: CalendarSeriesChanges,
): void {
  // The copy must come before the change. Events are compared with what the template used to say;
  // against the new values, those that followed it would look as if somebody had edited them.
  const former = plainCopy(segment)
  change<CalendarContent>(segment, changes)
  if (duration) segment.duration = duration
  for (const event of events) {
    const { slot = '' } = event.occurrence ?? {}
    transaction.follow(event)
    changeAlong<CalendarContent>(event, former, changes)
    // With a slot at 09:00 and a former length of 45 minutes, an event from 09:00 to 09:45 takes
    // the new length. One that was moved to 10:00 keeps both of its ends.
    if (duration && isSameSpan(event, spanAt(slot, former.duration, recurrence))) {
      Object.assign(event, spanAt(slot, duration, recurrence))
    }
  }
}

function eventsOf(transaction: Transaction, series: CalendarSeriesResource): Occurrences {
  // The segment is looked up at each call, so the answer follows the segments as they are at that
  // moment. It is undefined where no segment covers the slot.
  const spanIn = (slot: string) => {
    const segment = segmentAt(series, slot)
    return segment && spanAt(slot, segment.duration, series.recurrence)
  }
  return {
    kind: 'calendar-event',
    move(event, former, slot) {
      const span = spanIn(former)
      // An event that was given other times keeps them. Without a segment at the new slot,
      // Object.assign gets undefined and changes nothing.
      if (event.kind === 'calendar-event' && span && isSameSpan(event, span)) {
        Object.assign(event, spanIn(slot))
      }
    },
    // A saved event that says nothing of its own goes, like those that were never saved.
    release(event) {
      const { slot = '' } = event.occurrence ?? {}
      if (event.kind !== 'calendar-event' || isAsPlanned(event, series, slot)) {
        removeWhole(transaction, event)
        return
      }
      // What somebody made of this event outlives the series: without its key it is an ordinary
      // single event.
      transaction.follow(event)
      delete event.occurrence
    },
  }
}

function isAsPlanned(
  event: CalendarEventResource,
  series: CalendarSeriesResource,
  slot: string,
): boolean {
  const segment = segmentAt(series, slot)
  // A provider copy or a task counts as something of its own, even if the content equals the
  // template. The same holds when no segment covers the slot, so release then keeps the event.
  if (!segment || event.external || event.tasks.length > 0) return false
  const planned = eventAt(series, segment, slot)
  // Times are compared apart from the content, which is compared in canonical form because the two
  // objects are built separately.
  return isSameSpan(event, planned) && canonical(contentOf(event)) === canonical(contentOf(planned))
}

function isSameSpan(one: CalendarSpan, other: CalendarSpan): boolean {
  return isSameDate(one.start, other.start) && isSameDate(one.end, other.end)
}
