/** The window's one copy of the tasks and events that it shows, by the queries that brought them. */
import type { CalendarPage, TaskPage } from '@zarvo/content-domain/answers'
import type { CalendarQuery } from '@zarvo/contracts/daemon/content/calendar-query'
import type { TaskQuery } from '@zarvo/contracts/daemon/content/task-query'
import { defineStore } from 'pinia'
import type { AcrossStores } from './across-stores.ts'
import { ownerQueries } from './owner-queries.ts'

/**
 * `stores` decides the request: with it, only the parts for each store are sent, and the outer
 * `storeId` and `workIds` serve to find and date the kept answer. Without it, the query goes to
 * its one store.
 */
export const useTasksStore = defineStore('tasks', () =>
  ownerQueries<AcrossStores<TaskQuery>, TaskPage>(
    (bridge, { stores, ...query }) =>
      stores
        ? bridge.request({ method: 'tasks-across', queries: stores })
        : bridge.request({ method: 'tasks', query }),
    ({ settings }) => settings.map(({ workId }) => workId),
  ),
)

/**
 * Here the Desks of an answer are read from its events. Several events may name the same Desk,
 * which `invalidate` evens out.
 */
export const useCalendarStore = defineStore('calendar', () =>
  ownerQueries<AcrossStores<CalendarQuery>, CalendarPage>(
    (bridge, { stores, ...query }) =>
      stores
        ? bridge.request({ method: 'calendar-across', queries: stores })
        : bridge.request({ method: 'calendar', query }),
    ({ items }) => items.map(({ workId }) => workId),
  ),
)
