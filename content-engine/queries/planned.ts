/** What series plan without anybody having saved it, for queries of tasks and of events alike. */

import type {
  CalendarSeriesResource,
  ContentResource,
  TaskSeriesResource,
} from '@zarvo/content-domain/resources'
import { TASK_LIMITS } from '@zarvo/contracts/daemon/content/task-checks'
import { tooMany } from '../recurrence/schedule.ts'
import type { Stretch } from '../recurrence/slots.ts'
import { findItems } from '../store/items.ts'
import { type Reading, visibleItems } from './reading.ts'
import { slotStretch } from './windows.ts'

interface SeriesOf {
  'task-series': TaskSeriesResource
  'calendar-series': CalendarSeriesResource
}

/** The items of each planned occurrence, by its slot. */
type Occurrences<Row> = ReadonlyMap<string, Row[]>

type Planner<Row> = (reading: Reading, workIds: string[], window: Stretch) => Generator<Row[]>

/** Series whose occurrences are remembered; long-running processes are asked for the same again. */
const REMEMBERED = 500

/**
 * Gives the unsaved occurrences of some Desks' series in a window, one series after the other. When
 * there are more than an answer may hold, it fails: a part would look like the whole.
 */
export function planner<Kind extends keyof SeriesOf, Row>(
  kind: Kind,
  occurrencesOf: (series: SeriesOf[Kind], stretch: Stretch) => Occurrences<Row>,
): Planner<Row> {
  const remembered = new Map<string, Occurrences<Row>>()

  function recall(series: SeriesOf[Kind], stretch: Stretch): Occurrences<Row> {
    const key = [series.id, series.revision, stretch.from, stretch.to].join()
    const known = remembered.get(key)
    if (known) return known
    if (remembered.size >= REMEMBERED) remembered.clear()
    const occurrences = occurrencesOf(series, stretch)
    remembered.set(key, occurrences)
    return occurrences
  }

  return function* plannedIn(reading, workIds, window) {
    let total = 0
    for (const series of seriesIn(reading, kind, workIds)) {
      const occurrences = recall(series, slotStretch(window, series.recurrence))
      if (occurrences.size === 0) continue
      const saved = savedSlots(reading, series.id)
      const unsaved = [...occurrences].filter(([slot]) => !saved.has(slot))
      total += unsaved.length
      const { seriesOccurrences, projectedOccurrences } = TASK_LIMITS
      if (unsaved.length > seriesOccurrences || total > projectedOccurrences) throw tooMany()
      yield unsaved.flatMap(([, rows]) => rows)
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
