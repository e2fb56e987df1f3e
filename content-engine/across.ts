/** Tasks and events out of several stores: one list over all, and the tasks that events plan. */

import type {
  CalendarItem,
  CalendarPage,
  ContentOwner,
  TaskItem,
  TaskPage,
} from '@zarvo/content-domain/answers'
import type { CalendarQuery } from '@zarvo/contracts/daemon/content/calendar-query'
import { TASK_LIMITS } from '@zarvo/contracts/daemon/content/task-checks'
import type { ContentOwnerScope, TaskQuery } from '@zarvo/contracts/daemon/content/task-query'
import { eventOrder } from './queries/calendar.ts'
import { type Order, PAGE, pageOf } from './queries/pages.ts'
import { taskOrder } from './queries/task-filters.ts'
import { momentHere } from './queries/windows.ts'
import { boundary } from './refusal.ts'
import type { HeldStores, Store, Viewer } from './surface.ts'

export function heldStore(stores: HeldStores, storeId: string): Store {
  const store = stores.get(storeId)
  if (!store) throw boundary('This content isn’t on this device any more.')
  return store
}

interface Answer<Item> {
  items: Item[]
  next: string | null
  owners: ContentOwner[]
}

/**
 * Merges what several stores answered to one query. Each went on after the same place, so the first
 * items among all of theirs are the next page.
 */
function merge<Item extends { id: string; workId: string }>(
  answers: readonly Answer<Item>[],
  order: Order<Item>,
  limit = PAGE,
): Answer<Item> {
  const { items, next } = pageOf(
    answers.flatMap((answer) => answer.items),
    order,
    { limit, goesOn: answers.some((answer) => answer.next !== null) },
  )
  const shown = new Set(items.map(({ workId }) => workId))
  const owners = answers.flatMap((answer) => answer.owners)
  return { items, next, owners: owners.filter(({ workId }) => shown.has(workId)) }
}

/** Only the first part of a query over several stores has the cursor that counts for all. */
function partsOf<Query extends { cursor?: string }>(queries: Query[]): Query[] {
  const cursor = queries[0]?.cursor
  return cursor === undefined ? queries : queries.map((part) => ({ ...part, cursor }))
}

export function tasksAcross(stores: HeldStores, queries: TaskQuery[], viewer: Viewer): TaskPage {
  const answers = partsOf(queries).map((query) =>
    heldStore(stores, query.storeId).request({ method: 'tasks', query }, viewer),
  )
  const { sort, limit } = queries[0]!
  const order = taskOrder<TaskItem>(sort, (item) => item)
  return {
    ...merge(answers, order, limit),
    settings: answers.flatMap((answer) => answer.settings),
    definitions: Object.assign({}, ...answers.map((answer) => answer.definitions)),
  }
}

export function calendarAcross(
  stores: HeldStores,
  queries: CalendarQuery[],
  viewer: Viewer,
): CalendarPage {
  const answers = partsOf(queries).map((query) =>
    heldStore(stores, query.storeId).request({ method: 'calendar', query }, viewer),
  )
  const order = eventOrder<CalendarItem>(({ start }) => momentHere(start))
  const { items, ...page } = merge(answers, order, queries[0]?.limit)
  const repeated = new Set(items.map(({ occurrence }) => occurrence?.seriesId))
  return {
    ...page,
    items: withTasksElsewhere(stores, items, viewer),
    series: answers.flatMap((answer) => answer.series).filter(({ id }) => repeated.has(id)),
  }
}

/** Events with the present titles and states of the tasks that they plan from other held stores. */
export function withTasksElsewhere(
  stores: HeldStores,
  items: CalendarItem[],
  viewer: Viewer,
): CalendarItem[] {
  const planned = items.flatMap(({ tasks }) => tasks)
  const storeIds = new Set(planned.flatMap(({ storeId }) => storeId ?? []))
  const found = new Map<string, TaskItem>()
  for (const storeId of storeIds) {
    const store = stores.get(storeId)
    const tasks = planned.filter((task) => task.storeId === storeId)
    if (store) for (const item of tasksNamed(store, tasks, viewer)) found.set(item.id, item)
  }
  return items.map((item) => ({
    ...item,
    tasks: item.tasks.map((task) => {
      const { title, category } = found.get(task.taskId) ?? task
      return { ...task, title, category }
    }),
  }))
}

/** A saved task is found by its id whatever the window, so the shortest does. */
const NO_TIME = { from: new Date(0).toISOString(), to: new Date(1).toISOString() }

function tasksNamed(
  store: Store,
  tasks: readonly { taskId: string; workId: string }[],
  viewer: Viewer,
): TaskItem[] {
  const { storeId } = store.identity
  const limit = TASK_LIMITS.pageSize
  const ask = (ids: string[], workIds: ContentOwnerScope) =>
    store.request(
      { method: 'tasks', query: { storeId, workIds, ids, window: NO_TIME, limit } },
      viewer,
    ).items
  const ids = [...new Set(tasks.map(({ taskId }) => taskId))]
  const workIds = [...new Set(tasks.map(({ workId }) => workId))]
  const found: TaskItem[] = []
  for (let start = 0; start < ids.length; start += limit) {
    const part = ids.slice(start, start + limit)
    const named = ask(part, workIds)
    // Some may have moved to other Desks since they were planned.
    const moved = part.filter((id) => !named.some((item) => item.id === id))
    found.push(...named, ...(moved.length > 0 ? ask(moved, 'all') : []))
  }
  return found
}
