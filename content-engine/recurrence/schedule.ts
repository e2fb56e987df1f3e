/**
 * When a fixed schedule has its occurrences. Days and longer periods are counted on the series' own
 * clock: what happens daily at 2:30 also happens on the night when that clock goes from 2 to 3, an
 * hour later. Hours, minutes and seconds are counted as they pass.
 */

import { DAY } from '@zarvo/basics/time'
import { isOneOf } from '@zarvo/basics/values'
import { rruleParts } from '@zarvo/contracts/daemon/content/recurrence-rule'
import { TASK_LIMITS } from '@zarvo/contracts/daemon/content/task-checks'
import type { FixedSchedule } from '@zarvo/contracts/daemon/content/task-dates'
import type { RRuleTemporal } from 'rrule-temporal'
import { invalid } from '../refusal.ts'
import { recurrenceRules, temporal } from './libraries.ts'
import { knownZone, localSlot, type SeriesClock, slotAt, type Stretch, timeOf } from './slots.ts'

/**
 * How many periods in a row may stay without an occurrence before the search gives up: two hundred
 * years at least, but for what repeats daily or more often.
 */
const PATIENCE = new Map([
  ['YEARLY', 200],
  ['MONTHLY', 2400],
])

/** A schedule as the recurrence library works on it. */
interface Interpretation {
  rule: RRuleTemporal
  /** The slot of an occurrence, from the moment that the library gives it. */
  slotOf(moment: number): string
  /** How far those moments can be from the times of their slots. */
  margin: number
}

/** `withStart` counts the schedule's first date in, even where its rule alone would not give it. */
function interpret(
  { dtstart, rrule, rdates, exdates }: FixedSchedule,
  clock: SeriesClock,
  withStart = true,
): Interpretation {
  const parts = rruleParts(rrule)
  const frequency = parts.get('FREQ') ?? ''
  const countsTime = isOneOf(['HOURLY', 'MINUTELY', 'SECONDLY'], frequency)
  const read = (local: string) =>
    temporal()
      .PlainDateTime.from(local)
      .toZonedDateTime(countsTime ? knownZone(clock.timeZone) : 'UTC')

  const until = parts.get('UNTIL')
  if (until?.endsWith('Z') && !countsTime) {
    const end = temporal().Instant.from(until).toZonedDateTimeISO(knownZone(clock.timeZone))
    const local = end.toPlainDateTime().toString({ smallestUnit: 'second' })
    parts.set('UNTIL', `${local.replace(/[-:]/g, '')}Z`)
  }
  if (frequency === 'HOURLY' && !parts.has('BYMINUTE') && !parts.has('BYSETPOS')) {
    // The library takes an hour that the clock shows twice for one, but no sixty minutes.
    parts.set('FREQ', 'MINUTELY').set('INTERVAL', String(60 * Number(parts.get('INTERVAL') ?? 1)))
  }
  const rule = new (recurrenceRules())({
    rruleString: [...parts].map(([name, value]) => `${name}=${value}`).join(';'),
    dtstart: read(dtstart),
    rDate: rdates.map(read),
    exDate: exdates.map(read),
    includeDtstart: withStart,
    maxIterations: PATIENCE.get(frequency) ?? 10_000,
  })
  return countsTime
    ? { rule, slotOf: (moment) => slotAt(moment, clock), margin: 0 }
    : {
        rule,
        slotOf: (moment) => localSlot(new Date(moment).toISOString().slice(0, 19), clock),
        margin: DAY,
      }
}

/** The occurrences of a schedule in a stretch of time, in order. */
export function slotsIn(schedule: FixedSchedule, clock: SeriesClock, stretch: Stretch): string[] {
  const { from, to } = stretch
  const { rule, slotOf, margin } = interpret(schedule, clock)
  const found = patiently(() => rule.between(new Date(from - margin), new Date(to + margin), true))
  if (!found) throw tooMany()
  // Two times around an hour that the clock skips can come out as one.
  const slots = new Set(found.map(({ epochMilliseconds }) => slotOf(epochMilliseconds)))
  return [...slots].filter((slot) => timeOf(slot) >= from && timeOf(slot) < to)
}

export function tooMany(): Error {
  return invalid('This repeats too often to be shown for so long a time. Choose a shorter one.')
}

/** The first occurrence of a schedule at or after a time, if there ever is one. */
export function nextSlot(
  schedule: FixedSchedule,
  clock: SeriesClock,
  from: number,
): string | undefined {
  const { rule, slotOf, margin } = interpret(schedule, clock)
  let after = new Date(from - margin - 1)
  for (;;) {
    const found = patiently(() => rule.next(after))
    if (!found) return undefined
    const slot = slotOf(found.epochMilliseconds)
    if (timeOf(slot) >= from) return slot
    after = new Date(found.epochMilliseconds)
  }
}

/** Checks what only the recurrence library can tell of a schedule whose form is right. */
export function checkSchedule(schedule: FixedSchedule, clock: SeriesClock): void {
  const rule = understood(schedule, clock)
  if (!rule) throw invalid('It can’t repeat like this. Choose other dates.')
  if (!patiently(() => rule.next(new Date(-8.64e15)))) {
    throw invalid('These dates never come. Choose others.')
  }
  const from = timeOf(localSlot(schedule.dtstart, clock))
  const month = patiently(() => slotsIn(schedule, clock, { from, to: from + 31 * DAY }))
  if (!month || month.length > TASK_LIMITS.seriesOccurrences) {
    throw invalid('This repeats too often. Let more time pass in between.')
  }
}

/** The rule by itself, if the library takes all of it. It leaves out values that mean nothing. */
function understood(schedule: FixedSchedule, clock: SeriesClock): RRuleTemporal | undefined {
  const rule = patiently(() => interpret(schedule, clock, false).rule)
  const taken = rule?.toString().match(/^RRULE:(.+)$/m)?.[1]
  if (taken === undefined) return undefined
  const valuesOf = (text: string) =>
    [...rruleParts(text)]
      .filter(([name]) => name.startsWith('BY'))
      .map(([name, values]) => `${name} ${new Set(values.split(',')).size}`)
      .toSorted()
      .join()
  return valuesOf(taken) === valuesOf(schedule.rrule) ? rule : undefined
}

/** What the library answers; nothing when it gives up or refuses. */
function patiently<Found>(search: () => Found): Found | undefined {
  try {
    return search()
  } catch {
    return undefined
  }
}
