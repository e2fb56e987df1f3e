/*
 * Checks how a window reads from an in-memory service: following change feeds, listing Desks,
 * showing open documents, finding the originals of shortcuts, downloading files and starting
 * again. Most tests begin with start(), which opens the inbox Desk and returns helpers that read
 * the store afresh and count requests by method. The counts matter as much as what is shown,
 * because much of this code exists to ask only once. Changes by others are made with
 * saveElsewhere, whose answer the tests pass to follow or hold back to imitate a missed
 * announcement.
 */
import { plainCopy } from '@zarvo/basics/json'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { CONTENT_FILE_ELSEWHERE } from '@zarvo/contracts/daemon'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { openWindow } from '../../testing/index.ts'
import type { NavigationOptions } from '../create.ts'
import { newContentId } from '../state.ts'

// The fake clock runs along with the real one, so ordinary waiting still ends, and a test can also
// jump ahead through long pauses.
beforeEach(() => void vi.useFakeTimers({ shouldAdvanceTime: true }))
afterEach(() => void vi.useRealTimers())

const OFFLINE = 'The local service can’t be reached.'

/** A window that has opened General, over a service whose requests the test can count. */
async function start(options?: NavigationOptions) {
  const service = contentServiceInMemory()
  const { storeId } = service.store.identity
  const journal = journalInMemory()
  // Counts from the very start, so the requests made while opening are included. Tests that care
  // only for later ones take the count first and subtract it.
  const request = vi.spyOn(service.bridge, 'request')
  const window = openWindow(service.bridge, journal, options)
  await window.navigation.initialize()
  const desk = window.store.home?.inboxId ?? ''
  await window.navigation.loadWork(desk)
  const asked = (method: ContentRequest['method']) =>
    request.mock.calls.filter(([asking]) => asking.method === method).length
  const shown = (id = desk) => window.store.catalogue(id).map(({ title }) => title)
  const held = (id: string): ContentResource => {
    const item = window.store.resource(id)
    if (!item) throw new Error('The item is not held.')
    return item
  }
  return { ...window, service, journal, storeId, desk, asked, shown, held }
}

/**
 * The default id is made anew on each call. Pass one only where a later command has to refer to
 * the folder.
 */
const folder = (parentId: string, title: string, id = newContentId()): ContentCommand => ({
  type: 'create-folder',
  id,
  parentId,
  title,
})

test('follows what others save, and tells of it once', async () => {
  const { service, navigation, desk, asked, shown } = await start()
  const before = asked('changes')
  const followed = vi.fn()
  navigation.onFollow(followed)
  const first = service.saveElsewhere([folder(desk, 'One')])
  const { storeId, workIds } = first
  // Without positions there is nowhere to read from, and the store has no known position yet.
  // False tells the caller to list instead.
  expect(await navigation.follow({ storeId, workIds })).toBe(false)
  expect(await navigation.follow(first)).toBe(true)
  // The same announcement now answers true, because the positioned one before it has set up a
  // position.
  expect(await navigation.follow({ storeId, workIds })).toBe(true)
  await navigation.apply([folder(desk, 'Mine')])
  // Announced while the read before it still runs.
  const release = service.hold('changes')
  const reading = navigation.follow(service.saveElsewhere([folder(desk, 'Two')]))
  // The second announcement raises the target of the read that the first has started, and both get
  // that read's answer.
  const joined = navigation.follow(service.saveElsewhere([folder(desk, 'Three')]))
  release()
  expect(await Promise.all([reading, joined])).toEqual([true, true])
  // Sorted, because the order on show is not the point here, while the order in which followers
  // are told is.
  expect(shown().toSorted()).toEqual(['Mine', 'One', 'Three', 'Two'])
  const told = followed.mock.calls.flatMap(([{ resources }]) => resources as ContentResource[])
  // The window's own folder, "Mine", is on show but missing here: followers hear only of what
  // others saved.
  expect(told.map(({ title }) => title)).toEqual(['One', 'Two', 'Three'])
  expect(asked('changes') - before).toBe(3)
})

