/** What series plan without anybody having saved it, for queries of tasks and of events alike. */

import { DAY } from '@zarvo/basics/time'
import type {
  CalendarSeriesResource,
  ContentResource,
  TaskSeriesResource,
} from '@zarvo/content-domain/resources'
import { TASK_LIMITS } from '@zarvo/contracts/daemon/content/task-checks'
import { tooMany } from '../recurrence/schedule.ts'
import { plannedSlots } from '../recurrence/series.ts'
import { type Stretch, timeOf } from '../recurrence/slots.ts'
import { findItems } from '../store/items.ts'
import { type Reading, visibleItems } from './reading.ts'
import { slotStretch } from './windows.ts'

interface SeriesOf {
  'task-series': TaskSeriesResource
  'calendar-series': CalendarSeriesResource
}

type SegmentOf<Kind extends keyof SeriesOf> = SeriesOf[Kind]['segments'][number]

type Planner<Row> = (reading: Reading, workIds: string[], window: Stretch) => Generator<Row[]>

/** The items of each planned occurrence, by its slot. */
type Occurrences<Row> = ReadonlyMap<string, Row[]>

/**
 * Series are worked out for so long at a time, from the same moments on whatever the window, so that
 * the next page and the next day find most of it remembered.
 */
const SPAN = 128 * DAY

/** Occurrences that are remembered, and that one answer may choose from. */
const MOST = 100_000

/**
 * Gives the unsaved occurrences of some Desks' series in a window, one series after the other. When
 * there are more than can be worked out, it fails: a part would look like the whole.
 *
 * `reachOf` tells how long after its slot an occurrence can still fall into a window.
 */
export function planner<Kind extends keyof SeriesOf, Row>(
  kind: Kind,
  rowsAt: (series: SeriesOf[Kind], segment: SegmentOf<Kind>, slot: string) => Row[],
  reachOf: (series: SeriesOf[Kind]) => number = () => 0,
): Planner<Row> {
  const remembered = new Map<string, Occurrences<Row>>()
  let size = 0

  function occurrencesIn(series: SeriesOf[Kind], span: number): Occurrences<Row> {
    const key = [series.id, series.revision, span].join()
    const known = remembered.get(key)
    if (known) return known
    const stretch = { from: span * SPAN, to: (span + 1) * SPAN }
    const planned = plannedSlots<SegmentOf<Kind>>(series, stretch)
    if (planned.length > TASK_LIMITS.projectedOccurrences) throw tooMany()
    const occurrences = new Map(
      planned.map(({ segment, slot }) => [slot, rowsAt(series, segment, slot)]),
    )
    size += occurrences.size
    if (size > MOST) {
      remembered.clear()
      size = occurrences.size
    }
    remembered.set(key, occurrences)
    return occurrences
  }

  return function* plannedIn(reading, workIds, window) {
    let total = 0
    for (const series of seriesIn(reading, kind, workIds)) {
      const { from, to } = slotStretch(window, series.recurrence)
      const first = from - reachOf(series)
      const found: [slot: string, rows: Row[]][] = []
      for (let span = Math.floor(first / SPAN); span * SPAN < to; span++) {
        for (const occurrence of occurrencesIn(series, span)) {
          const time = timeOf(occurrence[0])
          if (time >= first && time < to) found.push(occurrence)
        }
      }
      if (found.length === 0) continue
      total += found.length
      if (total > MOST) throw tooMany()
      const saved = savedSlots(reading, series.id)
      yield found.flatMap(([slot, rows]) => (saved.has(slot) ? [] : rows))
    }
  }
}

/**
 * The planned items of whatever series holds the named ones. No more series are worked out than it
 * takes to find them all.
 */
export function findPlanned<Row extends { id: string }>(
  planned: Iterable<Row[]>,
  ids: Iterable<string>,
): Row[] {
  const missing = new Set(ids)
  const found: Row[] = []
  if (missing.size === 0) return found
  for (const rows of planned) {
    const named = rows.filter(({ id }) => missing.delete(id))
    if (named.length > 0) found.push(...rows)
    if (missing.size === 0) break
  }
  return found
}

/** Read whole before any is looked at, since looking asks the store again. */
function seriesIn<Kind extends keyof SeriesOf>(
  { file, access }: Reading,
  kind: Kind,
  workIds: string[],
): SeriesOf[Kind][] {
  const [isVisible, policies] = visibleItems(access)
  const found = findItems(
    file.database,
    file.storeId,
    `WHERE kind = ? AND deletedAt IS NULL AND workId IN (SELECT value FROM json_each(?))
      AND ${isVisible}`,
    kind,
    JSON.stringify(workIds),
    ...policies,
  )
  const isOfKind = (item: ContentResource): item is SeriesOf[Kind] => item.kind === kind
  return [...found].map(({ item }) => item).filter(isOfKind)
}

function savedSlots({ file }: Reading, seriesId: string): Set<string> {
  const rows = file.database.all<{ slot: string }>(
    `SELECT DISTINCT slot FROM occurrences JOIN items USING (position)
      WHERE seriesId = ? AND items.deletedAt IS NULL`,
    seriesId,
  )
  return new Set(rows.map(({ slot }) => slot))
}
