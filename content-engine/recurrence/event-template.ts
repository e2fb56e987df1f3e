/** Between the template of an event series and the event of one occurrence. */

import type { CalendarSeriesResource, CalendarSeriesSegment } from '@zarvo/content-domain/resources'
import type {
  CalendarContent,
  CalendarEvent,
  CalendarOccurrenceKey,
} from '@zarvo/contracts/daemon/content/calendar'
import { spanAt } from './offsets.ts'

/** What events and series say alike, out of either. */
export function contentOf(source: CalendarContent): CalendarContent {
  const { title, titleMentions, description, location, color, desks } = source
  return {
    title,
    ...(titleMentions && { titleMentions }),
    description,
    location,
    color,
    ...(desks && { desks }),
  }
}

/** The event at a slot. Tasks are planned in single occurrences only. */
export function eventAt(
  { id: seriesId, recurrence }: CalendarSeriesResource,
  segment: CalendarSeriesSegment,
  slot: string,
): CalendarEvent & { occurrence: CalendarOccurrenceKey } {
  return {
    ...contentOf(segment),
    ...spanAt(slot, segment.duration, recurrence),
    tasks: [],
    occurrence: { seriesId, segmentId: segment.id, slot },
  }
}
