/*
 * Checks that a window's tabs survive being saved to localStorage and restored, and that a layout
 * which contradicts itself is refused as a whole. The tests save a dock with a tab of each kind,
 * read the stored JSON back, change it where needed, and restore it into an empty dock. The last
 * test asks tabContent directly which ids and params make no tab.
 */
import { createDock } from '@zarvo/ui/dock'
import { beforeEach, expect, test } from 'vitest'
import { restoreLayout, saveLayout } from './saved-layout.ts'
import { type TabContent, tabContent, tabIds } from './tab-kinds.ts'

/**
 * Differs from NOTE in the version digit alone, 1 against 4. It serves as an environment's id but
 * is refused as the id of content.
 */
const ENVIRONMENT = '0a8f4a1e-27f5-1f07-9f4e-3d0e8d6b3b11'
const NOTE = '0a8f4a1e-27f5-4f07-9f4e-3d0e8d6b3b11'
const PANE = 'a-pane-of-sixteen'
/**
 * The last part is the store's name, the same 'home' that is passed when saving and restoring.
 */
const KEY = 'zarvo:content-tabs:home'

const remote = {
  environmentId: ENVIRONMENT,
  environmentName: 'Server',
  terminalId: 'a_1',
  title: 'logs',
}
const plugin = { pluginId: 'acme.notes', viewId: 'board' }
const context = { kind: 'instance', key: 'week', state: { n: 1 } }

/** One tab of each kind. */
const tabs: [id: string, component: string, params?: unknown][] = [
  [NOTE, 'content', { resourceId: NOTE }],
  [tabIds.plugin('acme.notes', 'board'), 'plugin', plugin],
  [tabIds.plugin('acme.notes', 'board', 'week'), 'plugin', { ...plugin, context }],
  [tabIds.terminal(PANE), 'resource', { resourceId: PANE }],
  [tabIds.remote(remote), 'remote', remote],
  ['folder', 'folder'],
  ['home', 'home'],
]

function opened() {
  const dock = createDock<TabContent>()
  for (const [id, component, params] of tabs) {
    // The assertion holds because each entry of tabs is valid; an invalid one would give
    // undefined.
    dock.add({ id, title: `Title of ${id}`, content: tabContent(id, component, params)! })
  }
  return dock
}

const saved = () => JSON.parse(localStorage.getItem(KEY)!)
/**
 * Writes the value as it is, past saveLayout, so that malformed layouts can be tried too. The dock
 * is new each time: its ids are what the restore added.
 */
const restored = (value: unknown) => {
  localStorage.setItem(KEY, JSON.stringify(value))
  const dock = createDock<TabContent>()
  return { isRestored: restoreLayout('home', dock), ids: [...dock.tabs.keys()], dock }
}

beforeEach(() => localStorage.clear())

test('every kind of tab comes back with what it shows, in its own store only', () => {
  const before = opened()
  saveLayout('home', before)
  const { dock, isRestored } = restored(saved())
  expect(isRestored).toBe(true)
  for (const [id, { title, content }] of before.tabs) {
    expect(dock.tabs.get(id)).toMatchObject({ title, content })
  }
  // The tab that was added last was active when the layout was saved, and is so again.
  expect(dock.active).toBe('home')
  expect(restoreLayout('other', createDock())).toBe(false)
})

test('the list of open items that was saved earlier still opens them', () => {
  // The earlier format is a plain array of ids. What isn't a content id is skipped without
  // refusing the rest, and the upper-case copy of NOTE gives no second tab.
  expect(restored([NOTE, 'home', 3, NOTE.toUpperCase()])).toMatchObject({
    isRestored: true,
    ids: [NOTE],
  })
  // An empty list still counts as restored, unlike a store for which nothing was saved.
  expect(restored([])).toMatchObject({ isRestored: true, ids: [] })
})

test('one entry that does not agree with its id refuses the whole layout', () => {
  saveLayout('home', opened())
  const layout = saved()
  // Copies the layout with one panel altered, so that the saved original can be used again for the
  // next case.
  const changed = (id: string, change: object) => ({
    ...layout,
    panels: { ...layout.panels, [id]: { ...layout.panels[id], ...change } },
  })
  // One contradiction in each: a part of the layout with an unexpected shape, a panel filed under
  // a foreign id, or params that would lead to another id, such as key 'b' in the tab for 'week'.
  const bad = [
    { ...layout, floatingGroups: [{}] },
    { ...layout, edgeGroups: [] },
    { ...layout, grid: null },
    { ...layout, panels: { ...layout.panels, note: layout.panels[NOTE] } },
    changed(NOTE, { contentComponent: 'home' }),
    changed('plugin:acme.notes:board', { params: { ...plugin, context } }),
    changed('plugin:acme.notes:board:week', {
      params: { ...plugin, context: { ...context, key: 'b' } },
    }),
    changed(tabIds.remote(remote), { params: { ...remote, terminalId: 'b' } }),
    changed(tabIds.terminal(PANE), { params: {} }),
  ]
  // The empty ids show that the good entries beside the bad one were not opened either.
  for (const value of bad) expect(restored(value)).toMatchObject({ isRestored: false, ids: [] })
  // Null or an empty list in these places is accepted; it is their content that gets a layout
  // refused.
  expect(restored({ ...layout, edgeGroups: null, popoutGroups: [] }).isRestored).toBe(true)
})

// Id and params agree in these cases, so it is the form of the id that is refused: a terminal id
// of 15 characters, an environment id in capitals, and a UUID of another version for content.
test.each([
  [tabIds.terminal('fifteen-letters'), 'resource', { resourceId: 'fifteen-letters' }],
  [
    tabIds.remote({ ...remote, environmentId: ENVIRONMENT.toUpperCase() }),
    'remote',
    { ...remote, environmentId: ENVIRONMENT.toUpperCase() },
  ],
  [ENVIRONMENT, 'content', { resourceId: ENVIRONMENT }],
])('%s is no tab', (id, component, params) => {
  expect(tabContent(id, component, params)).toBeUndefined()
})
