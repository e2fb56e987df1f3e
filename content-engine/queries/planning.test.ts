/*
 * Checks lists of tasks and of calendar events against stores in memory. The first group works on
 * one Desk, made anew for each test, and covers sorting, cursors, filters, overdue tasks and
 * series that repeat often. The second sets up a personal store and a workspace's store and asks
 * both through `contentRequest`, to see that their items merge into one list and that an event
 * finds tasks in another store.
 */
import { randomUUID } from 'node:crypto'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { TaskQuery } from '@zarvo/contracts/daemon/content/task-query'
import { beforeEach, describe, expect, test } from 'vitest'
import { contentRequest } from '../index.ts'
import { fixed, newEvent, newTask, planning, type Planning, state } from '../test/planning.ts'
import { contentServiceInMemory, save } from '../testing.ts'

let desk: Planning
beforeEach(() => {
  desk = planning()
})

/**
 * The window that most lists here ask for, with `titles` reading what a query gives in the order
 * given.
 */
const january = ['2027-01-01', '2027-02-01'] as const
const titles = (given: Partial<TaskQuery>) =>
  desk.tasks(...january, given).items.map(({ title }) => title)

describe('a list of tasks', () => {
  test('is sorted either way, with those that lack the value at the end', () => {
    // Each task lacks something: "b" has no deadline and "c" is given no priority, so each has to
    // come last under that key.
    desk.task({ title: 'b', priority: 1 })
    desk.task({ title: 'Á', priority: 4, deadline: { date: '2027-01-05' } })
    const evening = { dateTime: '2027-01-03T20:00', timeZone: 'UTC' }
    desk.task({ title: 'c', deadline: evening })
    const sorted = (key: 'deadline' | 'priority' | 'title', direction: 'asc' | 'desc') =>
      titles({ sort: { key, direction } })
    expect(sorted('deadline', 'asc')).toEqual(['c', 'Á', 'b'])
    // Only the tasks with a deadline change places; "b" stays at the end, which a plain reversal
    // of the ascending list would break.
    expect(sorted('deadline', 'desc')).toEqual(['Á', 'c', 'b'])
    // Ascending puts priority 4 ahead of 1, so this key doesn't follow the plain numbers.
    expect(sorted('priority', 'asc')).toEqual(['Á', 'b', 'c'])
    // By its character code "Á" would come after "c"; it comes first only when accents are left
    // out of the comparison.
    expect(sorted('title', 'asc')).toEqual(['Á', 'b', 'c'])
  })

  test('goes on after a task that is gone, and through equal values', () => {
    // Seven tasks made alike have equal sort values, so only their ids decide the order, and pages
    // of two end in the middle of such a run.
    const ids = Array.from({ length: 7 }, () => desk.task())
    const seen: string[] = []
    let cursor: string | undefined
    do {
      const page = desk.tasks(...january, { limit: 2, ...(cursor && { cursor }) })
      seen.push(...page.items.map(({ id }) => id))
      const last = page.items.at(-1)
      // Deletes the very task that the cursor was made from, so the next page has to start from
      // the place held in the cursor and not from a row.
      if (last) desk.save({ type: 'delete-task', id: last.id })
      cursor = page.next ?? undefined
    } while (cursor)
    expect(seen).toEqual(ids.toSorted())
    // A cursor that holds no place is refused and not taken for the start of the list.
    expect(() => desk.tasks(...january, { cursor: 'nonsense' })).toThrow()
  })

  test('leaves out what its filters name otherwise', () => {
    // Starts from the settings in use and replaces only `fields`, so everything else in them stays
    // as it was. They are saved before the tasks that fill in these fields.
    const { settings: used, definitions } = desk.tasks(...january)
    const settings = {
      ...definitions[used[0]!.definition]!,
      fields: [
        { id: 'size', name: 'Size', type: 'number' as const },
        { id: 'day', name: 'Day', type: 'date' as const },
        { id: 'place', name: 'Place', type: 'text' as const },
        {
          id: 'areas',
          name: 'Areas',
          type: 'multi-select' as const,
          options: [{ id: 'home', name: 'Home' }],
        },
      ],
    }
    desk.save({ type: 'set-task-settings', id: randomUUID(), workId: desk.deskId, settings })
    desk.task({
      title: 'Café',
      labels: ['food'],
      fields: { size: 3, areas: ['home'], place: 'São Paulo' },
    })
    const description = contentDocument('Água e pão')
    desk.task({ title: 'Shop', description, priority: 2, fields: { day: '2027-01-05' } })
    desk.task({ title: 'Old', stateId: state('done') })
    // Each case pairs one filter with the titles it leaves. One matching label is enough, `lt` 3
    // leaves out a size of exactly 3, and "PAO agua" finds "Água e pão" whatever the case, accents
    // or order of words. An operator that doesn't suit a field, such as `gt` on a choice of
    // several, matches nothing instead of failing.
    const cases: [Partial<TaskQuery>, string[]][] = [
      [{ categories: ['todo'] }, ['Café', 'Shop']],
      [{ stateIds: [state('done')] }, ['Old']],
      [{ labels: ['food', 'other'] }, ['Café']],
      [{ priorities: [2] }, ['Shop']],
      [{ assignee: 'self' }, []],
      [{ text: 'PAO agua' }, ['Shop']],
      [{ text: 'cafe' }, ['Café']],
      [{ fields: [{ fieldId: 'size', op: 'gt', value: 2 }] }, ['Café']],
      [{ fields: [{ fieldId: 'size', op: 'lt', value: 3 }] }, []],
      [{ fields: [{ fieldId: 'day', op: 'lt', value: '2027-01-06' }] }, ['Shop']],
      [{ fields: [{ fieldId: 'areas', op: 'eq', value: 'home' }] }, ['Café']],
      [{ fields: [{ fieldId: 'areas', op: 'gt', value: 'home' }] }, []],
      [{ fields: [{ fieldId: 'place', op: 'contains', value: 'sao p' }] }, ['Café']],
      [{ fields: [{ fieldId: 'place', op: 'contains', value: 'Rio' }] }, []],
      [{ fields: [{ fieldId: 'size', op: 'unset' }] }, ['Old', 'Shop']],
    ]
    const sort = { key: 'title', direction: 'asc' } as const
    for (const [given, expected] of cases) {
      // The filter is passed as the message, since a failure inside the loop wouldn't tell which
      // case it was.
      expect(titles({ sort, ...given }), JSON.stringify(given)).toEqual(expected)
    }
  })

  test('tells what is overdue, and details only of those that are named', () => {
    const late = desk.task({ deadline: { date: '2027-01-02' } })
    const soon = desk.task({ deadline: { dateTime: '2027-01-04T13:00', timeZone: 'UTC' } })
    // Has the same deadline as `late`, so only its state can keep it from being overdue.
    const done = desk.task({ deadline: { date: '2027-01-02' }, stateId: state('done') })
    const overdue = () =>
      desk
        .tasks(...january)
        .items.filter((item) => item.overdue)
        .map(({ id }) => id)
    expect(overdue()).toEqual([late])
    // One minute past the deadline of `soon`, which wasn't overdue at the first look; nothing is
    // saved in between, so time alone changes the answer.
    desk.wait('2027-01-04T13:01:00Z')
    expect(overdue()).toEqual([late, soon])
    const { items } = desk.tasks(...january, { ids: [done], details: true })
    expect(items).toMatchObject([{ id: done, description: contentDocument() }])
    expect(desk.tasks(...january).items[0]).not.toHaveProperty('description')
  })

  test('lists what repeats often over a long time, or fails rather than give a part of it', () => {
    // Saves a task and makes a series of it, giving "saved" or the text of the refusal. A start of
    // ten characters is a bare date and makes an all-day series; a longer one has a time.
    const repeat = (dtstart: string, rrule: string) => {
      const isDay = dtstart.length === 10
      const deadline = isDay ? { date: dtstart } : { dateTime: dtstart, timeZone: 'UTC' }
      const timing = isDay ? 'all-day' : 'timed'
      const sourceId = desk.task({ deadline })
      return desk.refusal({
        type: 'create-task-series',
        id: randomUUID(),
        sourceId,
        recurrence: { timing, timeZone: 'UTC', anchor: 'deadline' },
        schedule: fixed(dtstart, rrule),
      })
    }
    for (let n = 0; n < 13; n++) expect(repeat('2026-01-01', 'FREQ=DAILY')).toBe('saved')
    expect(repeat('2026-01-01T00:00', 'FREQ=HOURLY')).toBe('saved')
    // These are 399 days: 13 daily series give 5,187 occurrences and the hourly one 9,576, far
    // more than the 200 asked for.
    const year = () => desk.tasks('2026-01-01', '2027-02-04', { limit: 200 })
    expect(year().items).toHaveLength(200)
    expect(repeat('2026-01-01T00:00', 'FREQ=SECONDLY')).toContain('This repeats too often.')
    // Can be saved, unlike the series for every second, but March alone holds 31 × 1,440 = 44,640
    // occurrences. The list then fails as a whole, although it was asked for only 200 tasks.
    expect(repeat('2026-01-01T00:00', 'FREQ=MINUTELY;BYMONTH=3')).toBe('saved')
    expect(year).toThrow('This repeats too often to be shown')
  })
})

