/** Calendar events. An occurrence of a series is saved as soon as something is done to it. */

import type { CalendarEventResource } from '@zarvo/content-domain/resources'
import type {
  CalendarEvent,
  CalendarOccurrenceKey,
  CalendarSpan,
} from '@zarvo/contracts/daemon/content/calendar'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { eventAt } from '../recurrence/event-template.ts'
import { segmentAt } from '../recurrence/series.ts'
import { momentOf } from '../recurrence/slots.ts'
import { invalid } from '../refusal.ts'
import { change } from './changes.ts'
import { plannedSegment, savedOccurrences } from './occurrences.ts'
import { deskFor, removeWhole } from './places.ts'
import { copiesOf, requireProvider } from './provider-copies.ts'

export const calendarCommands: CommandHandlers<
  | 'create-calendar-event'
  | 'update-calendar-event'
  | 'delete-calendar-event'
  | 'set-calendar-external'
> = {
  'create-calendar-event'(transaction, { id, parentId, event }) {
    // An event lies directly in its desk, so the desk is both its work and its parent, and its
    // policy is taken from there.
    const { policyId } = deskFor(transaction, parentId)
    checkEnd(event)
    // Title and mentions are taken out because storedTitle has to bring them into their stored
    // form together.
    const { title, titleMentions, ...content } = event
    transaction.create<'calendar-event'>({
      id,
      kind: 'calendar-event',
      workId: parentId,
      parentId,
      policyId,
      policySource: 'parent',
      ...storedTitle(title, titleMentions),
      ...content,
    })
  },

  'update-calendar-event'(transaction, { id, occurrence, changes }) {
    // For an occurrence that was merely planned, this step also creates the event, so the code
    // below can treat both cases alike.
    const event = eventToEdit(transaction, id, occurrence)
    requireProvider(transaction, copiesOf(transaction, event), Object.keys(changes))
    // Changes without a start, such as a new title, carry no span to compare.
    if (changes.start) checkEnd(changes)
    change<CalendarEvent>(event, changes)
  },

  'delete-calendar-event'(transaction, { id, occurrence }) {
    // An occurrence that was never saved has no event to remove. Its slot is noted in the segment
    // instead, which keeps it out of the plan.
    if (occurrence && !savedEvent(transaction, occurrence)) {
      const series = transaction.edit(occurrence.seriesId, 'calendar-series')
      const segment = plannedSegment(transaction, 'calendar-event', series, id, occurrence)
      requireProvider(transaction, segment.external, ['start'])
      segment.removed.push(occurrence.slot)
      return
    }
    const event = eventToEdit(transaction, id, occurrence)
    requireProvider(transaction, copiesOf(transaction, event), ['start'])
    removeWhole(transaction, event)
    // The key is read from the event and not from the command, so an occurrence that was named by
    // its id alone is struck from its series as well.
    if (event.occurrence) forgetOccurrence(transaction, event.occurrence)
  },

  'set-calendar-external'(transaction, { id, segmentId, external }) {
    // Links hang on a single event or on one segment of a series. Without a segmentId the first
    // segment is taken; for an event the segmentId plays no part.
    const item = transaction.edit(id, 'calendar-event', 'calendar-series')
    const holder =
      item.kind === 'calendar-event'
        ? item
        : item.segments.find((segment) => segmentId === undefined || segment.id === segmentId)
    if (!holder) throw invalid('This part of the series isn’t here any more.')
    // An empty list clears the field just as null does. The field has to go altogether, because
    // isAsPlanned takes any list, even an empty one, for something of the event's own.
    if (external?.length) holder.external = external
    else delete holder.external
  },
}

/**
 * Compares moments and not clock readings, since start and end may name different time zones.
 * Spans of plain dates pass unchecked.
 */
function checkEnd({ start, end }: CalendarSpan): void {
  const isTimed = 'dateTime' in start && 'dateTime' in end
  if (isTimed && momentOf(end) < momentOf(start)) {
    throw invalid('An event must end after it starts.')
  }
}

/** Keeps a deleted occurrence from being planned again. */
function forgetOccurrence(
  transaction: Transaction,
  { seriesId, slot }: CalendarOccurrenceKey,
): void {
  const series = transaction.find(seriesId)
  // A series that is gone or lies deleted plans nothing, so there is no slot to strike out.
  if (series?.kind !== 'calendar-series' || series.deletedAt !== undefined) return
  transaction.follow(series)
  segmentAt(series, slot)?.removed.push(slot)
}

/**
 * Series and slot are enough to find the event; the segment in the key is not consulted.
 */
function savedEvent(
  transaction: Transaction,
  { seriesId, slot }: CalendarOccurrenceKey,
): CalendarEventResource | undefined {
  return savedOccurrences(transaction, 'calendar-event', seriesId, slot)[0]
}

/** The event that a command changes: the one with this id, or the occurrence that its key names. */
function eventToEdit(
  transaction: Transaction,
  id: string,
  key: CalendarOccurrenceKey | undefined,
): CalendarEventResource {
  const saved = key && savedEvent(transaction, key)
  // Once an occurrence is saved, the id of the saved event counts and not the one in the command.
  // Without a key, the id is all there is.
  if (!key || saved) return transaction.edit(saved?.id ?? id, 'calendar-event')
  const series = transaction.item(key.seriesId, 'calendar-series')
  // The new event takes its place and policy from the series, so the right to edit is asked of the
  // series before anything is created.
  transaction.require(series, 'editor')
  const segment = plannedSegment(transaction, 'calendar-event', series, id, key)
  const { workId, parentId, policyId, policySource } = series
  // The event gets the id from the command, so whoever listed the planned occurrence finds it
  // again under the same id.
  transaction.create<'calendar-event'>({
    id,
    kind: 'calendar-event',
    workId,
    parentId,
    policyId,
    policySource,
    ...eventAt(series, segment, key.slot),
  })
  return transaction.edit(id, 'calendar-event')
}
