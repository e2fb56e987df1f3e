/*
 * Asks the task and calendar brokers for things as a plugin would, by method name and loose
 * arguments, then checks the answers, the events that plugins hear and what the service holds
 * afterwards. The tests build on start(), which puts two Desks into two stores and opens both
 * plugins in one window, so that what one changes can be seen by the other. Revisions tie the
 * calls together: a change names the revision that it was based on, and null stands for something
 * that is not saved yet.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import { fixed, newEvent, newTask, state } from '@zarvo/content-engine/test/planning'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test, vi } from 'vitest'
import { newContentId } from '../content/index.ts'
import { openWindow } from '../content/testing/index.ts'
import { openPluginCalendar } from './calendar.ts'
import { openPluginTasks } from './tasks.ts'
import { openBrokers, TASKS_WINDOW } from './testing.ts'

/**
 * Gives the queries below one stretch of time. Within this module the name hides the browser's
 * global window.
 */
const window = TASKS_WINDOW

/** A plugin each for tasks and the calendar, in a person's own Desk and one of their team. */
async function start() {
  const { service, team } = serviceWithWorkspace()
  const [own, shared] = [newContentId(), newContentId()]
  service.saveElsewhere([{ type: 'create-work', id: own, title: 'Garden' }])
  const work = { type: 'create-work', id: shared, title: 'Team', teamspace: general } as const
  const asAna = { viewer: { accountId: ana, deviceId: 'laptop' } }
  save(team, [work], asAna)
  // The window opens after both Desks are saved, so it knows them from the start and no
  // announcement has to be followed first.
  const opened = await openBrokers(openWindow(service.bridge, journalInMemory()).navigation)
  const tasks = opened.run(openPluginTasks)
  const calendar = opened.run(openPluginCalendar)
  const makeTask = async (parentId: string, given = {}) => {
    const id = newContentId()
    const command = { type: 'create-task', id, parentId, task: newTask(given) }
    // Null says that nothing is saved under this id yet. The new task then stands at revision 1,
    // which is what the tests pass with their first change to it.
    expect(await tasks.ask('apply', parentId, [command], { [id]: null })).toEqual({
      status: 'saved',
    })
    return id
  }
  const titles = async (query: object) =>
    (await tasks.ask('query', { window, ...query })).items.map(
      ({ title }: { title: string }) => title,
    )
  return { ...opened, service, team, own, shared, tasks, calendar, makeTask, titles }
}

// The revision goes 1, 2, 3. The first plugin changes the labels at 1, which makes it 2. The
// second still names 1 and is refused, so it reads the task again, finds revision 2 and can save
// the title.
test('two plugins change the same task, and neither undoes what the other did', async () => {
  const { run, own, tasks, makeTask, titles } = await start()
  const other = run(openPluginTasks)
  const id = await makeTask(own, { title: 'Dig' })
  const change = (changes: object, revision: number) =>
    [own, [{ type: 'update-task', id, changes }], { [id]: revision }] as const
  // Making the task was announced as well. Emptying the list in place leaves the label change as
  // the one event that the exact comparison below can find.
  other.events.length = 0
  expect(await tasks.ask('apply', ...change({ labels: ['a'] }, 1))).toEqual({ status: 'saved' })
  expect(other.events).toEqual([{ type: 'changed' }])
  // A stale revision is an answer and no rejection: the plugin gets a status and a sentence to
  // show. The labels read afterwards are still those of the first plugin.
  expect(await other.ask('apply', ...change({ labels: ['b'] }, 1))).toEqual({
    status: 'needs-attention',
    message: expect.stringContaining('changed elsewhere'),
  })
  const [read] = (await other.ask('query', { workId: own, window })).items
  expect(read).toMatchObject({ labels: ['a'], revision: 2 })
  expect(await other.ask('apply', ...change({ title: 'Plant' }, 2))).toEqual({ status: 'saved' })
  expect(await titles({ workIds: [own] })).toEqual(['Plant'])
})