describe('across stores', () => {
  const accountId = `account__${'1'.repeat(26)}`
  const general = { id: `teamspace__${'2'.repeat(26)}`, policyId: randomUUID() }
  const viewer = { accountId }

  /** A personal store and a workspace's, with a Desk in each. */
  function twoStores() {
    const workspaceId = `workspace__${'3'.repeat(26)}`
    const team = {
      kind: 'workspace',
      storeId: randomUUID(),
      role: 'origin',
      workspaceId,
      general,
    } as const
    const { stores } = contentServiceInMemory({ viewer, workspaces: [team] })
    return stores.all().map((store) => {
      const isTeam = store.identity.kind === 'workspace'
      const teamspaces = { [general.id]: 'member' } as const
      // Makes the viewer a member of the workspace and its teamspace first, as the Desk is then
      // saved in their name and under that teamspace.
      if (isTeam) store.keepPeople([{ accountId, role: 'member', teamspaces }])
      const workId = randomUUID()
      const work = { type: 'create-work', id: workId, title: 'Desk' } as const
      save(store, [isTeam ? { ...work, teamspace: general } : work], { viewer })
      const stateId = state('todo', isTeam ? general.id : undefined)
      return { stores, store, storeId: store.identity.storeId, workId, stateId }
    })
  }

  const window = { from: '2027-01-01T00:00:00.000Z', to: '2027-02-01T00:00:00.000Z' }

  test('one list goes through all of them, page by page', () => {
    const held = twoStores()
    const { stores } = held[0]!
    for (const [index, { store, workId, stateId }] of held.entries()) {
      for (const day of [1, 2, 3]) {
        // The stores take turns by day: 12, 14 and 16 in the first, 13, 15 and 17 in the second.
        // Putting one store's items after the other's would fail the check below.
        const date = `2027-01-${10 + 2 * day + index}`
        const task = newTask({ title: date, deadline: { date }, stateId })
        const event = newEvent({ title: date, start: { date }, end: { date: '2027-01-30' } })
        const id = () => randomUUID()
        save(store, [{ type: 'create-task', id: id(), parentId: workId, task }], { viewer })
        save(store, [{ type: 'create-calendar-event', id: id(), parentId: workId, event }], {
          viewer,
        })
      }
    }
    for (const method of ['tasks-across', 'calendar-across'] as const) {
      const seen: string[] = []
      let cursor: string | undefined
      do {
        // One cursor stands for the whole list, so it goes with the first query alone and still
        // has to move every store on.
        const queries = held.map(({ storeId }, index) => ({
          storeId,
          workIds: 'all' as const,
          window,
          limit: 4,
          ...(index === 0 && cursor && { cursor }),
        }))
        const page = contentRequest(stores, { method, queries }, viewer)
        seen.push(...page.items.map(({ title }) => title))
        expect(page.owners).toHaveLength(2)
        cursor = page.next ?? undefined
      } while (cursor)
      expect(seen).toEqual([12, 13, 14, 15, 16, 17].map((day) => `2027-01-${day}`))
    }
  })

  test('an event shows the tasks that it plans as they are now, wherever they are', () => {
    const held = twoStores()
    const [personal, team] = [held[0]!, held[1]!]
    const taskId = randomUUID()
    const task = newTask({ title: 'Draft', stateId: team.stateId })
    save(team.store, [{ type: 'create-task', id: taskId, parentId: team.workId, task }], { viewer })
    // Holds only ids, so the title and category expected below have to be looked up.
    const planned = { taskId, workId: team.workId, storeId: team.storeId }
    const event = newEvent({ tasks: [planned] })
    const id = randomUUID()
    const create = { type: 'create-calendar-event', id, parentId: personal.workId, event } as const
    save(personal.store, [create], { viewer })
    // Renamed after the event was saved, so a title copied at that time would still be "Draft".
    save(team.store, [{ type: 'rename', id: taskId, title: 'Final' }], { viewer })
    // Names the personal store alone, though the task lies in the workspace's store.
    const query = { storeId: personal.storeId, workIds: 'all' as const, window }
    const { items } = contentRequest(personal.stores, { method: 'calendar', query }, viewer)
    expect(items[0]!.tasks).toEqual([{ ...planned, title: 'Final', category: 'todo' }])
  })
})
