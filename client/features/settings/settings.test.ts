/*
 * Checks what a settings search finds, which groups plugins add, and how the personal and
 * workspace scopes share one query. The navigation is opened inside an app that has a language,
 * and the tests write to the refs it returns and read the computed values beside them. Plugins and
 * workspaces are reactive, so a change made after opening must show in the same navigation.
 */
import { provideLocale } from '@zarvo/ui/messages'
import { expect, it, test, vi } from 'vitest'
import { createApp, reactive, ref } from 'vue'
import { settingsMessages, useSettingsNavigation, type SettingsNavigationOptions } from './index.ts'
import { builtinSections, matchSections } from './sections.ts'

/** The navigation as a surface in this language has it. */
function open(options: SettingsNavigationOptions = {}, language = 'en-US') {
  const app = createApp({})
  provideLocale(app, ref(language))
  return app.runWithContext(() => useSettingsNavigation(options))
}

const plugin = (id: string, name: string, settings: { id: string; title: string }[]) => ({
  enabled: true,
  manifest: {
    id,
    name,
    contributes: { settings: settings.map((page) => ({ ...page, view: `${page.id}-view` })) },
  },
})

// Case and extra spaces do not count, but one word without a match empties the result: "sync
// devices" finds the account, "sync zebra" nothing.
test.each([
  ['pt-BR', 'lingua', ['appearance']],
  ['pt-BR', 'THEME', ['appearance', 'community-plugins']],
  ['en-US', ' sync  devices ', ['account']],
  ['en-US', 'sync zebra', []],
])('in %s, %s finds %o', (language, query, found) => {
  const sections = builtinSections(settingsMessages(language))
  expect(matchSections(sections, query).map(({ id }) => id)).toEqual(found)
})

it('lists plugins after the application, each under its own name', () => {
  const plugins = ref([
    plugin('b.tasks', 'Tasks', [{ id: 'main', title: 'Account' }]),
    plugin('a.links', 'Links', [{ id: 'one', title: 'One' }]),
  ])
  const { sections, groups } = open({
    builtins: ['vault', 'account'],
    plugins: () => plugins.value,
  })
  expect(groups.value.map(({ label }) => label)).toEqual([
    'Options',
    'Extensions',
    'Plugins > Tasks',
    'Plugins > Links',
  ])
  // The two built-in pages come first, so index 2 is the first plugin page. Its id joins plugin id
  // and page id, which keeps it apart from the built-in account page despite the equal title.
  expect(sections.value[2]).toMatchObject({
    id: 'plugin:b.tasks:main',
    scope: 'personal',
    description: 'Settings for Tasks.',
    plugin: { id: 'b.tasks', view: 'main-view' },
  })
  plugins.value[0]!.enabled = false
  expect(sections.value.map(({ id }) => id)).toEqual(['account', 'vault', 'plugin:a.links:one'])
})

it('searches one scope, and points to what the other one has', () => {
  // `teams` is declared further down; that works because this runs only once a choice is made.
  const select = vi.fn((id: string) => void (teams.selectedId = id))
  const workspaces = [
    { id: 'north', name: 'Northwind' },
    { id: 'south', name: 'Southwind' },
  ]
  const teams = reactive({ workspaces, selectedId: 'north', select })
  const { query, visible, elsewhere, choice, scope } = open({ workspaces: teams })
  expect(elsewhere.value).toBeUndefined()
  query.value = 'members'
  expect([visible.value.length, elsewhere.value?.count, elsewhere.value?.label]).toEqual([
    0,
    1,
    'Northwind',
  ])
  choice.value = 'north'
  expect([scope.value, visible.value[0]?.id, select.mock.calls]).toEqual([
    'workspace',
    'workspace',
    [],
  ])
  // An unknown id neither reaches `select` nor changes the choice, so the one recorded call is for
  // "south".
  choice.value = 'south'
  choice.value = 'unknown'
  expect([choice.value, select.mock.calls]).toEqual(['south', [['south']]])
})

it('offers no other scope where no page belongs to one', () => {
  expect(open({ builtins: ['account'] }).scopes.value.map(({ value }) => value)).toEqual([
    'personal',
  ])
  expect(open().scopes.value.map(({ suffix }) => suffix)).toEqual([
    'This device',
    'No workspace yet',
  ])
})