test('a page for a plugin from elsewhere fits one message, and the next goes on after it', async () => {
  const { run, own, makeTask } = await start()
  // A task has 20 labels of 60 characters, so 1,200 characters of labels. All 60 tasks come to
  // 72,000 and even 50 of them to 60,000, both more than the 57,344 checked below, so several
  // pages are needed.
  const labels = Array.from({ length: 20 }, (_, at) => `${at}`.padEnd(60, 'x'))
  for (let count = 0; count < 60; count++) await makeTask(own, { title: `Bed ${count}`, labels })
  const query = { workId: own, window }
  // A core plugin is not held to the size of a message. Its single answer gives the full list in
  // order, against which the pages are compared.
  const whole = await run(openPluginTasks, { core: true }).ask('query', query)
  expect(whole.items).toHaveLength(60)
  const { ask } = run(openPluginTasks)
  const seen: string[] = []
  let cursor: string | undefined
  do {
    // The first request leaves the cursor out altogether, since spreading undefined adds no key.
    const page = await ask('query', { ...query, ...(cursor && { cursor }) })
    expect(JSON.stringify(page).length).toBeLessThan(57_344)
    seen.push(...page.items.map(({ id }: { id: string }) => id))
    // The last page has null as its next value. That becomes undefined and ends the loop.
    cursor = page.next ?? undefined
  } while (cursor)
  // Equal lists show that no task is skipped or given twice where one page ends and the next
  // begins, and that the order is kept.
  expect(seen).toEqual(whole.items.map(({ id }: { id: string }) => id))
})

test('a task too large for any message is only given to the application’s own plugins', async () => {
  const { run, own, makeTask } = await start()
  // The text has 75,000 characters, more than the 57,344 of a message. The query names this one
  // task, so a smaller page cannot help: at a limit of 1 there is nothing left to halve and the
  // request fails.
  const id = await makeTask(own, { description: contentDocument('word '.repeat(15_000)) })
  const query = { workId: own, window, ids: [id], details: true }
  await expect(run(openPluginTasks).ask('query', query)).rejects.toThrow('too large to return')
  const { items } = await run(openPluginTasks, { core: true }).ask('query', query)
  expect(items).toHaveLength(1)
})

test('tasks stay in their store, and defaults are saved as they were read', async () => {
  const { tasks, own, shared, makeTask } = await start()
  const id = await makeTask(own)
  // The other Desk is in the team's store. The revision passed with the move is the right one, so
  // the refusal comes from the change of store and not from a stale revision.
  const move = [{ type: 'move-task', id, workId: shared }]
  await expect(tasks.ask('apply', own, move, { [id]: 1 })).rejects.toThrow('of one store')

  // Nothing was saved yet, so the personal entry has the built-in settings and the revision null.
  // That null has to be handed back with the first save.
  const [personal, ...others] = await tasks.ask('defaults')
  const settings = defaultTaskSettings(taskDefaultsId())
  expect([personal, others]).toEqual([
    {
      id: taskDefaultsId(),
      source: 'personal',
      name: '',
      editable: true,
      revision: null,
      settings,
    },
    [],
  ])
  const saveDefaults = (revision: unknown) =>
    tasks.ask('saveDefaults', personal.id, settings, revision)
  await expect(saveDefaults(-1)).rejects.toThrow('Choose the revision')
  // The first save with null makes revision 1. The second one still says that nothing is there, so
  // it is answered with needs-attention and the revision stays at 1.
  expect(await saveDefaults(null)).toEqual({ status: 'saved' })
  expect(await saveDefaults(null)).toMatchObject({ status: 'needs-attention' })
  expect((await tasks.ask('defaults'))[0].revision).toBe(1)
})

