/*
 * Saves one set of Desks, bases, notes and links, then applies each listed batch of commands in a
 * fresh window and checks that the lists look the same right after the call as they do once it is
 * saved. The service is shared, while every case opens its own window with its own journal. What
 * one case saves is therefore what the next one starts from, and the order of the table matters: a
 * note has to be deleted before it can come back from the trash. Ids are looked up by name, so the
 * fixtures and the table, which are built at different times, mean the same items.
 */
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument, defaultRuzavure } from '@zarvo/contracts/daemon'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { ana, design, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { beforeAll, expect, test } from 'vitest'
import { type ContentWindow, openWindow } from '../../testing/index.ts'
import { newContentId } from '../state.ts'

/**
 * Both stores live as long as the module and are never reset between cases. The personal one
 * belongs to the service, the team one to the workspace.
 */
const { service, team: workspace } = serviceWithWorkspace()
const { storeId: team } = workspace.identity
const { storeId: personal } = service.store.identity
const document = contentDocument('Text')
const upload = { mediaType: 'text/plain', base64: btoa('Some text') }
const url = 'https://garden.example/roses'
const preview = { url, title: 'Roses\n in bloom', readAt: '2027-01-01T00:00:00Z' }
const view = { layout: 'list', sort: 'created' } as const

/** An id by its name: the same in what is made beforehand and in the cases. */
const named = new Map<string, string>()
/**
 * The first use of a name makes its id and later uses return it. The table of cases is evaluated
 * while the module loads, before beforeAll saves anything, so either side may be the first to ask.
 */
function id(name: string): string {
  const known = named.get(name) ?? newContentId()
  named.set(name, known)
  return known
}
const to = (name: string, storeId = personal) => ({ storeId, resourceId: id(name) })
const folder = (name: string, parent: string, title = name): ContentCommand => ({
  type: 'create-folder',
  id: id(name),
  parentId: id(parent),
  title,
})
const note = (name: string, parent: string): ContentCommand => ({
  type: 'create-page',
  id: id(name),
  parentId: id(parent),
  title: name,
  document,
})
/**
 * A page directly in the base, with one ruzavure and empty fields, so that a move out of the base
 * has something to drop.
 */
const record = (name: string): ContentCommand => ({
  type: 'create-page',
  id: id(name),
  parentId: id('base'),
  title: name,
  document,
  ruzavures: [id('plant')],
  fields: {},
})
/**
 * The flag is left out rather than set to false, so an unnamed link is sent without the property.
 */
const link = (name: string, isNamed = false): ContentCommand => ({
  type: 'create-web-link',
  id: id(name),
  parentId: id('desk'),
  title: name,
  url,
  ...(isNamed && { named: true }),
})
const teamDesk = (name: string, teamspace = general): ContentCommand => ({
  type: 'create-work',
  id: id(name),
  title: name,
  teamspace,
})

beforeAll(() => {
  const viewer = { accountId: ana }
  save(
    service.store,
    [
      { type: 'create-work', id: id('desk'), title: 'Desk' },
      { type: 'create-work', id: id('other'), title: 'Other' },
      { type: 'create-work', id: id('archived'), title: 'Archived' },
      { type: 'archive-work', id: id('archived') },
      { type: 'create-work', id: id('base'), title: 'Base', container: 'base' },
      {
        type: 'create-ruzavure',
        id: id('plant'),
        baseId: id('base'),
        ruzavure: defaultRuzavure('Plants'),
      },
      record('pea'),
      folder('folder', 'desk'),
      folder('inner', 'folder'),
      note('deep', 'inner'),
      note('note', 'desk'),
      link('link'),
      link('named link', true),
      {
        type: 'create-work-view',
        id: id('view'),
        parentId: id('desk'),
        title: 'V',
        source: 'tasks',
        view: { layout: 'list', tasks: { status: 'open', assignee: 'any' }, sort: 'deadline' },
      },
      { type: 'create-shortcut', id: id('shortcut'), parentId: id('desk'), target: to('note') },
      { type: 'set-icon', id: id('note'), icon: { name: 'star' } },
    ],
    { viewer },
  )
  // The page below has no access of its own, so it should follow its folder when that moves from
  // the team Desk to the closed one, which is in another teamspace.
  save(
    workspace,
    [
      teamDesk('team'),
      teamDesk('closed', design),
      folder('shared', 'team'),
      note('below', 'shared'),
    ],
    { viewer },
  )
  // This page sits in the same folder but is restricted to a policy of its own. The move that
  // shares the folder thereby covers both kinds of content: what takes the new policy and what
  // keeps its own.
  const grants = { [`account:${ana}`]: 'manager' } as const
  save(
    workspace,
    [note('own', 'shared'), { type: 'restrict', id: id('own'), policyId: newContentId(), grants }],
    { viewer },
  )
})

/**
 * The label starts at 6 in "Hello Ana". The case that creates a Desk has two leading spaces in its
 * title and so overrides the start with 8.
 */
const mention = { start: 6, label: 'Ana', href: `zarvo:${ana}` }

/** What may differ until the saved items arrive: revisions and the times that the store keeps. */
function comparable({ store }: ContentWindow): unknown[] {
  // The round trip through JSON makes a copy that later changes to the store cannot reach, which
  // matters because the snapshots are compared after the save. It also drops properties that are
  // undefined, so a cleared icon equals one that was never there.
  const timeless = (item: ContentResource) =>
    JSON.parse(
      JSON.stringify(item, (key, value: unknown) => {
        // A foreseen item has revision 0 and a saved one does not, so the key is dropped
        // altogether.
        if (key === 'revision') return undefined
        // Only the value of a time is masked, not its presence: an archivedAt that is on one side
        // only still fails the case.
        return typeof value === 'string' && key.endsWith('At') ? 'some time' : value
      }),
    ) as unknown
  // Sorted by id, so the order of items within a list is not compared.
  const byId = (items: readonly ContentResource[]) =>
    items.toSorted((a, b) => (a.id < b.id ? -1 : 1)).map(timeless)
  const catalogues = [...store.catalogues].map(([workId, items]) => ({
    workId,
    items: byId(items),
  }))
  return [byId(store.works), byId(store.bases), ...catalogues]
}

/**
 * Add the name of any further team item that a case starts with; otherwise its commands are sent
 * to the personal store.
 */
const TEAM = ['team', 'closed', 'shared', 'c'].map(id)
/**
 * Only the first command decides, so a batch must not be empty or mix stores. The batch that
 * begins with "shared" goes to the team, the one that begins with "bean" to the personal store.
 */
const isOfTeam = ([first]: ContentCommand[]) => TEAM.includes(first!.id)

// Later rows build on earlier ones. The Desk "other" is archived, then deleted, then restored,
// which checks that it comes back without its archive date as well.
test.each<[string, ContentCommand[]]>([
  [
    'a Desk with its first contents',
    [
      {
        type: 'create-work',
        id: id('a'),
        title: '  Hello Ana ',
        titleMentions: [{ ...mention, start: 8 }],
      },
      { type: 'set-overview', id: id('a'), overview: document },
      folder('a1', 'a'),
      { type: 'create-file', id: id('a2'), parentId: id('a1'), title: ' notes.txt ', upload },
    ],
  ],
  ['a base', [{ type: 'create-work', id: id('b'), title: 'Base', container: 'base' }]],
  ['a Desk in a teamspace', [teamDesk('c', design), note('c1', 'c')]],
  [
    'a note of an event',
    [
      {
        type: 'create-page',
        id: id('d'),
        parentId: id('folder'),
        title: 'D',
        document,
        event: { ...to('note'), date: '2027-01-01' },
      },
    ],
  ],
  ['a record', [record('bean')]],
  ['a record that leaves its base', [{ type: 'move', id: id('pea'), destination: to('desk') }]],
  [
    'a canvas',
    [{ type: 'create-canvas', id: id('e'), parentId: id('desk'), title: 'E', preset: 'research' }],
  ],
  [
    'a view of records',
    [
      {
        type: 'create-work-view',
        id: id('f'),
        parentId: id('desk'),
        title: 'F',
        source: 'records',
        view,
      },
    ],
  ],
  [
    'a changed view',
    [
      {
        type: 'set-work-view',
        id: id('view'),
        view: { layout: 'board', tasks: { status: 'all', assignee: 'self' }, sort: 'title' },
      },
    ],
  ],
  [
    'a web link',
    [
      {
        type: 'create-web-link',
        id: id('g'),
        parentId: id('desk'),
        title: 'G',
        url,
        named: true,
        preview,
      },
    ],
  ],
  ['a preview', [{ type: 'set-web-link-preview', id: id('link'), preview }]],
  ['a preview of a named link', [{ type: 'set-web-link-preview', id: id('named link'), preview }]],
  [
    'a link sent elsewhere, and what the cloud read before',
    [
      { type: 'set-web-link', id: id('link'), url: 'https://www.example.com/a%20b/' },
      { type: 'set-web-link-preview', id: id('link'), preview },
    ],
  ],
  [
    'a named link sent elsewhere',
    [{ type: 'set-web-link', id: id('named link'), url: 'https://example.com/' }],
  ],
  ['a link that gets a name', [{ type: 'rename', id: id('link'), title: 'Mine' }]],
  [
    'a name with a line break and a mention',
    [{ type: 'rename', id: id('note'), title: 'Hello\nAna', titleMentions: [mention] }],
  ],
  ['a name that keeps its mention', [{ type: 'rename', id: id('note'), title: 'To Ana' }]],
  ['an icon', [{ type: 'set-icon', id: id('folder'), icon: { name: 'bolt', color: 'blue' } }]],
  ['no icon', [{ type: 'set-icon', id: id('note'), icon: null }]],
  ['an agent', [{ type: 'set-work-agent', id: id('other'), agent: { server: 'here' } }]],
  ['no agent', [{ type: 'set-work-agent', id: id('other'), agent: null }]],
  [
    'a shortcut to a shortcut',
    [{ type: 'create-shortcut', id: id('h'), parentId: id('other'), target: to('shortcut') }],
  ],
  ['a move within a Desk', [{ type: 'move', id: id('note'), destination: to('inner') }]],
  ['a move to another Desk', [{ type: 'move', id: id('folder'), destination: to('other') }]],
  [
    'a move to people who may see less',
    [{ type: 'move', id: id('shared'), destination: to('closed', team), share: true }],
  ],
  [
    'a move that keeps its own access',
    [{ type: 'move', id: id('shared'), destination: to('team', team), keepPolicy: true }],
  ],
  ['an archived Desk', [{ type: 'archive-work', id: id('other') }]],
  ['a Desk back from the archive', [{ type: 'restore-work', id: id('archived') }]],
  ['a deleted note', [{ type: 'delete', id: id('note') }]],
  ['a note back from the trash', [{ type: 'restore-work', id: id('note') }]],
  ['a deleted folder with all that it holds', [{ type: 'delete', id: id('folder') }]],
  ['a deleted Desk', [{ type: 'delete-work', id: id('other') }]],
  ['a Desk back from the trash', [{ type: 'restore-work', id: id('other') }]],
])('%s shows at once as the store saves it', async (_case, commands) => {
  const window = openWindow(service.bridge, journalInMemory())
  const { navigation, store } = window
  await navigation.initialize()
  // Restoring is foreseen from the trash list, and moves and deletions from the loaded contents of
  // Desks, so both are loaded before the first snapshot.
  await navigation.loadTrash()
  await Promise.all(
    [...store.works, ...store.bases].map(({ id: workId }) => navigation.loadWork(workId)),
  )

  const before = comparable(window)
  const storeId = isOfTeam(commands) ? team : personal
  // Not awaited on purpose: apply shows the operation before it first gives way, so the next line
  // sees the prediction alone. An await in between could let the saved items in.
  const saving = navigation.apply(commands, undefined, { storeId })
  const shown = comparable(window)
  expect(await saving, navigation.error).toBe(true)
  expect(shown).toEqual(comparable(window))
  // Without this, a case in which neither the prediction nor the store changed anything would
  // pass.
  expect(shown).not.toEqual(before)
})