test('takes in what was saved while no announcement could reach it', async () => {
  const { service, navigation, desk, shown } = await start()
  service.saveElsewhere([folder(desk, 'One')])
  // No position exists at this point, so resume reads on from where the feed ended before the
  // window listed the store.
  await navigation.resume()
  expect(shown()).toEqual(['One'])
  service.saveElsewhere([folder(desk, 'Two')])
  // "Two" was never announced. It still arrives, because a known position reads on from its own
  // cursor and not from where the announcement begins.
  await navigation.follow(service.saveElsewhere([folder(desk, 'Three')]))
  service.saveElsewhere([folder(desk, 'Four')])
  await navigation.resume()
  expect(shown().toSorted()).toEqual(['Four', 'One', 'Three', 'Two'])
})

test('an open document shows what its editor has, without being read again', async () => {
  const { service, navigation, desk, held } = await start()
  const id = newContentId()
  const document = contentDocument('Roses')
  await navigation.apply([{ type: 'create-page', id, parentId: desk, title: 'Garden', document }])
  const shown = () => {
    const item = held(id)
    return [item.title, item.kind === 'page' && plainCopy(item.document)]
  }
  const written = (text: string) => contentDocument(text).editorState
  let text = 'Roses'
  // A mock, so that the test can tell when the editor's text is read. It looks at `text` anew on
  // each call, as an editor would answer with its current state.
  const editorState = vi.fn(() => written(text))
  const close = navigation.showDocument(id, editorState)

  await navigation.follow(service.saveElsewhere([{ type: 'rename', id, title: 'Plan' }]))
  // As when the editor hears of another device's change only now.
  text = 'Roses and beans'
  // The text changed after the feed was read and still shows, because the item holds a document
  // that asks the editor whenever it is read.
  expect(shown()).toEqual(['Plan', contentDocument(text)])
  const before = editorState.mock.calls.length
  await navigation.follow(service.saveElsewhere([{ type: 'rename', id, title: 'Plans' }]))
  // Taking in a change must not read the editor, since turning a long document into text after
  // every announcement would be slow.
  expect(editorState).toHaveBeenCalledTimes(before)

  // Closing reads the editor a last time and keeps that text. What the editor shows afterwards
  // belongs to something else and must not appear in this item.
  close()
  text = 'Another page'
  expect(shown()).toEqual(['Plans', contentDocument('Roses and beans')])
  const later = contentDocument('Peas')
  await navigation.follow(service.saveElsewhere([{ type: 'set-page', id, document: later }]))
  // With no editor open on it, the page takes its text from the feed again.
  expect(shown()).toEqual(['Plans', later])
})

test('lists everything it keeps again when it has fallen too far behind', async () => {
  const { service, navigation, store, storeId, desk, asked, shown } = await start()
  const other = newContentId()
  await navigation.apply([{ type: 'create-work', id: other, title: 'Other' }])
  const skipped = vi.fn()
  navigation.onSkip(skipped)
  const { sequence } = service.store
  // Brings the position to the end of the feed, so that the distance below is counted from
  // `sequence`.
  await navigation.follow({ storeId, workIds: [desk], after: sequence - 1, cursor: sequence })
  service.saveElsewhere([folder(other, 'Elsewhere')])
  const before = asked('changes')
  const range = { storeId, workIds: [desk], after: sequence }
  // The distance is 501, one more than the window is willing to catch up on. At 500 it would still
  // read the changes.
  expect(await navigation.follow({ ...range, cursor: sequence + 501 })).toBe(false)
  // Falling back to a listing must not cost a read of the feed first.
  expect(asked('changes')).toBe(before)
  expect(skipped).toHaveBeenCalledWith({ storeId, workIds: store.works.map(({ id }) => id) })
  // The announcement named only the inbox, yet the other Desk is listed again as well: after a
  // skip, anything kept of that store may be stale.
  await vi.waitFor(() => expect(shown(other)).toEqual(['Elsewhere']))
  // The feed started over: an announcement behind the last one sets the position back.
  expect(await navigation.follow({ ...range, cursor: sequence + 1 })).toBe(true)
  // This cursor is 500 behind the furthest one announced, so the position goes back to `sequence`,
  // and one read covers the single change after it.
  expect(asked('changes')).toBe(before + 1)
})

