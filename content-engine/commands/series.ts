/**
 * Changing series, those of tasks and of events alike: which segments an edit reaches, and what
 * becomes of the occurrences that are saved already.
 */

import { plainCopy } from '@zarvo/basics/json'
import { DAY } from '@zarvo/basics/time'
import { derivedId } from '@zarvo/content-domain/derived-id'
import { TASK_LIMITS } from '@zarvo/contracts/daemon/content/task-checks'
import type { TaskSchedule } from '@zarvo/contracts/daemon/content/task-dates'
import type { Transaction } from '../apply/transaction.ts'
import { shifted } from '../recurrence/offsets.ts'
import { nextSlot } from '../recurrence/schedule.ts'
import {
  type AnySegment,
  plannedAt,
  plannedSlots,
  segmentAt,
  type Series,
} from '../recurrence/series.ts'
import { dayOf, isSlot, localSlot, type SeriesClock, slotAt, timeOf } from '../recurrence/slots.ts'
import { invalid } from '../refusal.ts'
import { type Occurrence, type OccurrenceKind, savedOccurrences } from './occurrences.ts'

/** What a kind of series does with its saved occurrences. */
export interface Occurrences {
  kind: OccurrenceKind
  /** Moves the dates of one that gets another slot. */
  move(item: Occurrence, former: string, slot: string): void
  /** Lets go of one that the series no longer has. */
  release(item: Occurrence): void
}

interface Edit<Schedule> {
  /** The slot that the edit starts at; absent when it reaches all of the series. */
  from?: string
  schedule?: Schedule
}

/**
 * Splits a series where an edit starts, gives what follows its new schedule and every saved
 * occurrence its place in it. Answers the segments whose templates the edit is about.
 */
export function reach<Segment extends AnySegment>(
  transaction: Transaction,
  series: Series<Segment>,
  { from, schedule }: Edit<Segment['schedule']>,
  { kind, move, release }: Occurrences,
): Segment[] {
  if (from === undefined && !schedule) return series.segments
  const saved = savedOccurrences(transaction, kind, series.id)
  const slots = [...new Set(saved.flatMap(({ occurrence }) => occurrence?.slot ?? []))]
  const start = from ?? firstSlot(series) ?? latest(slots)
  const reached = series.segments.slice(from === undefined ? 0 : split(series, from, schedule))
  if (schedule) reschedule(reached, schedule, series.recurrence)

  const places = schedule
    ? placesFor(slots, series, start)
    : new Map(slots.map((slot) => [slot, slot]))
  for (const item of saved) {
    const { occurrence } = item
    const slot = places.get(occurrence?.slot ?? '')
    const segment = slot === undefined ? undefined : segmentAt(series, slot)
    transaction.follow(item)
    if (!occurrence || !slot || !segment) {
      release(item)
      continue
    }
    const former = occurrence.slot
    occurrence.segmentId = segment.id
    occurrence.slot = slot
    if (slot !== former) move(item, former, slot)
  }
  return reached
}

/** A new series lies beside the item that begins to repeat, and is called the same. */
export function besides(source: Occurrence) {
  const { workId, parentId, policyId, policySource, title, titleMentions } = source
  return {
    workId,
    parentId,
    policyId,
    policySource,
    title,
    ...(titleMentions && { titleMentions }),
  }
}

/** Where a series begins, unless it counts from completion: then its latest occurrence matters. */
export function firstSlot({ segments, recurrence }: Series): string | undefined {
  const schedule = segments[0]?.schedule
  return schedule?.kind === 'fixed' ? localSlot(schedule.dtstart, recurrence) : undefined
}

function latest(slots: string[]): string {
  return slots.toSorted((one, other) => timeOf(one) - timeOf(other)).at(-1) ?? ''
}

/** Ends a series: nothing follows from a slot on, or after today. */
export function stopAt(
  transaction: Transaction,
  series: Series,
  from: string | undefined,
  { kind, release }: Occurrences,
): void {
  const { recurrence } = series
  const today = slotAt(transaction.context.at.getTime(), recurrence)
  const tomorrow = dayOf(shifted(today, { amount: 1, unit: 'days' }))
  const stopped = from ?? localSlot(tomorrow, recurrence)
  if (!isSlot(stopped, recurrence)) throw notInSeries()
  series.stopped = stopped
  for (const item of savedOccurrences(transaction, kind, series.id)) {
    const { slot = '' } = item.occurrence ?? {}
    const isPlanned = segmentAt(series, slot)?.schedule.kind === 'fixed'
    if (!isPlanned || timeOf(slot) < timeOf(stopped)) continue
    transaction.follow(item)
    release(item)
  }
}

