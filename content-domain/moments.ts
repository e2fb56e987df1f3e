/** The moments of wall-clock times, where there is no library for the rules of time zones. */
import { DAY } from '@zarvo/basics/time'
import type { TimedDate } from '@zarvo/contracts/daemon/content/task-dates'

const clocks = new Map<string, Intl.DateTimeFormat>()

function clockOf(timeZone: string): Intl.DateTimeFormat {
  const known = clocks.get(timeZone)
  if (known) return known
  const clock = new Intl.DateTimeFormat('en-US', {
    timeZone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  })
  clocks.set(timeZone, clock)
  return clock
}

/** What a zone's clocks show at a moment, as if they were in UTC. */
function shownAt(moment: number, timeZone: string): number {
  const parts = new Map(
    clockOf(timeZone)
      .formatToParts(moment)
      .map(({ type, value }) => [type, Number(value)]),
  )
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.get(type) ?? 0
  return Date.UTC(
    part('year'),
    part('month') - 1,
    part('day'),
    part('hour'),
    part('minute'),
    part('second'),
  )
}

/**
 * Of a time that the clocks show twice, the first is meant; one that they skip counts on from the hour
 * before.
 */
export function momentOf({ dateTime, timeZone }: TimedDate): number {
  const wanted = Date.parse(`${dateTime}Z`)
  const [before, after] = [wanted - DAY, wanted + DAY].map(
    (near) => wanted - (shownAt(near, timeZone) - near),
  ) as [number, number]
  const shown = [before, after].filter((moment) => shownAt(moment, timeZone) === wanted)
  return shown.length > 0 ? Math.min(...shown) : before
}
