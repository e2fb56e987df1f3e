/** The rows behind lists of tasks: what these show, filter and sort by, without the descriptions. */

import type { TaskResource } from '@zarvo/content-domain/resources'
import type { TaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import { momentOf } from '../recurrence/slots.ts'
import type { Derivation } from './index.ts'

const FACETS = [
  'titleMentions',
  'stateId',
  'priority',
  'labels',
  'assigneeId',
  'fields',
  'start',
  'deadline',
  'dependencies',
  'occurrence',
  'successorId',
  'skippedAt',
] as const satisfies readonly (keyof TaskResource)[]

export interface TaskFacets extends Pick<TaskResource, (typeof FACETS)[number]> {
  /** The moments of dates that have a time, since those take long to work out. */
  startsAt?: number
  dueAt?: number
}

export const taskRows: Derivation = {
  write({ database }, item, position) {
    if (item.kind !== 'task') return
    database.run(
      'INSERT OR REPLACE INTO tasks (position, stateId, facets) VALUES (?, ?, ?)',
      position,
      item.stateId,
      JSON.stringify({
        ...Object.fromEntries(FACETS.map((facet) => [facet, item[facet]])),
        startsAt: timeOf(item.start),
        dueAt: timeOf(item.deadline),
      }),
    )
  },
  erase({ database }, position) {
    database.run('DELETE FROM tasks WHERE position = ?', position)
  },
  clear({ database }) {
    database.run('DELETE FROM tasks')
  },
}

function timeOf(date: TaskDate | null): number | undefined {
  return date && 'dateTime' in date ? momentOf(date) : undefined
}
