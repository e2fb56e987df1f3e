/*
 * Drives the window's content store against an in-memory content service. Tests save commands in
 * the service, read back listings and feed entries, and hand them to the store themselves, so each
 * test decides in which order answers arrive. openStore sets the person's home before it caches
 * the Desks, and a catalogue is cached only once its Desk is listed: the store ignores listings of
 * stores it does not know and catalogues of Desks it has not listed. Expectations are made on what
 * the store shows, which is the listed content with pending predictions laid over it.
 */
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { ContentHome, ContentResource, FileResource } from '@zarvo/content-domain/resources'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { computed, watch } from 'vue'
import { useContentStore } from './index.ts'

// A fresh Pinia makes useContentStore run its setup again, so no listing, prediction or draft
// passes from one test to the next.
beforeEach(() => void setActivePinia(createPinia()))

/** A window's store over a real one, which the test reads and feeds by hand. */
async function openStore() {
  const service = contentServiceInMemory()
  const { storeId } = service.store.identity
  const store = useContentStore()
  const ask = service.bridge.request
  const home = (await ask({ method: 'home' })) as ContentHome
  const list = async (parentId: string | null) =>
    ((await ask({ method: 'list', storeId, parentId })) as { resources: ContentResource[] })
      .resources
  const read = (resourceId: string) =>
    ask({ method: 'read', reference: { storeId, resourceId } }) as Promise<ContentResource>
  /** Saves commands, and answers what the feed says of them. */
  async function save(...commands: ContentCommand[]): Promise<ContentResource[]> {
    // The feed is read from where it stood before this save, so its first entry is what these
    // commands did together.
    const { after = 0 } = service.saveElsewhere(commands)
    const page = await ask({ method: 'changes', storeId, after })
    return (page as { changes: { resources: ContentResource[] }[] }).changes[0]!.resources
  }
  store.setHome(home)
  store.cacheWorks(storeId, await list(null))
  return { store, storeId, home, list, read, save, desk: home.inboxId }
}

const newId = () => crypto.randomUUID()
const folder = (id: string, parentId: string, title = 'Folder') =>
  ({ type: 'create-folder', id, parentId, title }) as const
const titles = (items: readonly ContentResource[]) => items.map(({ title }) => title)

test('what was saved while a listing was read shows, and older copies never replace newer', async () => {
  const { store, storeId, list, save, desk } = await openStore()
  const [kept, moved, gone, made] = [newId(), newId(), newId(), newId()]
  const [other] = [newId()]
  await save({ type: 'create-work', id: other, title: 'Other' })
  await save(folder(kept, desk, 'Kept'), folder(moved, desk, 'Moved'), folder(gone, desk, 'Gone'))
  store.cacheWorks(storeId, await list(null))
  store.cacheCatalogue(storeId, desk, await list(desk))

  // The open read makes settle remember what it is given. The mark is the clock at this moment, 0
  // here.
  const mark = store.beginRead()
  // Read before the saves below, so it still has Kept, Moved and Gone as they were and knows
  // nothing of Made.
  const listing = await list(desk)
  const saved = [
    await save(folder(made, desk, 'Made'), { type: 'rename', id: kept, title: 'Renamed' }),
    await save({ type: 'delete', id: gone }),
    await save({ type: 'move', id: moved, destination: { storeId, resourceId: other } }),
  ]
  // Each settling moves the clock on, to 1, 2 and 3. No prediction has these fresh ids, so only
  // the saved items count.
  for (const resources of saved) store.settle(newId(), resources)
  // The entries at 1, 2 and 3 lie after mark 0 and are laid over the old listing again. Without
  // the mark the present clock, 3, would be taken and none of them would be.
  store.cacheCatalogue(storeId, desk, listing, mark)
  // Has to follow the listing: with no read left open, the remembered settlings are dropped.
  store.endRead(mark)
  expect(titles(store.catalogue(desk))).toEqual(['Renamed', 'Made'])

  // An answer that was on its way since before all of this.
  store.settle(newId(), listing)
  expect(titles(store.catalogue(desk))).toEqual(['Renamed', 'Made'])
  store.cacheCatalogue(storeId, other, await list(other))
  expect(titles(store.catalogue(other))).toEqual(['Moved'])
})

test('parents are placed before their children, whatever the order they come in', async () => {
  const { store, storeId, list, save, desk } = await openStore()
  store.cacheCatalogue(storeId, desk, await list(desk))
  const [top, middle, bottom] = [newId(), newId(), newId()]
  const saved = await save(folder(top, desk), folder(middle, top), folder(bottom, middle))
  // Turned round, the children come ahead of the parents they are to be placed under.
  store.settle(newId(), saved.toReversed())
  // A catalogue is flat: it holds what lies deeper in the Desk too, not only its direct children.
  expect(store.catalogue(desk).map(({ id }) => id)).toEqual([top, middle, bottom])
})

