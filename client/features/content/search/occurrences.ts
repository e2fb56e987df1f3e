/** The one occurrence that stands for a repeating task or event in a search: the nearest to now. */
import { DAY } from '@zarvo/basics/time'
import type { CalendarItem, TaskItem } from '@zarvo/content-domain/answers'
import type { TaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import type { ContentNavigation } from '../navigation/index.ts'

/**
 * Counts the Desk's items in the window, since the answer is narrowed to one series only
 * afterwards.
 */
const MOST = 200

/** How far around now occurrences are looked for, in days. */
const AROUND = { tasks: [310, 90], calendar: [180, 200] } as const

export interface Occurrence {
  item: TaskItem | CalendarItem
  day?: string
}

/**
 * Takes the day as written, without converting time zones: a `dateTime` of `2024-05-03T22:00`
 * gives `2024-05-03`.
 */
const dayOf = (date: TaskDate | null | undefined) =>
  date ? ('date' in date ? date.date : date.dateTime.slice(0, 10)) : undefined

/**
 * A failed request rejects, which the search reports as `partial`; a series with nothing in the
 * answer gives undefined.
 */
export async function nearestOccurrence(
  { bridge }: ContentNavigation,
  kind: keyof typeof AROUND,
  series: { id: string; workId: string; storeId: string },
): Promise<Occurrence | undefined> {
  const now = Date.now()
  const [before, after] = AROUND[kind]
  const query = {
    storeId: series.storeId,
    workIds: [series.workId],
    window: {
      from: new Date(now - before * DAY).toISOString(),
      to: new Date(now + after * DAY).toISOString(),
    },
    limit: MOST,
  }
  const { items } = await bridge.request({ method: kind, query })
  const found = items
    .filter(({ occurrence }) => occurrence?.seriesId === series.id)
    .map((item) => ({ item, day: dayOf(('deadline' in item && item.deadline) || item.start) }))
  // Measured from midnight UTC of the day: at noon UTC on the 10th, the 12th is 36 hours away and
  // the 8th 60, so the 12th wins. An item without a day counts as 0 and comes first.
  const distance = ({ day }: Occurrence) => (day ? Math.abs(Date.parse(day) - now) : 0)
  return found.toSorted((a, b) => distance(a) - distance(b))[0]
}
