/** Tasks as an answer lists them, with what other tasks say about them. */

import type { TaskItem } from '@zarvo/content-domain/answers'
import { taskClosed } from '@zarvo/contracts/daemon/content/task-settings'
import { segmentAt } from '../recurrence/series.ts'
import { findItem } from '../store/items.ts'
import { categoryOf, isClosed, type SettingsInForce } from '../tasks/settings.ts'
import type { Reading } from './reading.ts'
import type { TaskRow } from './task-rows.ts'
import { summariesOf } from './task-summaries.ts'
import { hasPassed } from './windows.ts'

/** What a whole query knows of its tasks. */
interface Listing {
  /**
   * Asked for each row and again for subtasks and blockers; settingsReader stands behind it and
   * keeps its result for each Desk.
   */
  settingsOf(workId: string): SettingsInForce
  /** Every planned task by its id. */
  planned: ReadonlyMap<string, TaskRow>
}

/**
 * Subtask counts and blocker states are gathered for all rows at once, so that each row needs only
 * lookups by id. Items come out in the order of the rows, which taskQueries relies on when it adds
 * details by index.
 */
export function taskItems(
  reading: Reading,
  rows: readonly TaskRow[],
  listing: Listing,
): TaskItem[] {
  const subtasks = countSubtasks(reading, rows, listing)
  const blockers = findBlockers(reading, rows, listing)
  // One reading of the clock serves the whole list, so all deadlines are judged against the same
  // moment.
  const now = reading.file.services.clock().getTime()
  return rows.map((row) => {
    // What is taken out here stays out of the spreads below: a description comes only with
    // taskDetails, the moments of start and deadline don't reach the answer, and successorId moves
    // into the occurrence.
    const { facets, description: _description, ...place } = row
    const { startsAt: _startsAt, dueAt, dependencies, occurrence, successorId, ...content } = facets
    const category = categoryOf(listing.settingsOf(row.workId).settings, facets.stateId)
    const { deadline } = facets
    // Without subtasks there is no entry, and the field is left out instead of showing zeros.
    const counts = subtasks.get(row.id)
    return {
      ...place,
      ...content,
      category,
      overdue: deadline !== null && !taskClosed(category) && hasPassed(deadline, dueAt, now),
      ...(counts && { subtasks: counts }),
      blockers: dependencies.map((link) => ({
        ...link,
        // Nothing waits for a task that is gone.
        ...(blockers.get(link.targetId) ?? { title: '', satisfied: true }),
      })),
      ...(occurrence && { occurrence: { ...occurrence, ...(successorId && { successorId }) } }),
    }
  })
}

/** What comes with the details of a task. */
export function taskDetails({ file }: Reading, row: TaskRow): Partial<TaskItem> {
  const { database, storeId } = file
  const item = findItem(database, storeId, row.id)
  const { occurrence } = row.facets
  const series = occurrence && findItem(database, storeId, occurrence.seriesId)
  // A series is only found through an occurrence, so the empty slot merely satisfies the type.
  const segment =
    series?.kind === 'task-series' ? segmentAt(series, occurrence?.slot ?? '') : undefined
  // A saved task has its description in its item; an occurrence that nobody has saved has no item
  // and falls back on its row.
  return {
    description: item?.kind === 'task' ? item.description : row.description,
    ...(item?.editedBy && { editedBy: item.editedBy }),
    ...(series?.kind === 'task-series' && { recurrence: series.recurrence }),
    ...(segment && { schedule: segment.schedule }),
  }
}

type Counts = NonNullable<TaskItem['subtasks']>

/**
 * Saved children come from the database and count as done when their state is closed. Planned ones
 * always count as open, and only under a parent that is itself planned.
 */
function countSubtasks(
  { file }: Reading,
  rows: readonly TaskRow[],
  { settingsOf, planned }: Listing,
): Map<string, Counts> {
  const saved = file.database.all<{ parentId: string; workId: string; stateId: string }>(
    `SELECT items.parentId, items.workId, tasks.stateId FROM items JOIN tasks USING (position)
      WHERE items.deletedAt IS NULL AND items.parentId IN (SELECT value FROM json_each(?))`,
    JSON.stringify(rows.map(({ id }) => id)),
  )
  const counts = new Map<string, Counts>()
  // Two saved subtasks, one of them closed, give done 1 and total 2.
  const count = (parentId: string, isDone: boolean) => {
    const { done, total } = counts.get(parentId) ?? { done: 0, total: 0 }
    counts.set(parentId, { done: done + Number(isDone), total: total + 1 })
  }
  for (const { parentId, workId, stateId } of saved) {
    count(parentId, isClosed(settingsOf(workId).settings, stateId))
  }
  // A repeating subtask plans more of itself than its parent has to wait for.
  for (const { parentId } of planned.values()) if (planned.has(parentId)) count(parentId, false)
  return counts
}

/**
 * Saved blockers are satisfied once their category is closed, planned ones never are. An id found
 * in neither place gets no entry, and taskItems then treats it as satisfied.
 */
function findBlockers(
  reading: Reading,
  rows: readonly TaskRow[],
  { settingsOf, planned }: Listing,
): Map<string, { title: string; satisfied: boolean }> {
  const ids = rows.flatMap(({ facets }) => facets.dependencies.map(({ targetId }) => targetId))
  const saved = [...summariesOf(reading, ids, settingsOf)].map(
    ([id, { title, category }]) => [id, { title, satisfied: taskClosed(category) }] as const,
  )
  const open = ids.flatMap((id) => {
    const task = planned.get(id)
    return task ? [[id, { title: task.title, satisfied: false }] as const] : []
  })
  // Later entries replace earlier ones, so a planned task wins where an id is in both lists.
  return new Map([...saved, ...open])
}