test('predictions lie over every listing until they settle or are forgotten', async () => {
  const { store, storeId, list, read, save, desk } = await openStore()
  const note = newId()
  await save(folder(note, desk, 'Note'))
  store.cacheCatalogue(storeId, desk, await list(desk))
  const [rename, removal, creation] = [newId(), newId(), newId()]
  // A Desk is its own work, so id and workId are the same new id; the child below names it as both
  // work and parent.
  const work = { ...(await read(desk)), id: creation, workId: creation, revision: 0 }
  const child = { ...(await read(note)), id: newId(), workId: creation, parentId: creation }

  store.predict(rename, [{ type: 'patch', id: note, fields: { title: 'Typed' } }])
  // The changes of one operation apply in turn, so the patch finds the Desk created just before
  // it. The patch for an unknown id must leave no trace.
  store.predict(creation, [
    { type: 'create', resource: work },
    { type: 'create', resource: child },
    { type: 'patch', id: creation, fields: { title: 'Named' } },
    { type: 'patch', id: newId(), fields: { title: 'Nobody' } },
  ])
  // A listing replaces only the lower layer, and the predictions are laid over it anew: the note
  // shows as Typed while the authoritative copy still says Note.
  store.cacheCatalogue(storeId, desk, await list(desk))
  expect(titles(store.catalogue(desk))).toEqual(['Typed'])
  expect(titles(store.works)).toEqual(['General', 'Named'])
  expect(titles(store.catalogue(creation))).toEqual(['Note'])
  expect(store.isPredictedCreate(creation)).toBe(true)
  expect(store.authoritative().resource(note)?.title).toBe('Note')
  // Ignored, since this Desk is only foreseen and not listed; its foreseen child stays.
  store.cacheCatalogue(storeId, creation, [])
  expect(store.catalogue(creation)).toHaveLength(1)

  store.predict(removal, [{ type: 'remove', id: note }])
  expect(store.catalogue(desk)).toEqual([])
  store.forget(removal)
  store.forget(creation)
  // Settling takes the prediction of this id away before it shows the saved item; otherwise Typed
  // would still cover Saved.
  store.settle(rename, await save({ type: 'rename', id: note, title: 'Saved' }))
  expect(titles(store.catalogue(desk))).toEqual(['Saved'])
  expect(titles(store.works)).toEqual(['General'])
})

test('a rename wakes nobody who watches another item, or another part of the same one', async () => {
  const { store, storeId, list, save, desk } = await openStore()
  const [named, other] = [newId(), newId()]
  await save({ type: 'create-canvas', id: named, parentId: desk, title: 'A', preset: 'blank' })
  await save(folder(other, desk))
  store.cacheCatalogue(storeId, desk, await list(desk))
  // The computed compares by identity, so the graph has to stay the same object through the rename
  // and through the fresh listing as well.
  const graphOf = () => {
    const item = store.resource(named)
    return item?.kind === 'canvas' ? item.graph : undefined
  }
  const woken = vi.fn()
  // With a synchronous flush a wake happens inside the store call that causes it, so even one from
  // the last listing is counted before the final expectation.
  watch([computed(graphOf), () => store.resource(other), () => store.works], woken, {
    flush: 'sync',
  })
  store.predict(newId(), [{ type: 'patch', id: named, fields: { title: 'B' } }])
  store.settle(newId(), await save({ type: 'rename', id: named, title: 'C' }))
  store.cacheWorks(storeId, await list(null))
  store.cacheCatalogue(storeId, desk, await list(desk))
  // The settling had another operation id than the prediction, so B is still pending and lies over
  // the saved C.
  expect(store.resource(named)?.title).toBe('B')
  expect(woken).not.toHaveBeenCalled()
})

test('the receipt of a rename names items at once, unless they changed since', async () => {
  const { store, storeId, list, save, desk } = await openStore()
  const [a, b] = [newId(), newId()]
  await save(folder(a, desk, 'A'), folder(b, desk, 'B'))
  store.cacheCatalogue(storeId, desk, await list(desk))
  // The operation expects a at revision 1, which is what is listed, but b at 4, which is not; so b
  // counts as changed since.
  const operation = {
    operationId: newId(),
    storeId,
    revisions: { [a]: 1, [b]: 4 },
    commands: [a, b].map((id) => ({ type: 'rename', id, title: ' New ' }) as const),
  }
  const { operationId } = operation
  const receipt = {
    operationId,
    storeId,
    revisions: { [a]: 2, [b]: 5 },
    savedAt: '2027',
    sequence: 9,
  }
  // One command of another type makes the store pass over the whole receipt, even the renames in
  // it.
  store.acknowledgeRenames(
    { ...operation, commands: [...operation.commands, folder(newId(), desk)] },
    receipt,
  )
  const names = () => [a, b].map((id) => store.resourceTitle(id))
  expect(names()).toEqual(['A', 'B'])
  store.acknowledgeRenames(operation, receipt)
  // For a, the listed revision 1 matches and the receipt's 2 is higher, so it takes the trimmed
  // name. For b nothing is taken over.
  expect(names()).toEqual(['New', 'B'])
})

