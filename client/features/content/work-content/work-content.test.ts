/*
 * Runs the work-content services against a content service in memory, with two made-up plugins
 * whose openView is a mock. One test follows a Desk's items from the offered entries to the view
 * that opens them; the other follows a plugin's search result until it is a record of the Desk.
 * Both call start() first, which saves the items, initializes the navigation and returns the ids,
 * so the tests share no state.
 */
import { randomUUID } from 'node:crypto'
import { newTask } from '@zarvo/content-engine/test/planning'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import type { PluginContributions } from '@zarvo/plugin-sdk/manifest/types'
import { expect, test, vi } from 'vitest'
import { openWindow } from '../testing/index.ts'
import type { ContentPlugins, PluginMentions } from './content-plugins.ts'
import { createWorkContentServices } from './index.ts'

const icon = { path: 'M4 4h16v16h-16z' }
const ISSUE = 'plugin:acme.issues/issue' as const

/** A Desk with a task, and plugins that show tasks and keep issues which lie elsewhere. */
async function start() {
  const schema = {
    type: 'object',
    required: ['name'],
    additionalProperties: false,
    properties: { name: { type: 'string' }, number: { type: 'integer' } },
  }
  // The record has no title field of its own: its title 'Slugs' is taken from the field 'name'.
  const recordTypes = [{ kind: ISSUE, titleField: 'name', searchFields: [], schema }]
  const declarations = () => ({ recordTypes, predicates: [] })
  const service = contentServiceInMemory({ services: { declarations } })
  const { navigation } = openWindow(service.bridge, journalInMemory())
  const [desk, task, subtask, issue] = Array.from({ length: 4 }, () => randomUUID())
  // Saved before the navigation is initialized, so the window finds the Desk and its items when it
  // starts.
  service.saveElsewhere([
    { type: 'create-work', id: desk!, title: 'Garden' },
    { type: 'create-task', id: task!, parentId: desk!, task: newTask({ title: 'Dig' }) },
    { type: 'create-task', id: subtask!, parentId: task!, task: newTask({ title: 'North' }) },
    {
      type: 'create-record',
      id: issue!,
      parentId: desk!,
      kind: ISSUE,
      fields: { name: 'Slugs', number: 7 },
    },
  ])
  await navigation.initialize()

  // The two plugins take different ways to a view. Tasks are shown by a view type that lists the
  // source 'tasks', while issues name the view 'issue' in their own resource type.
  const contributions = [
    {
      id: 'zarvo.tasks',
      contributes: {
        resources: [{ type: 'task', builtin: 'task', title: 'Tasks', icon, mention: true }],
        viewTypes: [{ items: { source: 'tasks', view: 'one' } }],
      },
    },
    {
      id: 'acme.issues',
      contributes: {
        resources: [{ type: 'issue', title: 'Issues', icon, mention: true, view: 'issue' }],
      },
    },
  ] as unknown as { id: string; contributes: PluginContributions }[]
  // The first result has the number 7 of the saved issue but a longer name; the second, number 8,
  // matches nothing in the Desk.
  const found: PluginMentions = {
    plugin: 'Issues',
    kind: ISSUE,
    icon,
    titleField: 'name',
    results: [
      { title: 'Slugs everywhere', fields: { name: 'Slugs everywhere', number: 7 } },
      { title: 'Snails', fields: { name: 'Snails', number: 8 } },
    ],
  }
  const openView = vi.fn<ContentPlugins['openView']>(async () => {})
  const work = createWorkContentServices(navigation, () => ({
    enabled: () => contributions,
    openView,
    // Answers the same whatever is asked: one answer with results, and one without any that
    // carries a notice.
    searchMentions: async () => [found, { ...found, results: [], notice: 'Offline' }],
  }))
  return { navigation, work, openView, desk: desk!, task: task!, issue: issue! }
}

test('a Desk offers what plugins keep in it, and they show it', async () => {
  const { work, openView, desk, task, issue } = await start()
  // Drops the Desk's own group of notes and files, leaving what the plugins contribute.
  const offered = async (query?: string) =>
    (await work.entries(desk, query)).flatMap(({ group, path }) =>
      group === 'Notes & Files' ? [] : [`${group}: ${path}`],
    )
  // Sorted, so the order of the groups doesn't count. The subtask shows the path made from its
  // parent's title.
  expect((await offered()).toSorted()).toEqual(['Issues: Slugs', 'Tasks: Dig', 'Tasks: Dig/North'])
  expect(await offered('slug')).toEqual(['Issues: Slugs'])

  await work.open(task)
  await work.open(issue)
  // The slot takes the path that reads nothing: title and Desk come from this call.
  await work.openItem({ id: task, kind: 'task', title: 'Dig', workId: desk, slot: '2027-01-04' })
  const state = { workId: desk, taskId: task }
  // The third call repeats the key of the first, though its state has a slot as well.
  expect(openView.mock.calls).toEqual([
    ['zarvo.tasks', 'one', { key: `one-${task}`, title: 'Dig', state }],
    [
      'acme.issues',
      'issue',
      { key: `issue-${issue}`, title: 'Slugs', state: { workId: desk, resourceId: issue } },
    ],
    [
      'zarvo.tasks',
      'one',
      { key: `one-${task}`, title: 'Dig', state: { ...state, slot: '2027-01-04' } },
    ],
  ])
})

test('what a plugin finds elsewhere becomes one record, however often it is chosen', async () => {
  const { navigation, work, desk } = await start()
  // The mock would have answered, so the empty result for a single letter is the search's own
  // doing; two letters are enough below.
  expect(await work.search(desk, 's')).toEqual({ targets: [], notices: [] })
  const { targets, notices } = await work.search(desk, 'sn')
  // What the Desk has already is offered as such.
  expect([targets.map(({ title }) => title), notices]).toEqual([['Snails'], ['Offline']])

  // Watched from here on, so that the writes counted further down are those of the links.
  const apply = vi.spyOn(navigation, 'apply')
  const { id } = targets[0]!
  // Both calls start before either has finished, which is when a second record could come about.
  const linked = await Promise.all([work.link(id), work.link(id)])
  expect(linked).toEqual([
    { id, title: 'Snails', kind: ISSUE },
    { id, title: 'Snails', kind: ISSUE },
  ])
  expect(apply).toHaveBeenCalledTimes(1)
  // Polled, since the new record may take a moment to count as something the Desk has.
  await expect.poll(async () => (await work.search(desk, 'sn')).targets).toEqual([])
  // An id that no search gave out resolves to undefined instead of failing.
  expect(await work.link(randomUUID())).toBeUndefined()
})
