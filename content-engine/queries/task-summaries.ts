/** What is said of tasks where others mention them: in blockers, and in the events that plan them. */

import type { TaskCategory } from '@zarvo/contracts/daemon/content/task-settings'
import { categoryOf, type SettingsInForce } from '../tasks/settings.ts'
import type { Reading } from './reading.ts'

export interface TaskSummary {
  /** Empty when the viewer may not read the task. */
  title: string
  category: TaskCategory
}

/** The live ones among these tasks. */
export function summariesOf(
  { file, access }: Reading,
  ids: readonly string[],
  settingsOf: (workId: string) => SettingsInForce,
): Map<string, TaskSummary> {
  const found = file.database.all<{
    id: string
    title: string
    workId: string
    policyId: string
    stateId: string
  }>(
    `SELECT items.id, items.title, items.workId, items.policyId, tasks.stateId
      FROM items JOIN tasks USING (position) JOIN items AS desk ON desk.id = items.workId
      WHERE items.id IN (SELECT value FROM json_each(?))
        AND items.deletedAt IS NULL AND desk.deletedAt IS NULL`,
    JSON.stringify(ids),
  )
  return new Map(
    found.map(({ id, workId, stateId, ...task }) => [
      id,
      {
        title: access.allows(task, 'viewer') ? task.title : '',
        category: categoryOf(settingsOf(workId).settings, stateId),
      },
    ]),
  )
}