test('plugins know where the person is, and who can be given a task', async () => {
  const { navigation, content, own, shared, tasks, run } = await start()
  // The extra argument does no harm here, whereas a second argument to query is refused in the
  // last test.
  expect(await tasks.ask('context', 'anything')).toMatchObject({
    storeId: navigation.home?.storeId,
    accountId: 'account',
    owner: { name: 'Ana' },
    inbox: { title: 'General' },
  })
  tasks.events.length = 0
  await navigation.chooseWork(navigation.activeWorks.find(({ id }) => id === own)!)
  // The event may come some time after the choice of the Desk has settled, so the test waits for
  // it.
  await vi.waitFor(() => expect(tasks.events).toEqual([{ type: 'context' }]))

  // Ben has spaces around his name and cannot reach the Desk, while the other member has an empty
  // name and an email. The answer trims the one, shows the email for the other, and puts Ben last
  // although he is given first.
  const ben = { accountId: 'ben', name: ' Ben ', reaches: false }
  const offerAccess = vi.fn(async () => 'shared' as const)
  content.workspaces = {
    mentionable: async () => [ben, { accountId: 'gil', name: '', email: 'gil@a', reaches: true }],
    faces: async () => new Map([['ben', { name: 'Ben', image: 'ben.png' }]]),
    offerAccess,
    teamspaces: () => [],
  }
  const { ask } = run(openPluginTasks)
  expect(await ask('people', shared)).toEqual([
    { accountId: 'account', name: 'Ana', reaches: true, you: true },
    { accountId: 'gil', name: 'gil@a', reaches: true },
    { accountId: 'ben', name: 'Ben', image: 'ben.png', reaches: false },
  ])
  // Somebody who reaches the Desk already is answered with readable, without a call to the
  // workspace. For Ben the workspace is asked, and it is handed the member just as mentionable
  // gave him, spaces included.
  expect(await ask('offerAccess', shared, 'gil')).toBe('readable')
  expect(await ask('offerAccess', shared, 'ben')).toBe('shared')
  expect(offerAccess).toHaveBeenCalledWith(shared, ben)
  await ask('openWork', own)
  expect(content.chooseWork).toHaveBeenCalledOnce()
})

test('an event plans a team’s task, which is saved where it belongs', async () => {
  const { team, own, shared, tasks, calendar, navigation, content } = await start()
  const stateId = state('todo', general.id)
  const sourceId = newContentId()
  const deadline = { date: '2027-01-04' }
  const recurrence = { timing: 'all-day', timeZone: 'UTC', anchor: 'deadline' }
  // A daily series is made from a task with a deadline on 4 January. Further days of it appear in
  // the query without being saved as tasks of their own.
  const repeated = [
    { type: 'create-task', id: sourceId, parentId: shared, task: newTask({ stateId, deadline }) },
    {
      type: 'create-task-series',
      id: newContentId(),
      sourceId,
      recurrence,
      schedule: fixed('2027-01-04', 'FREQ=DAILY'),
    },
  ]
  expect(await tasks.ask('apply', shared, repeated, {})).toEqual({ status: 'saved' })
  const days = await tasks.ask('query', { workId: shared, window })
  // The third item is such a day: it has an id and an occurrence, but its revision is null until
  // something materializes it.
  const { id: taskId, revision, occurrence } = days.items[2]
  expect(revision).toBeNull()

  const id = newContentId()
  // The store named here is made up. It must count for nothing, because the broker looks the store
  // up by the Desk of the task.
  const planned = [{ taskId, workId: shared, storeId: newContentId() }]
  const event = newEvent({ title: 'Garden day', tasks: planned })
  // The command takes the occurrence without its successorId, so that part of what was read is
  // left out.
  const { successorId: _, ...key } = occurrence
  // One request, two stores: the event belongs to the person's own Desk, while the task has to be
  // saved in the team's store before the event can plan it.
  const commands = [
    { type: 'create-calendar-event', id, parentId: own, event },
    { type: 'materialize-task', id: taskId, occurrence: key },
  ]
  // Neither of them is saved yet. The null of the task goes with its command to the team's store,
  // that of the event stays with the event.
  const revisions = { [id]: null, [taskId]: null }
  expect(await calendar.ask('apply', own, commands, revisions)).toEqual({ status: 'saved' })
  expect(content.nudgeCalendarSync).toHaveBeenCalledTimes(2)
  const { items } = await calendar.ask('query', { workIds: 'all', window })
  // The event now names the team's real store, and the title of the task is read from there.
  expect(items).toMatchObject([
    { id, tasks: [{ taskId, storeId: team.identity.storeId, title: 'Task' }] },
  ])
  // Revision 1 instead of null shows that the day has become a saved task in the team's Desk.
  expect((await tasks.ask('query', { workId: shared, window, ids: [taskId] })).items).toMatchObject(
    [{ id: taskId, revision: 1 }],
  )

  // The person's note on it is made once, however many ask for it.
  const target = { workId: own, resourceId: id }
  // Both requests start before either has an answer. They must end up with the same note instead
  // of making one each.
  const [note, same] = await Promise.all([
    calendar.ask('note', target),
    calendar.ask('note', target),
  ])
  expect(note).toBe(same)
  const { baseId } = await calendar.ask('journal')
  // This goes the other way, from the note back to its event. The note starts out with the title
  // of the event.
  expect(await calendar.ask('noteEvent', note)).toEqual({
    resourceId: id,
    date: '2027-01-04',
    baseId,
    mine: true,
    note: { title: 'Garden day' },
  })
  await calendar.ask('renameNote', note, 'Planting')
  expect(navigation.resourceTitle(note)).toBe('Planting')
  // Asked for by its event, the note that exists is opened, even though its title is no longer
  // that of the event.
  await calendar.ask('openNote', target)
  expect(navigation.selectedId).toBe(note)
})

