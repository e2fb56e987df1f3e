/**
 * What the series of tasks and of events have in common: stretches under one schedule and template
 * each, and the occurrences that these plan without anything being saved.
 */

import { derivedId } from '@zarvo/content-domain/derived-id'
import type { SeriesSegment } from '@zarvo/content-domain/resources'
import type { TaskSchedule } from '@zarvo/contracts/daemon/content/task-dates'
import { slotsIn } from './schedule.ts'
import { type SeriesClock, type Stretch, timeOf } from './slots.ts'

/** A stretch of any series; each kind of series adds its template. */
export type AnySegment = SeriesSegment & { schedule: TaskSchedule; external?: unknown }

export interface Series<Segment extends AnySegment = AnySegment> {
  id: string
  recurrence: SeriesClock
  segments: Segment[]
  stopped?: string
}

/** The id that an occurrence is listed with and keeps when it is saved. */
export function occurrenceId(
  seriesId: string,
  segmentId: string,
  slot: string,
  ...templateId: string[]
): string {
  return derivedId('occurrence', seriesId, segmentId, slot, ...templateId)
}

/** The stretch of time that a segment rules. */
function stretchOf<Segment extends AnySegment>(
  { segments, stopped }: Series<Segment>,
  segment: Segment,
): Stretch {
  const next = segments[segments.indexOf(segment) + 1]
  const ends = [segment.stopped, stopped, next?.from].filter((end) => typeof end === 'string')
  return {
    from: segment.from === null ? -Infinity : timeOf(segment.from),
    to: Math.min(...ends.map(timeOf)),
  }
}

/** The segment that rules a slot, whether or not that has an occurrence. */
export function segmentAt<Segment extends AnySegment>(
  { segments }: Series<Segment>,
  slot: string,
): Segment | undefined {
  const time = timeOf(slot)
  return segments.findLast(({ from }) => from === null || timeOf(from) <= time)
}

/**
 * The occurrences that fixed schedules plan in a stretch of time, but for those deleted one by one.
 * A schedule that counts from completion plans nothing: its next occurrence is always a saved one.
 */
export function plannedSlots<Segment extends AnySegment>(
  series: Series<Segment>,
  stretch: Stretch,
): { segment: Segment; slot: string }[] {
  return series.segments.flatMap((segment) => {
    const { schedule, removed } = segment
    const ruled = stretchOf(series, segment)
    const from = Math.max(ruled.from, stretch.from)
    const to = Math.min(ruled.to, stretch.to)
    if (schedule.kind !== 'fixed' || from >= to) return []
    return slotsIn(schedule, series.recurrence, { from, to })
      .filter((slot) => !removed.includes(slot))
      .map((slot) => ({ segment, slot }))
  })
}

/** The segment that plans an occurrence at exactly this slot. */
export function plannedAt<Segment extends AnySegment>(
  series: Series<Segment>,
  slot: string,
): Segment | undefined {
  const from = timeOf(slot)
  return plannedSlots(series, { from, to: from + 1 }).find((planned) => planned.slot === slot)
    ?.segment
}
