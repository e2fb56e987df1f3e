/*
 * Checks when the window asks the service again and when it shares or keeps an answer, for tasks
 * and relations, and how a query is split among stores. Most tests open a window with two Desks
 * over a service in memory, whose bridge is spied on so that requests can be counted. Changes come
 * in by three ways: the store's own `invalidate`, a save elsewhere that the window follows, and
 * the window's own `apply`. The tests on several stores need no window and call the functions
 * directly.
 */
import type { RelationsQuery } from '@zarvo/contracts/daemon/content/content-queries'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import type { ContentOwnerScope } from '@zarvo/contracts/daemon/content/task-query'
import { newTask } from '@zarvo/content-engine/test/planning'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { newContentId } from '../navigation/index.ts'
import { openWindow } from '../testing/index.ts'
import {
  acrossStores,
  followQueries,
  followRelations,
  ownerGroups,
  useRelationsStore,
  useTasksStore,
} from './index.ts'

/**
 * Shared by the queries, since answers are kept by the query's JSON: another range would be
 * another question.
 */
const WINDOW = { from: '2027-01-01T00:00:00Z', to: '2027-02-01T00:00:00Z' }

/** A window with two Desks, over a service whose requests the test can count. */
async function start() {
  const service = contentServiceInMemory()
  const request = vi.spyOn(service.bridge, 'request')
  const { navigation } = openWindow(service.bridge, journalInMemory())
  // Comes after `openWindow`, as it takes the stores that the window's Pinia holds, and ends with
  // the test, so that no listener outlives it.
  onTestFinished(followQueries(navigation))
  const [garden, house] = [newContentId(), newContentId()]
  // Saved before `initialize`, so that the window knows both Desks from the start.
  service.saveElsewhere([
    { type: 'create-work', id: garden, title: 'Garden' },
    { type: 'create-work', id: house, title: 'House' },
  ])
  await navigation.initialize()

  const tasks = useTasksStore()
  const { storeId } = service.store.identity
  return {
    service,
    navigation,
    tasks,
    storeId,
    garden,
    house,
    asked: (method: ContentRequest['method']) =>
      request.mock.calls.filter(([asking]) => asking.method === method).length,
    async titles(workIds: ContentOwnerScope): Promise<string[]> {
      // A new object each time, yet the same question, because equal fields in equal order give
      // equal JSON.
      const query = { storeId, workIds, window: WINDOW }
      const { items } = await tasks.query(navigation.bridge, query)
      return items.map(({ title }) => title)
    },
    /** Another window saves something, and this one hears of it. */
    async elsewhere(...commands: ContentCommand[]): Promise<void> {
      // Saving alone would leave the window unaware; `follow` is what sets off the listeners of
      // `followQueries`.
      await navigation.follow(service.saveElsewhere(commands))
    },
  }
}

const task = (parentId: string, title: string, id = newContentId()): ContentCommand => ({
  type: 'create-task',
  id,
  parentId,
  task: newTask({ title }),
})

