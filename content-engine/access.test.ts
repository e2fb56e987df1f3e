/*
 * Runs commands and reads as different viewers and checks what each may see, change and hear of.
 * Before each test a fresh workspace is made, which the tests fill through desk, note and make.
 * They then compare the answers to reads, the outcomes of commands and the entries of the change
 * feed. What a viewer gets turns on the policy over an item: its teamspace's, until a restrict
 * gives it grants of its own. The last test builds a personal store instead, where the account
 * alone decides.
 */
import { randomUUID } from 'node:crypto'
import type { ContentGrants } from '@zarvo/contracts/daemon/content/grants'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultRuzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { beforeEach, expect, test } from 'vitest'
import { createStore } from './index.ts'
import type { Viewer } from './surface.ts'
import { ana, ben, design, general, gil, workspace } from './test/workspace.ts'
import { operationFor, save, servicesInMemory } from './testing.ts'

const document = contentDocument('Text')
let shared: ReturnType<typeof workspace>

beforeEach(() => {
  shared = workspace()
})

const desk = (teamspace = general) =>
  shared.make({ type: 'create-work', id: randomUUID(), title: 'Desk', teamspace })
const note = (parentId: string, title = 'Note') =>
  shared.make({ type: 'create-page', id: randomUUID(), parentId, title, document })

/**
 * A null parentId asks for the viewer's top level, which also holds items shared with them apart
 * from a Desk they can't read.
 */
function listed(viewer: Viewer, parentId: string | null): string[] {
  const { store, storeId } = shared
  return store.request({ method: 'list', storeId, parentId }, viewer).resources.map(({ id }) => id)
}

function status(viewer: Viewer, resourceId: string): string {
  const { store, storeId } = shared
  return store.request({ method: 'resolve', reference: { storeId, resourceId } }, viewer).status
}

const rename = (id: string) => ({ type: 'rename', id, title: randomUUID() }) as const
/**
 * Pass a policyId when a later command has to name the policy, as set-grants does; otherwise a
 * random one will do.
 */
const restrict = (id: string, grants: ContentGrants, policyId: string = randomUUID()) =>
  ({ type: 'restrict', id, policyId, grants }) as const

test('people see and change what their teamspaces hold', () => {
  const { store, code } = shared
  const open = desk()
  const closed = desk(design)
  const inside = note(closed)
  expect(listed({ accountId: ana }, null)).toEqual([open, closed])
  expect(listed({ accountId: ben }, null)).toEqual([open])
  expect(listed({ accountId: gil }, null)).toEqual([])
  // Without an accountId no person is looked up, so no policy of a workspace gives a role.
  expect(listed({}, null)).toEqual([])
  expect(listed({ accountId: ben }, closed)).toEqual([])
  expect(status({ accountId: ben }, inside)).toBe('hidden')
  // The note matches by title and kind, so only access can keep it out of the result.
  expect(store.search({ text: 'Note', kinds: ['page'], limit: 9 }, { accountId: ben })).toEqual([])

  // Of the six commands that follow, one is saved. The sequence grows by one for it, which shows
  // that the refused ones left no entry in the feed.
  const before = store.sequence
  expect(code(ben, rename(open))).toBe('saved')
  expect(code(ben, rename(inside))).toBe('boundary')
  expect(code(gil, rename(open))).toBe('boundary')
  const create = { type: 'create-work', id: randomUUID(), title: 'Mine' } as const
  // A workspace needs a teamspace for a new Desk, so leaving it out is a fault of the command and
  // not a matter of access.
  expect(code(ben, create)).toBe('invalid')
  expect(code(ben, { ...create, teamspace: design })).toBe('boundary')
  // Ben may edit this Desk, as his rename showed, but restricting it takes more than that, even
  // with grants that would make him manager.
  expect(code(ben, restrict(open, { [`account:${ben}`]: 'manager' }))).toBe('boundary')
  expect(store.sequence).toBe(before + 1)
})

test('an item with access of its own is shared and hidden apart from its Desk', () => {
  const { store, storeId, as, make, code } = shared
  const work = desk()
  const folder = make({ type: 'create-folder', id: randomUUID(), parentId: work, title: 'Folder' })
  const inside = note(folder)
  const policyId = randomUUID()
  const grants = { [`account:${ana}`]: 'manager', [`account:${gil}`]: 'viewer' } as const
  const { revisions, sequence } = save(store, [restrict(folder, grants, policyId)], as(ana))
  // The command names only the folder, yet the note inside gets a new revision too, because it
  // inherits the folder's policy. The Desk above stays as it was.
  expect(Object.keys(revisions).toSorted()).toEqual([policyId, folder, inside].toSorted())

  expect(listed({ accountId: gil }, null)).toEqual([folder])
  expect(listed({ accountId: gil }, folder)).toEqual([inside])
  // The folder's policy now has grants instead of a teamspace, so Ben's membership no longer
  // counts, and the grants don't name him.
  expect(listed({ accountId: ben }, work)).toEqual([])
  expect(code(gil, rename(inside))).toBe('boundary')
  const [hit] = store.search({ text: 'Note', kinds: ['page'], limit: 9 }, { accountId: gil })
  expect(hit).toMatchObject({ id: inside, owner: '' })

  // Ben hears that the folder is gone, and then nothing more of it.
  const heardBy = (accountId: string, after: number) =>
    store
      .request({ method: 'changes', storeId, after }, { accountId })
      .changes.flatMap(({ resources }) => resources)
  // The feed answers with what came after the given place, so sequence - 1 takes in the
  // restricting change itself.
  const heard = heardBy(ben, sequence - 1)
  expect(heard.map(({ id }) => id).toSorted()).toEqual([folder, inside].toSorted())
  // Losing access reaches Ben as a deletion without a title, although both items live on for Ana.
  expect(heard.every((item) => item.deletedAt !== undefined && !('title' in item))).toBe(true)
  save(store, [rename(inside)], as(ana))
  expect(heardBy(ben, sequence)).toEqual([])

  // Granting Ben a role brings the folder back to him through the feed.
  const wider = { ...grants, [`account:${ben}`]: 'editor' } as const
  const granted = save(store, [{ type: 'set-grants', id: policyId, grants: wider }], as(ana))
  expect(heardBy(ben, granted.sequence - 1).map(({ id }) => id)).toContain(folder)
  expect(code(ben, rename(inside))).toBe('saved')

  // Inheriting puts the folder back under its Desk's policy: Gil's grant ends, and Ben reads it
  // through his teamspace again.
  save(store, [{ type: 'inherit', id: folder }], as(ana))
  expect(listed({ accountId: gil }, null)).toEqual([])
  expect(listed({ accountId: ben }, folder)).toEqual([inside])
})