test('one walk serves everybody, and a refresh replaces it', async () => {
  const { service, navigation, store, asked, shown } = await start()
  const [garden, top] = [newContentId(), newContentId()]
  service.saveElsewhere([
    { type: 'create-work', id: garden, title: 'Garden' },
    folder(garden, 'Top', top),
    folder(top, 'Below'),
  ])
  // Lists the Desks alone. The window then knows the new Desk but holds none of its contents, so
  // loading it has to walk.
  await navigation.refresh([])
  const before = asked('list')
  await Promise.all([navigation.loadWork(garden), navigation.loadWork(garden)])
  // Three lists for two callers: one each for the Desk, "Top" and "Below".
  expect([asked('list') - before, shown(garden)]).toEqual([3, ['Top', 'Below']])

  const release = service.hold('list')
  // The first ask starts a refresh at once. The other nine find it running and are gathered into a
  // single one after it.
  for (let announced = 0; announced < 10; announced++) navigation.refreshSoon([garden])
  service.saveElsewhere([folder(garden, 'Late')])
  release()
  // A walk goes level by level, so "Late", which lies directly in the Desk, comes before "Below",
  // which lies inside "Top".
  await vi.waitFor(() => expect(shown(garden)).toEqual(['Top', 'Late', 'Below']))
  // Ten asks become two refreshes, each of the store's Desks and of four containers.
  await vi.waitFor(() => expect(store.loadingWorkIds.size).toBe(0))
  expect(asked('list') - before - 3).toBe(2 * 5)
})

test('starts again by itself until the home answers, six times', async () => {
  const service = contentServiceInMemory()
  const { navigation } = openWindow(service.bridge, journalInMemory())
  const resume = service.stop(OFFLINE)
  const times: number[] = []
  const began = Date.now()
  const request = vi.spyOn(service.bridge, 'request')
  request.mockImplementation(async () => {
    // Whole seconds since the start, because the clock also runs a little by itself.
    times.push(Math.round((Date.now() - began) / 1000))
    throw new Error(OFFLINE)
  })
  await navigation.initialize()
  // A failed start doesn't reject. It leaves its message in `error` and blocks the window while
  // the retries go on.
  expect([navigation.error, navigation.blocked]).toEqual([OFFLINE, true])
  await vi.advanceTimersByTimeAsync(60_000)
  // The pauses are 1, 2, 4, 8, 8 and 8 seconds: they double up to eight. The first try and six
  // more make seven, and nothing follows in the rest of the minute.
  expect(times).toEqual([0, 1, 3, 7, 15, 23, 31])
  request.mockRestore()
  resume()
  // Once the window has given up by itself, a call to initialize still starts it.
  await navigation.initialize()
  expect([navigation.error, navigation.blocked, navigation.works.length]).toEqual(['', false, 1])
})

test('goes on where the last run was', async () => {
  const { service, journal, storeId, navigation, held, close } = await start()
  await navigation.createWork('Garden')
  await navigation.createCanvas()
  // The selection reaches the journal some time after it was made. Closing before that would leave
  // the next window nothing to go on from.
  await vi.waitFor(async () => expect(await journal.get(`selection:${storeId}`)).toBeDefined())
  const { selected, work } = navigation
  close()
  // The new window shares only the service and the journal with the old one, so what it knows of
  // the selection came through them.
  const next = openWindow(service.bridge, journal).navigation
  await next.initialize()
  expect([next.selected, next.work, next.view]).toEqual([selected, work, 'canvas'])
  expect(held(next.selected?.id ?? '').title).toBe('Page 1')
})