describe('tasks', () => {
  test('are read once for all who ask the same, until one of their Desks changes', async () => {
    const { titles, tasks, garden, house, asked } = await start()
    // The second call joins the first one's request, and the third finds the answer kept: one
    // request for three.
    await Promise.all([titles([garden]), titles([garden])])
    await titles([garden])
    expect(asked('tasks')).toBe(1)
    // A change of House leaves Garden's answer standing, so the count stays at 1.
    tasks.invalidate([house, house])
    await titles([garden])
    expect(asked('tasks')).toBe(1)
    await titles('all')
    // An answer about all Desks is stale after any change, so 'all' is asked twice: requests 2 and
    // 3.
    tasks.invalidate([house])
    await titles('all')
    expect(asked('tasks')).toBe(3)

    const heard = vi.fn()
    tasks.onChange(heard)
    tasks.invalidate([])
    tasks.invalidate([house, garden, house])
    tasks.invalidateAll()
    // The empty list tells nobody, the doubled House counts once, and `invalidateAll` makes one
    // more call, whose length is left open.
    expect(heard.mock.calls.map(([works]) => works.length)).toEqual([2, expect.any(Number)])
    await titles([garden])
    expect(asked('tasks')).toBe(4)
  })

  test('that were read before a change never hide it', async () => {
    const { service, tasks, titles, garden, asked } = await start()
    const release = service.hold('tasks')
    const early = titles([garden])
    // Not followed, so the window learns of the task only by the `invalidate` below.
    service.saveElsewhere([task(garden, 'Dig')])
    tasks.invalidate([garden])
    const releaseSecond = service.hold('tasks')
    // The early request was asked for before the change, so this call may not join it and takes
    // its place among the running ones.
    const late = titles([garden])
    release()
    // The early caller still gets its own answer, but that is not kept, nor does its end remove
    // the newer request.
    expect(await early).toEqual([])
    // The newer request still runs, and whoever comes now joins it.
    const joined = titles([garden])
    releaseSecond()
    expect([await late, await joined]).toEqual([['Dig'], ['Dig']])
    expect(asked('tasks')).toBe(2)
  })

  test('are asked again after a request that failed', async () => {
    const { service, titles, garden } = await start()
    service.fail('tasks', 'The disk is away.')
    await expect(titles([garden])).rejects.toThrow('The disk is away.')
    // The failed request was neither kept nor left running, so the same question goes out again.
    expect(await titles([garden])).toEqual([])
  })

  test('show what others make, move and archive, in each Desk that it concerns', async () => {
    const { navigation, titles, elsewhere, garden, house } = await start()
    const dig = newContentId()
    const shown = () => Promise.all([titles([garden]), titles([house]), titles('all')])
    // Fills the kept answers, so that each later step has something stale to replace.
    await shown()
    await elsewhere(task(garden, 'Dig', dig))
    expect(await shown()).toEqual([['Dig'], [], ['Dig']])
    // The followed task names only House by now. Garden is found through the kept answer that
    // still lists the task; otherwise it would go on showing 'Dig'.
    await elsewhere({ type: 'move-task', id: dig, workId: house })
    expect(await shown()).toEqual([[], ['Dig'], ['Dig']])
    await elsewhere({ type: 'archive-work', id: house })
    expect(await titles('all')).toEqual([])
    // This is the window's own save, where the archiving before it came from elsewhere.
    await navigation.apply([{ type: 'restore-work', id: house }])
    expect(await titles('all')).toEqual(['Dig'])
  })

  test('follow the defaults that another window saved', async () => {
    const { navigation, tasks, storeId, elsewhere, garden } = await start()
    await elsewhere(task(garden, 'Dig'))
    const id = taskDefaultsId()
    const settings = defaultTaskSettings(id)
    const names = async () => {
      const query = { storeId, workIds: [garden], window: WINDOW }
      const { definitions } = await tasks.query(navigation.bridge, query)
      return Object.values(definitions).map(({ workflows }) => workflows[0]?.name)
    }
    // Also keeps the answer with the old name. Defaults have no parent, so every Desk's answer has
    // to become stale for the new name to show.
    expect(await names()).toEqual(['Default'])
    const [workflow] = settings.workflows
    const renamed = { ...settings, workflows: [{ ...workflow!, name: 'Ours' }] }
    await elsewhere({ type: 'set-task-defaults', id, settings: renamed })
    expect(await names()).toEqual(['Ours'])
  })
})

