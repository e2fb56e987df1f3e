/*
 * Checks the plain logic behind the list of Desks without drawing it: search, grouping, and the
 * view kept on this device. Desks are made by a helper whose ids equal their titles, so expected
 * results read as names.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { AgentProfile } from '@zarvo/contracts/daemon/content/desk-agent'
import type { WorkResource } from '@zarvo/content-domain/resources'
import { expect, test } from 'vitest'
import { groupDesks } from './groups.ts'
import { createDeskSearch } from './search.ts'
import { useDeskListView } from './view.ts'

/**
 * The given fields are spread last and so replace the defaults, such as agent or overview.
 */
function desk(title: string, fields: Partial<WorkResource> = {}): WorkResource {
  return {
    id: title,
    kind: 'work',
    homeStoreId: 'home',
    workId: title,
    parentId: null,
    policyId: 'policy',
    policySource: 'own',
    title,
    revision: 1,
    createdAt: '',
    updatedAt: '',
    overview: contentDocument(''),
    ...fields,
  }
}

// A search without words finds everything. In BEÂNS gard, case and accent are folded away; beans
// is found in the Overview and gard in the name, so words may match in different places. Beans
// peas fails because Peas stands in the second block.
test.each([
  ['', true],
  ['  ', true],
  ['garden', true],
  ['BEÂNS gard', true],
  ['beans peas', false],
  ['garden kitchen', false],
])('“%s” finds a Desk by its name and the beginning of its Overview: %s', (search, isFound) => {
  // The empty and blank lines in front are passed over, which makes the line with Beans the
  // beginning.
  const garden = desk('Garden', { overview: contentDocument('\n \nBeans beside the wall\nPeas') })
  expect(createDeskSearch()(search)(garden, 'My Garden')).toBe(isFound)
})

test('pinned Desks stand in their own group alone, and a lone list has no heading', () => {
  const agent: AgentProfile = { server: 'server' }
  const works = [desk('Ants', { agent }), desk('Beds'), desk('Cellar')]
  const titles = { pinned: 'P', agents: 'A', personal: 'Me', desksAndAgents: 'All' }
  // A colon marks a group that has a heading, so a bare group shows as its title alone.
  const groups = (grouping: 'none' | 'kind', pins: string[]) =>
    groupDesks(works, { grouping, pins, titles, key: 'k' }).map(({ title, bare, works: held }) => [
      title + (bare ? '' : ':'),
      ...held.map(({ id }) => id),
    ])
  expect(groups('kind', [])).toEqual([
    ['A:', 'Ants'],
    ['Me:', 'Beds', 'Cellar'],
  ])
  // Pinned Desks keep the order of the list, not that of the pins, and the unknown pin gone adds
  // nothing. With Ants pinned, the group of agents is empty and falls away.
  expect(groups('kind', ['Cellar', 'gone', 'Ants'])).toEqual([
    ['P:', 'Ants', 'Cellar'],
    ['Me:', 'Beds'],
  ])
  expect(groups('none', [])).toEqual([['All', 'Ants', 'Beds', 'Cellar']])
  expect(groups('none', ['Beds'])).toEqual([
    ['P:', 'Beds'],
    ['All:', 'Ants', 'Cellar'],
  ])
})

// The last number counts the settings that differ from the defaults: created and none both differ,
// which makes 2. Unknown values and broken JSON fall back to title and kind, which makes 0.
test.each([
  ['{"sort":"created","grouping":"none"}', { sort: 'created', grouping: 'none' }, 2],
  ['{"sort":"size","grouping":"moon"}', { sort: 'title', grouping: 'kind' }, 0],
  ['{', { sort: 'title', grouping: 'kind' }, 0],
])('the view kept as %s is taken as far as it is known', (kept, expected, changes) => {
  // Written first, because the kept view is read once, when useDeskListView is called.
  localStorage.setItem('work-cards-view', kept)
  const { view, changed, reset } = useDeskListView()
  expect([{ ...view }, changed.value]).toEqual([expected, changes])
  reset()
  expect([view.sort, view.grouping, changed.value]).toEqual(['title', 'kind', 0])
})