test('a workspace that appears later brings its drafts before its pages show', async () => {
  const { service, team } = serviceWithWorkspace()
  const desk = newContentId()
  const command = { type: 'create-work', id: desk, title: 'Team', teamspace: general } as const
  service.saveElsewhere([command], team)
  const journal = journalInMemory()
  const draft = { kind: 'work', revision: 1, overview: { version: 1, editorState: 'Unsaved' } }
  // Stored under the workspace's store before any window exists, as if an earlier run had left it
  // behind.
  await journal.put(`draft:${team.identity.storeId}:${desk}`, draft)

  // Makes the first question for the workspaces fail. The window must start regardless, with only
  // the person's own Desk.
  service.fail('homes', OFFLINE)
  const { navigation } = openWindow(service.bridge, journal)
  await navigation.initialize()
  expect([navigation.error, navigation.works.length]).toEqual(['', 1])
  const draftsAtFirstSight: unknown[] = []
  // A synchronous watcher runs at the very moment the Desks change. A later flush would also pass
  // if the draft arrived just after its Desk, which is what must not happen.
  watch(
    () => navigation.works,
    () => draftsAtFirstSight.push(navigation.drafts.get(desk)),
    { flush: 'sync' },
  )
  await vi.advanceTimersByTimeAsync(1000)
  await vi.waitFor(() => expect(navigation.works).toHaveLength(2))
  expect(draftsAtFirstSight).toEqual([draft])

  // A failed answer is no reason to let a workspace go.
  service.fail('homes', OFFLINE)
  // The caller hears of the failure, but the workspace that is already on show stays.
  await expect(navigation.refreshHomes()).rejects.toThrow(OFFLINE)
  expect(navigation.works).toHaveLength(2)
})

test('shortcuts show their originals, asked for once until the next refresh', async () => {
  const { service, navigation, storeId, desk, asked, held } = await start()
  const [garden, rose, shortcut, dead] = [
    newContentId(),
    newContentId(),
    newContentId(),
    newContentId(),
  ]
  service.saveElsewhere([
    { type: 'create-work', id: garden, title: 'Garden' },
    folder(garden, 'Rose', rose),
    {
      type: 'create-shortcut',
      id: shortcut,
      parentId: desk,
      target: { storeId, resourceId: rose },
    },
    { type: 'create-shortcut', id: dead, parentId: desk, target: { storeId, resourceId: garden } },
  ])
  await navigation.refresh([desk])
  const original = (id: string) => {
    const item = held(id)
    return item.kind === 'shortcut' ? navigation.original(item) : undefined
  }
  // Reading an original answers at once with what is known. For one that isn't held yet, it also
  // starts the search, whose result shows later.
  expect(original(shortcut)).toBeUndefined()
  await vi.waitFor(() => expect(navigation.hasCatalogue(garden)).toBe(true))
  expect(original(shortcut)?.resource?.title).toBe('Rose')
  expect(original(dead)?.resource?.title).toBe('Garden')
  // One request was enough for both shortcuts.
  expect(asked('resolve')).toBe(1)

  service.saveElsewhere([{ type: 'delete-work', id: garden }])
  // Answers from before a refresh count as outdated, so the deleted original is asked for once
  // more.
  await navigation.refresh([desk])
  // Display code reads an original again and again. Three readings while the answer is on its way
  // must not become three requests.
  for (let reading = 0; reading < 3; reading++) original(dead)
  await vi.waitFor(() => expect(original(dead)?.status).toBe('deleted'))
  for (let reading = 0; reading < 3; reading++) original(dead)
  // Leaves time for a needless request to show up before the count.
  await vi.advanceTimersByTimeAsync(10)
  expect(asked('resolve')).toBe(2)
})