test('whoever saw an item hears that it was deleted, even once it is erased', () => {
  const { store, storeId, as, make } = shared
  const id = note(desk())
  make(restrict(id, { [`account:${ana}`]: 'manager', [`account:${ben}`]: 'viewer' }))
  const { sequence } = save(store, [{ type: 'delete', id }], as(ana))
  // The purge comes before Ben asks, so his answer has to rest on what outlives the note.
  store.request({ method: 'purge', storeId, workId: id }, { accountId: ana })
  const after = sequence - 1
  const { changes } = store.request({ method: 'changes', storeId, after }, { accountId: ben })
  expect(changes.flatMap(({ resources }) => resources)).toMatchObject([
    { id, deletedAt: expect.any(String) },
  ])
})

test('moving to other people’s eyes has to be meant', () => {
  const { store, storeId, as, code } = shared
  const open = desk()
  const closed = desk(design)
  const move = (id: string) =>
    ({ type: 'move', id, destination: { storeId, resourceId: closed } }) as const
  const widened = note(open)
  // Ana may write in both Desks, so this isn't a lack of rights: a move that changes who can read
  // is refused unless the command says share or keepPolicy.
  expect(code(ana, move(widened))).toBe('boundary')
  expect(code(ana, { ...move(widened), share: true })).toBe('saved')
  expect(listed({ accountId: ben }, closed)).toEqual([])
  const kept = note(open)
  // Keeping its policy leaves the note readable for Ben inside a Desk that he can't read himself.
  expect(code(ana, { ...move(kept), keepPolicy: true })).toBe('saved')
  expect(listed({ accountId: ben }, closed)).toEqual([kept])

  // The first note inherits from the Desk and follows it into the general teamspace, so Ben gains
  // it; the second he could read already.
  save(store, [{ type: 'place-work', id: closed, teamspace: general }], as(ana))
  expect(listed({ accountId: ben }, closed)).toEqual([widened, kept])
})

test('whoever may read a record may read what its fields mean', () => {
  const { make } = shared
  const [base, ruzavure, record] = [randomUUID(), randomUUID(), randomUUID()]
  const work = { type: 'create-work', id: base, title: 'Base', container: 'base' } as const
  make({ ...work, teamspace: general })
  make({
    type: 'create-ruzavure',
    id: ruzavure,
    baseId: base,
    ruzavure: defaultRuzavure('People'),
  })
  const page = { type: 'create-page', id: record, parentId: base, title: 'Ana', document } as const
  make({ ...page, ruzavures: [ruzavure] })
  expect(status({ accountId: gil }, ruzavure)).toBe('hidden')
  // The grant names only the record. The ruzavure becomes readable for Gil because the record
  // carries it, and since its base stays hidden from him, it is listed at his top level.
  make(restrict(record, { [`account:${ana}`]: 'manager', [`account:${gil}`]: 'viewer' }))
  expect(listed({ accountId: gil }, null).toSorted()).toEqual([record, ruzavure].toSorted())
  expect(status({ accountId: gil }, ruzavure)).toBe('readable')
})

test('a personal store is for its account alone, and has nothing to share', () => {
  const storeId = randomUUID()
  const personal = createStore(
    ':memory:',
    { kind: 'personal', storeId, role: 'origin' },
    servicesInMemory(),
  )
  const work = randomUUID()
  save(personal, [{ type: 'create-work', id: work, title: 'Desk' }])
  const grants = { [`account:${ana}`]: 'manager' } as const
  for (const command of [
    restrict(work, grants),
    { type: 'inherit', id: work } as const,
    { type: 'place-work', id: work, teamspace: design } as const,
    { type: 'create-work', id: randomUUID(), title: 'Desk', teamspace: design } as const,
  ]) {
    // While no account has adopted the store, even a viewer without one counts as manager. The
    // refusals therefore come from the store being personal and not from a missing role.
    const outcome = personal.apply(operationFor(personal, [command]), { viewer: {} })
    expect(outcome).toMatchObject({ error: { code: 'boundary' } })
  }
  personal.adopt(ana)
  expect(() => personal.adopt(ben)).toThrow()
  const list = (viewer: Viewer) =>
    personal.request({ method: 'list', storeId, parentId: null }, viewer).resources.length
  // After the adoption only Ana's account matches, so a viewer without an account, who could write
  // before, now sees as little as Ben.
  expect([list({ accountId: ana }), list({ accountId: ben }), list({})]).toEqual([2, 0, 0])
})
