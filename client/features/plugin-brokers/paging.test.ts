/*
 * Pages through a large set of tasks while the set changes between pages, to show that the cursor
 * neither skips nor repeats. Tasks are saved to two stores in batches, then read by one plugin
 * query over all Desks. After each page but the last, one store gets a new task, a deletion and a
 * rename before the cursor is used again.
 */
import { newTask, state } from '@zarvo/content-engine/test/planning'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test } from 'vitest'
import { newContentId } from '../content/index.ts'
import { openWindow } from '../content/testing/index.ts'
import { openPluginTasks } from './tasks.ts'
import { openBrokers, TASKS_WINDOW } from './testing.ts'

const TASKS = 10_000
const DESKS = 32
const PER_OPERATION = 250

test('ten thousand tasks in Desks of two stores are paged through while others change them', async () => {
  const { service, team } = serviceWithWorkspace()
  const viewer = { accountId: ana, deviceId: 'laptop' }
  const stores = [
    { store: service.store, stateId: state('todo') },
    { store: team, stateId: state('todo', general.id), teamspace: general },
  ]
  // Desks alternate between the stores. As their number is even, task `at` falls in store `at % 2`
  // too, which the filters below rely on.
  const desks = Array.from({ length: DESKS }, (_, at) => ({
    id: newContentId(),
    ...stores[at % 2]!,
  }))
  for (const { id, store, teamspace } of desks) {
    const place = teamspace && { teamspace }
    save(store, [{ type: 'create-work', id, title: 'Desk', ...place }], { viewer })
  }
  const make = (at: number): ContentCommand => {
    const { id: parentId, stateId } = desks[at % DESKS]!
    return {
      type: 'create-task',
      id: newContentId(),
      parentId,
      task: newTask({ title: `${at}`, stateId }),
    }
  }
  const made = Array.from({ length: TASKS }, (_, at) => make(at))
  // Each store gets its 5000 tasks in 20 operations of 250.
  for (const half of [0, 1]) {
    const own = made.filter((_, at) => at % 2 === half)
    for (let from = 0; from < own.length; from += PER_OPERATION) {
      save(stores[half]!.store, own.slice(from, from + PER_OPERATION), { viewer })
    }
  }

  const { run } = await openBrokers(openWindow(service.bridge, journalInMemory()).navigation)
  const { ask } = run(openPluginTasks, { core: true })
  const workIds = desks.map(({ id }) => id)
  const deleted = new Set<string>()
  const seen: string[] = []
  let cursor: string | undefined
  for (let page = 0; ; page++) {
    const query = { workIds, window: TASKS_WINDOW, limit: 200, ...(cursor && { cursor }) }
    const { items, next } = await ask('query', query)
    seen.push(...items.map(({ id }: { id: string }) => id))
    if (next === null) break
    cursor = next
    // Somebody makes, renames and deletes tasks in both stores, also where the reader is just now.
    const { store } = stores[page % 2]!
    // Page 3 changes the second store: `here[21]` is task 43, which is deleted, and `here[34]` is
    // task 69, which is renamed.
    const here = made.filter((_, at) => at % 2 === page % 2)
    const [gone, renamed] = [here[page * 7]!.id, here[page * 11 + 1]!.id]
    deleted.add(gone)
    save(
      store,
      [
        make(page % 2),
        { type: 'delete-task', id: gone },
        ...(deleted.has(renamed)
          ? []
          : [{ type: 'update-task', id: renamed, changes: { title: 'New' } } as const]),
      ],
      { viewer },
    )
  }
  // Tasks that existed throughout must be seen exactly once, renamed or not. A deleted or newly
  // made one may be seen or missed, depending on where the reader was.
  const kept = made.map(({ id }) => id).filter((id) => !deleted.has(id))
  const times = new Map<string, number>()
  for (const id of seen) times.set(id, (times.get(id) ?? 0) + 1)
  expect(kept.filter((id) => times.get(id) !== 1)).toEqual([])
  // Equal sizes mean that no ID came twice, which covers the deleted and new tasks as well.
  expect(seen).toHaveLength(times.size)
})