test('a shortcut to one’s own things in a team’s Desk shows there to nobody else', async () => {
  const { service, team } = serviceWithWorkspace()
  const { navigation, store } = openWindow(service.bridge, journalInMemory())
  const desk = newContentId()
  const command = { type: 'create-work', id: desk, title: 'Team', teamspace: general } as const
  service.saveElsewhere([command], team)
  await navigation.initialize()
  const [place, own] = [desk, store.home?.inboxId ?? ''].map((id) => store.resource(id))
  if (!place || !own) throw new Error('A Desk is missing.')
  // The original is the person's own and the place is a team's, so the shortcut is kept as an
  // overlay on that Desk.
  await navigation.createShortcut(own, place)
  const overlay = navigation.overlays(desk)[0]!
  expect([overlay?.workId, navigation.placeReadable(overlay)]).toEqual([own.id, true])
  service.saveElsewhere([{ type: 'delete-work', id: desk }], team)
  await navigation.refresh([])
  // First undefined, as it isn't known yet what became of the place, and false only after the
  // answer. Undefined must not be taken for a no.
  expect(navigation.placeReadable(overlay)).toBeUndefined()
  await vi.waitFor(() => expect(navigation.placeReadable(overlay)).toBe(false))
})

test('a file version comes from the device that has it, and its bytes are kept', async () => {
  // At first the other device can't deliver. Further down, the same mock is told to succeed.
  const fetchFile = vi.fn(async () => ({ done: false, problem: 'offline' }))
  const { service, navigation, desk, asked, held } = await start({ fetchFile, retryDelays: [] })
  const id = newContentId()
  const upload = { mediaType: 'text/plain', base64: btoa('Roses') }
  await navigation.apply([{ type: 'create-file', id, parentId: desk, title: 'a.txt', upload }])
  const file = held(id)
  if (file.kind !== 'file') throw new Error('The file is missing.')
  const reference = { storeId: file.homeStoreId, resourceId: id, versionId: file.currentVersion.id }
  service.fail('download', CONTENT_FILE_ELSEWHERE)
  await expect(navigation.download(reference)).rejects.toThrow(
    'This file isn’t on this device yet. Connect to the internet to download it.',
  )
  // When the fetch fails, there is no second request for the file.
  expect(asked('download')).toBe(1)
  fetchFile.mockResolvedValue({ done: true, problem: '' })
  service.fail('download', CONTENT_FILE_ELSEWHERE)
  const [one, two] = await Promise.all([
    navigation.download(reference),
    navigation.download(reference),
  ])
  // Both callers get the very same object. The count goes from one to three: one request that
  // failed and one after the fetch, shared by the two.
  expect([one.base64, two === one, asked('download')]).toEqual([upload.base64, true, 3])
  await navigation.download(reference)
  expect((await navigation.fileVersions(file)).length).toBe(1)
  await navigation.fileVersions(file)
  // The repeated download and the repeated history both came from the cache.
  expect([asked('download'), asked('versions')]).toEqual([3, 1])
  const other = { ...reference, versionId: newContentId() }
  // Answers every request with the earlier version, so a download of another version gets bytes
  // that aren't its own and has to reject them.
  vi.spyOn(service.bridge, 'request').mockResolvedValue(one)
  await expect(navigation.download(other)).rejects.toThrow(
    'Downloaded content does not match the requested file version.',
  )
})

test('only the newest choice shows its failure', async () => {
  const { service, navigation, store, held, desk } = await start()
  const garden = newContentId()
  service.saveElsewhere([{ type: 'create-work', id: garden, title: 'Garden' }])
  await navigation.refresh([])
  const work = held(garden)
  if (work.kind !== 'work') throw new Error('The Desk is missing.')
  service.fail('list', OFFLINE)
  // Not awaited, so that the next choice is made while this one is still loading.
  const choosing = navigation.chooseWork(work)
  await navigation.select(held(desk))
  await choosing
  // The failure belongs to a choice that the person has already left, so it must not show over the
  // newer one.
  expect(navigation.error).toBe('')
  service.fail('list', OFFLINE)
  await navigation.chooseWork(work)
  // The same failure without a newer choice does show. The chosen Desk stays chosen, and loading
  // has ended.
  expect([navigation.error, store.work?.id, navigation.loading]).toEqual([OFFLINE, garden, false])
})
