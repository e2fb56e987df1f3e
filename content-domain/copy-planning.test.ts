/*
 * Tries the copy planner against in-memory stores and its helpers on plain values. The plan is
 * only data, so the main test carries it out itself: it saves the batches in the workspace store
 * and the overlays in the personal one, then lists what arrived. Originals are made with real
 * commands and read back, which gives the planner resources in the form that a store answers with.
 */
import { randomUUID } from 'node:crypto'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultWorkView } from '@zarvo/contracts/daemon/content/work-views'
import { contentRequest } from '@zarvo/content-engine'
import { contentServiceInMemory, save } from '@zarvo/content-engine/testing'
import { expect, test } from 'vitest'
import { ana, general, people, workspaceIdentity } from '../content-engine/test/workspace.ts'
import { copyBatches, copyTitle, planCopy, widensAudience } from './copy-planning.ts'
import type { ContentResource } from './resources.ts'

/** Ana's General and a Desk of her workspace, each in its own store. */
function start() {
  const viewer = { accountId: ana, deviceId: 'device' }
  const workspaces = [workspaceIdentity()]
  const { store: personal, stores } = contentServiceInMemory({ viewer, workspaces })
  // With one workspace given, index 1 is its store; the personal one is handed out separately.
  const workspace = stores.all()[1]!
  workspace.keepPeople(people)
  const home = contentRequest(stores, { method: 'home' }, viewer)

  /** Saves a command in a store, and answers what it made or changed. */
  function make(store: typeof personal, command: ContentCommand): ContentResource {
    // A command's id names what it makes as well as what it changes, so one read serves
    // create-folder and set-page alike.
    save(store, [command], { viewer })
    const reference = { storeId: store.identity.storeId, resourceId: command.id }
    return store.request({ method: 'read', reference }, viewer)
  }
  const list = ({ identity, request }: typeof personal, parentId: string) =>
    request({ method: 'list', storeId: identity.storeId, parentId }, viewer).resources
  const desk = make(workspace, {
    type: 'create-work',
    id: randomUUID(),
    title: 'Launch',
    teamspace: general,
  })
  return { viewer, personal, workspace, home, desk, make, list }
}

test('copies a folder into another store with what can go there', () => {
  const { viewer, personal, workspace, home, desk, make, list } = start()
  const placed = (parentId: string, title: string) => ({ id: randomUUID(), parentId, title })
  // Reads `folder`, which is declared further down, so it can only be called after that line has
  // run.
  const inFolder = (title: string) => placed(folder.id, title)
  const shortcut = (parentId: string, { homeStoreId: storeId, id: resourceId }: ContentResource) =>
    make(personal, {
      type: 'create-shortcut',
      id: randomUUID(),
      parentId,
      target: { storeId, resourceId },
    })

  const { id } = make(personal, { type: 'create-folder', ...placed(home.inboxId, 'Plans') })
  const aim = contentDocument('What we aim at')
  // The planner takes a folder's document from the object that it is given, so `folder` has to be
  // the one read after set-page.
  const folder = make(personal, { type: 'set-page', id, document: aim })
  const document = contentDocument('Peas')
  const note = make(personal, { type: 'create-page', ...inFolder('Ideas'), document })
  const gone = make(personal, { type: 'create-page', ...inFolder('Gone'), document })
  const inner = make(personal, { type: 'create-folder', ...inFolder('Photos') })
  const upload = { mediaType: 'text/plain', base64: btoa('Peas') }
  const file = make(personal, { type: 'create-file', ...placed(inner.id, 'a.txt'), upload })
  const url = 'https://example.com/'
  make(personal, { type: 'create-web-link', ...inFolder('Example'), url })
  make(personal, {
    type: 'create-work-view',
    ...inFolder('Open tasks'),
    source: 'tasks',
    view: defaultWorkView('tasks'),
  })
  // The note lives in the personal store and the copy goes to the workspace, so this shortcut has
  // to become an overlay.
  shortcut(folder.id, note)
  // The Desk is in `above`, so this one is left out of the copy.
  shortcut(folder.id, desk)
  // Stands in the inbox, but is handed to the planner below as a child of the folder, to show that
  // a canvas is passed over.
  const canvas = make(personal, {
    type: 'create-canvas',
    ...placed(home.inboxId, 'Sketches'),
    preset: 'blank',
  })

  const plan = planCopy(folder, desk, {
    title: 'Plans (copy)',
    personal: home,
    above: new Set([desk.id]),
    // Takes the live page "Gone" out of the list and puts it back with a deletion date, so the
    // planner meets a deleted child without the store having to delete one.
    children: (id) => [
      ...list(personal, id).filter((item) => item.id !== gone.id),
      ...(id === folder.id ? [canvas, { ...gone, deletedAt: '2027-01-01T00:00:00Z' }] : []),
    ],
  })
  // Order matters: the first command makes the folder that later ones name as their parent.
  for (const batch of plan.batches) save(workspace, batch, { viewer })
  save(personal, plan.overlays, { viewer })

  expect(list(workspace, desk.id)).toMatchObject([{ id: plan.id, title: 'Plans (copy)' }])
  const copies = list(workspace, plan.id)
  // The file is not here because it waits in `plan.files` for its bytes. Sorting keeps the order
  // of the listing out of the comparison.
  expect(copies.map(({ kind, title }) => [kind, title]).toSorted()).toEqual([
    ['folder', 'Photos'],
    ['page', 'Ideas'],
    ['web-link', 'Example'],
    ['work-view', 'Open tasks'],
  ])
  const photos = copies.find(({ kind }) => kind === 'folder')
  // The parent is the new Photos folder, not the original, so the bytes can be put there once they
  // are read.
  expect(plan.files).toMatchObject([{ parentId: photos?.id, title: 'a.txt', source: file }])
  expect(plan.documents).toEqual([{ id: plan.id, document: aim }])
  // An overlay is saved in the personal inbox; only its place points to the copied folder in the
  // workspace.
  const place = { storeId: desk.homeStoreId, resourceId: plan.id }
  expect(plan.overlays).toMatchObject([{ target: { resourceId: note.id }, place }])
  expect(widensAudience(plan.copied, desk, false)).toBe(true)
  expect(widensAudience(plan.copied, desk, true)).toBe(false)
  // Same store but another policy, which is enough to widen the audience.
  const elsewhere = { ...desk, policyId: randomUUID() }
  expect([desk, elsewhere].map((item) => widensAudience([item], desk, false))).toEqual([
    false,
    true,
  ])
})