test('plugins are told why they cannot have what they ask for', async () => {
  const { tasks, calendar, own } = await start()
  // This id is well formed but belongs to nothing, so the rows with it get past the check of
  // identities and fail at the lookup.
  const gone = newContentId()
  const create = { type: 'create-work', id: gone, title: 'x' }
  const materialize = { type: 'materialize-task', id: gone }
  const defaults = { type: 'set-task-defaults', id: gone }
  const event = { workId: own, resourceId: 'a' }
  // A row holds the plugin, the method, its arguments and a part of the expected sentence. Some
  // values lie just past a limit, such as 201 for a page of at most 200 or a title of 241
  // characters. The name toString is there because objects inherit it: it must not pass for a
  // method.
  for (const [plugin, method, args, sentence] of [
    [tasks, 'query', [{ window }, 1], 'Unsupported task request.'],
    [tasks, 'toString', [], 'Unsupported task request.'],
    [tasks, 'query', ['all'], 'Choose a task query.'],
    [tasks, 'query', [{ window }], 'Choose a Desk.'],
    [tasks, 'query', [{ workId: gone, window }], 'This Desk’s tasks are unavailable.'],
    [tasks, 'query', [{ workId: own, window, limit: 201 }], 'Page sizes are 1–200.'],
    [tasks, 'apply', [gone, [], {}], 'This Desk’s tasks are unavailable.'],
    [tasks, 'apply', [own, [], {}], 'task commands only'],
    [tasks, 'apply', [own, [create], {}], 'task commands only'],
    [tasks, 'apply', [own, [defaults], {}], 'Save task defaults with saveDefaults.'],
    [tasks, 'apply', [own, [{ type: 'delete-task', id: 'a' }], {}], 'opaque UUIDs'],
    [tasks, 'saveDefaults', [gone, {}, null], 'These task defaults are unavailable.'],
    [tasks, 'people', [gone], 'This Desk is unavailable.'],
    [tasks, 'offerAccess', [own, 'ben'], 'Only members of the workspace'],
    [calendar, 'apply', [own, [materialize], {}], 'calendar commands only'],
    [calendar, 'query', [{ workId: gone, window }], 'This Desk’s calendar is unavailable.'],
    [calendar, 'note', ['a'], 'Name the event.'],
    [calendar, 'note', [{ ...event, resourceId: 'a b' }], 'Name the event.'],
    [calendar, 'note', [{ ...event, date: '2027-1-4' }], 'An event’s day is YYYY-MM-DD.'],
    [calendar, 'note', [{ ...event, title: 'x'.repeat(241) }], 'at most 240 characters'],
    [calendar, 'noteEvent', ['a'.repeat(65)], 'Unsupported calendar request.'],
    [calendar, 'renameNote', [gone, ' '], 'Unsupported calendar request.'],
    [calendar, 'renameNote', [own, 'Garden'], 'This is no event’s note.'],
  ] as const) {
    const asked = plugin.ask(method, ...args)
    // The text beside the promise names the row in the report, as all rows share this one
    // assertion.
    await expect(asked, `${method} ${JSON.stringify(args)}`).rejects.toThrow(sentence)
  }
  // After disposal even context, which was answered before, is refused.
  tasks.dispose()
  await expect(tasks.ask('context')).rejects.toThrow('Plugin runtime has been revoked.')
})