test('typed names show at once, sort by the saved one, and never rename General', async () => {
  const { store, storeId, list, read, save, desk } = await openStore()
  const note = newId()
  await save(folder(note, desk, 'Old'))
  store.cacheCatalogue(storeId, desk, await list(desk))
  store.renamingResource = await read(note)
  // A run of line breaks becomes a single space, as a name stays on one line.
  store.previewRename(note, 'New\r\nname')
  // The draft is kept, but the inbox takes its name from the messages before any draft is looked
  // at.
  store.previewRename(desk, 'Mine')
  expect([store.resourceTitle(note), store.listedTitle(note)]).toEqual(['New name', 'Old'])
  expect(store.resourceTitle(desk)).toBe('General')
  store.cancelRename(note)
  expect([store.resourceTitle(note), store.renamingResource]).toEqual(['Old', undefined])
})

test('another person’s home starts empty, the same one keeps everything', async () => {
  const { store, home, desk } = await openStore()
  store.selectedWorkId = desk
  store.previewRename(desk, 'x')
  // A new object with the same store id: homes are told apart by that id, so nothing is reset.
  store.setHome({ ...home })
  expect([store.works.length, store.work?.id]).toEqual([1, desk])
  store.setHome({ ...home, storeId: newId() })
  expect([store.works, store.selectedWorkId, store.renameDrafts.size]).toEqual([[], undefined, 0])
})

test('a workspace that is gone takes its Desks, shared items and catalogues along', async () => {
  const { store, home, read, desk } = await openStore()
  const storeId = newId()
  const policy = { id: newId(), audience: 'workspace' } as const
  store.setHomes([home, { ...home, storeId, policy }])
  const [workId, shared, rule] = [newId(), newId(), newId()]
  const work = { ...(await read(desk)), id: workId, workId, homeStoreId: storeId }
  const rest = { ...work, workId: newId(), parentId: newId() }
  const items = [
    work,
    { ...rest, id: shared, kind: 'folder' } as ContentResource,
    { ...rest, id: rule, kind: 'ruzavure' } as ContentResource,
  ]
  // Both calls get the same three items and pick by kind: this one takes the Desk, the next one
  // the folder as shared and the ruzavure into a list of its own. The catalogue can only follow
  // once the Desk is listed.
  store.cacheWorks(storeId, items)
  store.cacheShared(storeId, items)
  store.cacheCatalogue(storeId, workId, [])
  const held = () => [workId, shared, rule].map((id) => store.resource(id) !== undefined)
  expect([store.works.length, store.shared.length, store.hasCatalogue(workId), ...held()]).toEqual([
    2,
    1,
    true,
    true,
    true,
    true,
  ])
  // The person's own store stays known through setHome, so General is the one Desk left.
  store.setHomes([home])
  expect([store.works.length, store.shared.length, store.hasCatalogue(workId), ...held()]).toEqual([
    1,
    0,
    false,
    false,
    false,
    false,
  ])
})

test('downloads and version lists are kept within bounds, and never for another version', async () => {
  const { store, storeId } = await openStore()
  const reference = (versionId: string) => ({ storeId, resourceId: 'file', versionId })
  const keep = (versionId: string, length: number) =>
    store.cacheDownload(reference(versionId), {
      version: { id: versionId, number: 1, mediaType: 'text/plain', size: 1, createdAt: '' },
      base64: 'A'.repeat(length),
    })
  keep('first', 30 * 2 ** 20)
  keep('second', 30 * 2 ** 20)
  // Three downloads make 90 Mi characters against a bound of 64 Mi. Dropping the oldest leaves 60
  // Mi, and there it stops.
  keep('third', 30 * 2 ** 20)
  const kept = () => ['first', 'second', 'third'].map((id) => !!store.cachedDownload(reference(id)))
  expect(kept()).toEqual([false, true, true])
  // Larger than the bound by itself: the sum of 125 Mi falls to 95, then 65, and at last this
  // download goes too, which leaves the cache empty.
  keep('fourth', 65 * 2 ** 20)
  expect(store.cachedDownload(reference('fourth'))).toBeUndefined()

  const version = { id: 'v1', number: 1, mediaType: 'text/plain', size: 1, createdAt: '' }
  const file = {
    kind: 'file',
    id: 'f',
    homeStoreId: storeId,
    currentVersion: version,
  } as FileResource
  // No item with this id is listed, so no other current version speaks against keeping the list.
  store.cacheVersions(file, [version])
  const newer = { ...file, currentVersion: { ...version, id: 'v2' } }
  expect([store.cachedVersions(file)?.length, store.cachedVersions(newer)]).toEqual([1, undefined])
  // Keeping a list for the newer version removes those of the file's other versions. Two entries
  // tell it apart from the list of one above.
  store.cacheVersions(newer, [version, version])
  expect([store.cachedVersions(file), store.cachedVersions(newer)?.length]).toEqual([undefined, 2])
})