describe('a query about Desks of several stores', () => {
  const works = [
    { id: 'a1', homeStoreId: 'a' },
    { id: 'b1', homeStoreId: 'b' },
    { id: 'a2', homeStoreId: 'a' },
  ]
  const unavailable = () => new Error('unavailable')
  // No Desk here lives in 'home', so that store can only turn up when all are asked for.
  const groups = (input: object) => ownerGroups(works, 'home', input, unavailable)

  test('goes to each store once, which all go on from one place', () => {
    const named = groups({ workIds: ['a1', 'b1', 'a1', 'a2'] })
    const query = { window: WINDOW, cursor: 'next' }
    // The repeated a1 is dropped and the Desks are gathered by store, so a2 comes before b1. Only
    // the first part carries the cursor.
    expect(acrossStores(named, query)).toEqual({
      ...query,
      storeId: 'a',
      workIds: ['a1', 'a2', 'b1'],
      stores: [
        { ...query, storeId: 'a', workIds: ['a1', 'a2'] },
        { window: WINDOW, storeId: 'b', workIds: ['b1'] },
      ],
    })
    // With a single store there is no `stores` list, and the query keeps its cursor itself.
    expect(acrossStores(groups({ workId: 'b1' }), query)).toEqual({
      ...query,
      storeId: 'b',
      workIds: ['b1'],
    })
    // The home store comes first, then the Desks' stores a, b, a, of which the second a is
    // dropped.
    const all = groups({ workIds: 'all' })
    expect(all.map(({ storeId, workIds }) => [storeId, workIds])).toEqual([
      ['home', 'all'],
      ['a', 'all'],
      ['b', 'all'],
    ])
  })

  // The form of the input is checked before the Desks are: 7 is well formed as one Desk, but none
  // that is held. A single unknown Desk refuses the whole query.
  test('names Desks that the window holds', () => {
    for (const [input, sentence] of [
      [{}, 'Choose a Desk.'],
      [{ workIds: [] }, 'Choose a Desk.'],
      [{ workIds: 'a1' }, 'Choose a Desk.'],
      [{ workId: 'a1', workIds: ['a1'] }, 'Choose a Desk.'],
      [{ workId: 'a1', workIds: 'all' }, 'Choose a Desk.'],
      [{ workId: 7 }, 'unavailable'],
      [{ workIds: ['a1', 'gone'] }, 'unavailable'],
    ] as const) {
      expect(() => groups(input), JSON.stringify(input)).toThrow(sentence)
    }
    // Without a home store and without Desks there is no store to ask.
    expect(() => ownerGroups([], undefined, { workIds: 'all' }, unavailable)).toThrow('unavailable')
  })
})

describe('relations', () => {
  // Faked before `followRelations` runs, so that its delay is moved by the test alone.
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  test('are read anew at once, but only now and then while somebody types', async () => {
    const { navigation, garden } = await start()
    const relations = useRelationsStore()
    onTestFinished(followRelations(navigation))
    const heard = vi.fn()
    relations.onChange(heard)
    const type = (text: string) =>
      navigation.apply([{ type: 'set-overview', id: garden, overview: contentDocument(text) }])
    await type('Peas')
    vi.advanceTimersByTime(1000)
    await type('Peas climb')
    expect(heard).not.toHaveBeenCalled()
    // 1000 and 500 make the 1500 ms since the first edit. The second edit did not put the reading
    // off.
    vi.advanceTimersByTime(500)
    expect(heard).toHaveBeenCalledTimes(1)
    await type('Peas climb high')
    // A rename is more than an edit of text, so it is told at once and cancels the wait that the
    // third edit began. That is why 5000 ms later the count is still 2.
    await navigation.apply([{ type: 'rename', id: garden, title: 'Beds' }])
    expect(heard).toHaveBeenCalledTimes(2)
    vi.advanceTimersByTime(5000)
    expect(heard).toHaveBeenCalledTimes(2)
  })

  test('hide one that is being removed, until they are read again', async () => {
    const { service, navigation, storeId, garden, house } = await start()
    const relations = useRelationsStore()
    const id = newContentId()
    const at = (resourceId: string) => ({ storeId, resourceId })
    const ends = { subject: at(garden), object: at(house) }
    service.saveElsewhere([{ type: 'add-relation', id, predicate: 'about', ...ends }])
    const query: RelationsQuery = { ref: at(garden), direction: 'all' }
    const read = async () => (await relations.list(navigation.bridge, query)).items.length
    expect(await read()).toBe(1)
    // The service still holds the relation, so the 0 below can only come from the kept answer.
    relations.removeOptimistic(id)
    expect([await read(), relations.cached(query)?.items]).toEqual([0, []])
    relations.invalidate()
    // `cached` has to be looked at first, since `read` fills it again. The relation is back
    // because it was never removed in the service.
    expect([relations.cached(query), await read()]).toEqual([undefined, 1])
  })
})
