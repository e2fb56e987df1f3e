/** Lists of tasks over many Desks, with the settings that say what their states and fields mean. */

import { contentDocumentText } from '@zarvo/contracts/daemon/content/rich-document'
import type { TaskQuery, TaskSettingsAnswer } from '@zarvo/contracts/daemon/content/task-query'
import { textAt } from '../derive/text-index.ts'
import type { Stretch } from '../recurrence/slots.ts'
import { categoryOf, type SettingsInForce } from '../tasks/settings.ts'
import { desksIn, ownersOf } from './desks.ts'
import { PAGE, pageOf } from './pages.ts'
import { findPlanned } from './planned.ts'
import type { Queries, Reading } from './reading.ts'
import { filterOf, taskOrder } from './task-filters.ts'
import { taskDetails, taskItems } from './task-items.ts'
import { plannedTasks, savedTasks, type TaskRow } from './task-rows.ts'
import { settingsReader } from './task-settings.ts'
import { isSlotIn, windowOf } from './windows.ts'

/**
 * Answers a task query over many Desks. Saved and planned tasks are gathered as rows, filtered,
 * then sorted and cut to a page, and only that page is turned into items with subtask counts,
 * blockers and, if wanted, details. One settings reader serves filtering, items and the settings
 * in the answer, so a state means the same in all three.
 */
export const taskQueries: Queries<'tasks'> = {
  tasks(reading, { query }) {
    const { limit = PAGE, cursor, sort, details = false } = query
    const desks = desksIn(reading, query.workIds)
    const settingsOf = settingsReader(reading)
    // The planned map also keeps tasks that the filter drops, because a listed task may be blocked
    // by one of them.
    const { tasks, planned } = tasksFor(reading, query, [...desks.keys()])
    const isLetThrough = filterOf(query, {
      accountId: reading.access.viewer.accountId,
      categoryOf: ({ workId, facets }) => categoryOf(settingsOf(workId).settings, facets.stateId),
      textOf: (row) => textOf(reading, row),
    })
    const found = tasks.filter(isLetThrough)
    const page = pageOf(
      found,
      taskOrder(sort, ({ facets }) => facets),
      { limit, cursor },
    )
    const items = taskItems(reading, page.items, { settingsOf, planned })
    // A Desk the viewer can't read is covered only when this page lists one of its tasks, which
    // needs the settings to be understood.
    const covered = [...desks.values()].filter(
      (desk) =>
        reading.access.allows(desk, 'viewer') || items.some(({ workId }) => workId === desk.id),
    )
    return {
      items: details
        ? items.map((item, index) => ({ ...item, ...taskDetails(reading, page.items[index]!) }))
        : items,
      next: page.next,
      owners: ownersOf(reading, desks, items),
      ...settingsAnswer(covered, settingsOf),
    }
  },
}

interface Candidates {
  tasks: TaskRow[]
  /** Every planned task that was worked out for them, by its id. */
  planned: Map<string, TaskRow>
}

/** Single tasks always count, occurrences when their slots fall into the query's window. */
function tasksFor(reading: Reading, query: TaskQuery, workIds: string[]): Candidates {
  const window = windowOf(query.window)
  if (query.ids) return tasksNamed(reading, query.ids, workIds, window)
  // A saved occurrence is judged by its slot and not by its dates, so a changed deadline doesn't
  // carry it into another window.
  const saved = savedTasks(reading, workIds).filter(
    ({ facets }) => !facets.occurrence || isSlotIn(facets.occurrence.slot, window),
  )
  const planned = [...plannedTasks(reading, workIds, window)].flat()
  return { tasks: [...saved, ...planned], planned: byId(planned) }
}

/** A saved task that is asked for by its id counts whenever it is; planned ones only in the window. */
function tasksNamed(
  reading: Reading,
  ids: string[],
  workIds: string[],
  window: Stretch,
): Candidates {
  const saved = savedTasks(reading, workIds, ids)
  // Asked for a and b with only a saved, just b is looked for among the planned tasks.
  const missing = new Set(ids.filter((id) => !saved.some((task) => task.id === id)))
  const planned = findPlanned(plannedTasks(reading, workIds, window), missing)
  // What findPlanned returns beyond the missing ids isn't listed, but stays in the map for
  // counting subtasks and naming blockers.
  const named = planned.filter(({ id }) => missing.has(id))
  return { tasks: [...saved, ...named], planned: byId(planned) }
}

function byId(rows: readonly TaskRow[]): Map<string, TaskRow> {
  return new Map(rows.map((row) => [row.id, row]))
}

/**
 * A planned task carries its description in its row, so its text is put together here with the
 * labels; otherwise the stored text is read by position. The title is added by filterOf, which
 * calls this only when the query has words to look for.
 */
function textOf({ file }: Reading, { id, description, facets }: TaskRow): string {
  if (description) return [contentDocumentText(description), ...facets.labels].join('\n')
  const { database } = file
  const row = database.get<{ position: number }>('SELECT position FROM items WHERE id = ?', id)
  return row ? textAt(database, row.position) : ''
}

function settingsAnswer(
  desks: readonly { id: string }[],
  settingsOf: (workId: string) => SettingsInForce,
): TaskSettingsAnswer {
  // Definitions are keyed by the id of the settings, so two Desks that follow the same ones give
  // two entries in settings but a single definition.
  const inForce = desks.map(({ id: workId }) => ({ workId, ...settingsOf(workId) }))
  return {
    settings: inForce.map(({ workId, id: definition, source, teamspace, revision }) => ({
      workId,
      definition,
      source,
      ...(teamspace !== undefined && { teamspace }),
      ...(revision !== undefined && { revision }),
    })),
    definitions: Object.fromEntries(inForce.map(({ id, settings }) => [id, settings])),
  }
}