test('a copied web link keeps the name that it was given for the copy', () => {
  const { personal, home, make } = start()
  const url = 'https://example.com/'
  const link = make(personal, {
    type: 'create-web-link',
    id: randomUUID(),
    parentId: home.inboxId,
    title: 'Example',
    url,
  })
  // The link serves as container too, since the planner reads only its id and store.
  const copied = (source: ContentResource, title: string) =>
    planCopy(source, link, { title, personal: home, above: new Set(), children: () => [] }).batches
  expect(copied(link, 'Example')).toEqual([[expect.not.objectContaining({ named: true })]])
  expect(copied(link, 'Example (copy)')).toMatchObject([[{ named: true }]])
})

const suffix = (name: string, n: number) => `${name} (copy${n > 1 ? ` ${n}` : ''})`

/**
 * 236 letters and ".txt" make 240, the longest name allowed. Adding " (copy)" makes 247, so the
 * base loses 7 letters and keeps 229.
 */
const long = `${'a'.repeat(236)}.txt`

// A dot counts as the start of an extension only in files, so "v1.2" is suffixed whole. In ".env"
// the dot is at index 0, which leaves the whole name as the base.
test.each([
  ['Plan', ['Plans'], false, 'Plan'],
  ['Notes', [' NOTES '], false, 'Notes (copy)'],
  ['Notes', ['notes', 'Notes (copy)'], false, 'Notes (copy 2)'],
  ['Brand guide.pdf', ['Brand guide.pdf'], true, 'Brand guide (copy).pdf'],
  ['v1.2', ['v1.2'], false, 'v1.2 (copy)'],
  ['.env', ['.env'], true, '.env (copy)'],
  [long, [long], true, `${'a'.repeat(229)} (copy).txt`],
])('copies are named apart from what is there: %#', (name, taken, isFile, expected) => {
  expect(copyTitle(name, taken, suffix, isFile)).toBe(expected)
})

test('long lists of commands are split, and a large one goes alone', () => {
  const rename = (title = 'Plan') => ({ type: 'rename', id: randomUUID(), title }) as const
  const sizes = (commands: ContentCommand[], bytes?: number) =>
    copyBatches(commands, bytes).map(({ length }) => length)
  expect(sizes(Array.from({ length: 250 }, () => rename()))).toEqual([100, 100, 50])
  // A short rename is 76 characters of JSON and the long one 572. The long one fits neither after
  // the first nor under the limit of 400, yet still gets a batch, and the last two share one at
  // 152.
  expect(sizes([rename(), rename('a'.repeat(500)), rename(), rename()], 400)).toEqual([1, 1, 2])
  expect(sizes([])).toEqual([])
})