function reschedule(segments: AnySegment[], schedule: TaskSchedule, clock: SeriesClock): void {
  for (const [index, segment] of segments.entries()) {
    segment.schedule = schedule
    // An occurrence may now come earlier on the day from which a later segment rules.
    if (index > 0 && segment.from !== null) segment.from = localSlot(dayOf(segment.from), clock)
  }
}

function notInSeries(): Error {
  return invalid('This occurrence isn’t part of the series any more.')
}

/** The index of the segment that begins with an occurrence, which is made if there is none. */
function split<Segment extends AnySegment>(
  series: Series<Segment>,
  from: string,
  schedule: TaskSchedule | undefined,
): number {
  const { recurrence, segments } = series
  const segment = isSlot(from, recurrence) ? segmentAt(series, from) : undefined
  if (!segment) throw notInSeries()
  const time = timeOf(from)
  const id = derivedId(series.id, from)
  const known = segments.findIndex((other) => other.id === id)
  if (known >= 0) return known
  if (beginningOf(segment, recurrence) >= time) return segments.indexOf(segment)
  const later = addSegment(series, segment, id, takeover(segment, recurrence, from, schedule))
  later.removed = segment.removed.filter((slot) => timeOf(slot) >= time)
  segment.removed = segment.removed.filter((slot) => timeOf(slot) < time)
  return segments.indexOf(later)
}

/** Lets a copy of a segment rule from a slot on. */
export function addSegment<Segment extends AnySegment>(
  { segments }: Series<Segment>,
  former: Segment,
  id: string,
  from: string,
): Segment {
  if (segments.length >= TASK_LIMITS.segments) {
    throw invalid('This series was split too often. Change all of its occurrences instead.')
  }
  const later = Object.assign(plainCopy(former), { id, from, removed: [] })
  // The events of outside calendars stand for the former segment alone.
  delete later.external
  segments.splice(segments.indexOf(former) + 1, 0, later)
  return later
}

/** The time of the first occurrence that a segment can have. */
function beginningOf({ from, schedule }: AnySegment, clock: SeriesClock): number {
  if (schedule.kind !== 'fixed') return from === null ? -Infinity : timeOf(from)
  const first = nextSlot(schedule, clock, timeOf(from ?? localSlot(schedule.dtstart, clock)))
  return first === undefined ? Infinity : timeOf(first)
}

/**
 * Where a new schedule takes over. Its first date may lie before the occurrence that it replaces, but
 * not before the one that came earlier still.
 */
function takeover(
  { schedule: former }: AnySegment,
  clock: SeriesClock,
  from: string,
  schedule: TaskSchedule | undefined,
): string {
  const start = schedule?.kind === 'fixed' ? localSlot(schedule.dtstart, clock) : from
  if (timeOf(start) >= timeOf(from)) return from
  if (former.kind !== 'fixed') return start
  const next = nextSlot(former, clock, timeOf(start))
  return next !== undefined && timeOf(next) < timeOf(from) ? from : start
}

/**
 * The slots that saved occurrences take, by those they had. Where a slot is no longer planned from
 * `start` on, the first occurrence moves to the new first date and others within their day. Those
 * for which nothing is left are not in the answer.
 */
function placesFor(slots: string[], series: Series, start: string): Map<string, string> {
  const isKept = (slot: string) =>
    timeOf(slot) < timeOf(start) ||
    segmentAt(series, slot)?.schedule.kind === 'completion' ||
    plannedAt(series, slot) !== undefined
  const places = new Map(slots.filter(isKept).map((slot) => [slot, slot]))
  const taken = new Set(places.values())
  for (const slot of slots) {
    if (places.has(slot)) continue
    const free = heirsOf(series, slot, start).find((heir) => !taken.has(heir))
    if (free === undefined) continue
    places.set(slot, free)
    taken.add(free)
  }
  return places
}

/** The slots that may take over from one that is no longer planned. */
function heirsOf(series: Series, slot: string, start: string): string[] {
  const { recurrence } = series
  const schedule = segmentAt(series, slot)?.schedule
  const first = slot === start && schedule?.kind === 'fixed' ? [schedule.dtstart] : []
  const from = timeOf(localSlot(dayOf(slot), recurrence))
  const sameDay = plannedSlots(series, { from, to: from + DAY })
  return [
    ...first.map((local) => localSlot(local, recurrence)),
    ...sameDay.map((planned) => planned.slot),
  ]
}
