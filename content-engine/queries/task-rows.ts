/**
 * The tasks that a query chooses from: the saved ones, and those that series plan in the query's
 * window without anybody having saved them.
 */

import type { TaskSeriesResource, TaskSeriesSegment } from '@zarvo/content-domain/resources'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { TaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import type { TaskFacets } from '../derive/tasks.ts'
import { occurrenceId } from '../recurrence/series.ts'
import { momentOf, timeOf } from '../recurrence/slots.ts'
import { tasksAt } from '../recurrence/task-template.ts'
import { planner } from './planned.ts'
import { type Reading, visibleItems } from './reading.ts'

export interface TaskRow {
  id: string
  workId: string
  parentId: string
  title: string
  createdAt: string
  updatedAt: string
  /** Null for an occurrence that nobody has saved. */
  revision: number | null
  facets: TaskFacets
  /** Of a planned task; the saved ones have theirs in their items. */
  description?: RichDocument
}

/** The saved tasks of some Desks, or those among them with one of these ids. */
export function savedTasks(reading: Reading, workIds: string[], ids?: string[]): TaskRow[] {
  const [isVisible, policies] = visibleItems(reading.access)
  // With ids, the pluses have SQLite look at these alone and not through all tasks of the Desks.
  const isMeant = ids
    ? `items.id IN (SELECT value FROM json_each(?)) AND +items.kind = 'task' AND +items.workId`
    : `items.kind = 'task' AND items.workId`
  return reading.file.database
    .all<Omit<TaskRow, 'facets'> & { facets: string }>(
      `SELECT items.id, items.workId, items.parentId, items.title, items.createdAt, items.updatedAt,
          items.revision, tasks.facets
        FROM items JOIN tasks USING (position)
        WHERE ${isMeant} IN (SELECT value FROM json_each(?)) AND items.deletedAt IS NULL
          AND ${isVisible}`,
      ...(ids ? [JSON.stringify(ids)] : []),
      JSON.stringify(workIds),
      ...policies,
    )
    .map((row) => ({ ...row, facets: JSON.parse(row.facets) }))
}

export const plannedTasks = planner('task-series', rowsAt)

function rowsAt(series: TaskSeriesResource, segment: TaskSeriesSegment, slot: string): TaskRow[] {
  const { id: seriesId, workId, createdAt, updatedAt } = series
  const idOf = (node: string) => occurrenceId(seriesId, segment.id, slot, node)
  return tasksAt(series, segment, slot, idOf).map(
    ({ id, parentId, title, description, ...facets }) => ({
      id,
      workId,
      parentId,
      title,
      createdAt,
      updatedAt,
      revision: null,
      facets: {
        ...facets,
        startsAt: momentAt(facets.start, slot),
        dueAt: momentAt(facets.deadline, slot),
      },
      description,
    }),
  )
}

/** Most times are the slot's own, and its moment is at hand. */
function momentAt(date: TaskDate | null, slot: string): number | undefined {
  if (!date || 'date' in date) return undefined
  return slot.startsWith(date.dateTime) ? timeOf(slot) : momentOf(date)
}
