/*
 * Puts a window's write path under test against a service and a journal held in memory. `inMemory`
 * makes those two, `started` brings a window up with General open, and `oneWindow` joins both
 * steps. Tests that need a second window or other options call `openWindow` themselves on the same
 * service and journal, which is how one run finds what another left behind. The tests stop, hold,
 * refuse or fail the service's methods, then compare `shown`, which reads the window's store, with
 * `saved`, which asks the service.
 */
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { type ContentWindow, openWindow } from '../../testing/index.ts'
import { newContentId } from '../state.ts'

// With `shouldAdvanceTime` the faked clock also moves along with real time, so short waits end by
// themselves while a test can still jump ahead over long retry delays.
beforeEach(() => void vi.useFakeTimers({ shouldAdvanceTime: true }))
afterEach(() => void vi.useRealTimers())

const OFFLINE = 'The local service can’t be reached.'
/**
 * Seeing this text also proves that retention had the operation: `keep` would use the `unkept`
 * message otherwise.
 */
const KEPT = `Not saved yet: ${OFFLINE} Your change is kept on this device and retried automatically.`

function inMemory() {
  const service = contentServiceInMemory()
  const journal = journalInMemory()
  const { storeId } = service.store.identity
  /** The names that the store itself holds at a place. */
  const saved = (parentId: string | null) =>
    service.store
      .request({ method: 'list', storeId, parentId }, {})
      .resources.map(({ title }) => title)
  return { service, journal, storeId, saved }
}

/** A window that has opened General. */
async function started(window: ContentWindow) {
  const { navigation, store } = window
  await navigation.initialize()
  const desk = store.inbox
  if (!desk) throw new Error(`General is missing: ${navigation.error}`)
  await navigation.loadWork(desk.id)
  // Includes what pending operations are predicted to do, so a folder can stand here before
  // `saved` lists it.
  const shown = (id = desk.id) => store.catalogue(id).map(({ title }) => title)
  return { ...window, desk, shown }
}

async function oneWindow() {
  const memory = inMemory()
  return { ...memory, ...(await started(openWindow(memory.service.bridge, memory.journal))) }
}

/**
 * Pass an `id` when later commands or checks have to name the folder; otherwise each call makes a
 * new one.
 */
const folder = (parentId: string, title: string, id = newContentId()): ContentCommand => ({
  type: 'create-folder',
  id,
  parentId,
  title,
})

test('a change that can’t be sent shows, is kept, and is tried again until it is saved', async () => {
  const { service, journal, saved } = inMemory()
  const automatic = openWindow(service.bridge, journal, {})
  const { navigation, desk, shown } = await started(automatic)
  const start = service.stop(OFFLINE)
  const tries: number[] = []
  const began = Date.now()
  const request = vi.spyOn(service.bridge, 'request')
  // Stands in for every method but notes only the `apply` tries, in seconds since `began`.
  // Rounding absorbs the little real time that the faked clock adds.
  request.mockImplementation(async ({ method }) => {
    if (method === 'apply') tries.push(Math.round((Date.now() - began) / 1000))
    throw new Error(OFFLINE)
  })
  expect(await navigation.apply([folder(desk.id, 'Roses')])).toBe(false)
  expect([navigation.error, navigation.unsafe, navigation.unsaved.size]).toEqual([KEPT, false, 1])
  expect(shown()).toEqual(['Roses'])
  await vi.advanceTimersByTimeAsync(75_000)
  // The gaps are 1, 3, 10, 30 and 30 seconds, so the last delay repeats. The next try would come
  // at about 104 seconds, which the further 30 seconds after the first 75 just reach.
  expect(tries).toEqual([0, 1, 4, 14, 44, 74])
  start()
  request.mockRestore()
  await vi.advanceTimersByTimeAsync(30_000)
  expect([saved(desk.id), navigation.pending]).toEqual([['Roses'], []])
})

test('a kept change is sent at once when the service is back', async () => {
  const { service, journal, saved } = inMemory()
  const { navigation, desk } = await started(
    openWindow(service.bridge, journal, { retryDelays: [600_000] }),
  )
  const start = service.stop(OFFLINE)
  await navigation.apply([folder(desk.id, 'Roses')])
  // Resuming while the service is still stopped must leave the change pending, or the second
  // `resume` would have nothing to send.
  await navigation.resume()
  start()
  await navigation.resume()
  await vi.waitFor(() => expect(navigation.pending).toEqual([]))
  expect(saved(desk.id)).toEqual(['Roses'])
})

test('a kept change holds back what touches the same items, and nothing else', async () => {
  const { service, navigation, store, desk, saved, shown } = await oneWindow()
  const [roses, other] = [newContentId(), newContentId()]
  await navigation.apply([folder(desk.id, 'Roses', roses)])
  await navigation.apply([{ type: 'create-work', id: other, title: 'Other' }])
  const start = service.stop(OFFLINE)
  await navigation.apply([{ type: 'rename', id: roses, title: 'Red roses' }])
  // The new folder names Roses as its parent, and the kept rename acts on Roses. That shared item
  // is enough to turn this one away before it becomes pending.
  expect(await navigation.apply([folder(roses, 'Thorns')])).toBe(false)
  expect(navigation.error).toBe(
    'An earlier change to Red roses hasn’t saved yet, so this one wasn’t made. Try again once it saves.',
  )
  expect(shown()).toEqual(['Red roses'])
  // Other shares no item with the kept rename, so this change is taken on and becomes the second
  // pending one, although it can't be saved yet either.
  await navigation.apply([{ type: 'rename', id: other, title: 'Another' }])
  expect([navigation.pending.length, store.resourceTitle(other)]).toEqual([2, 'Another'])

  start()
  expect(await navigation.apply([folder(roses, 'Thorns')])).toBe(true)
  await vi.waitFor(() => expect(navigation.pending).toEqual([]))
  expect([saved(null), saved(desk.id), saved(roses)]).toEqual([
    ['General', 'Another'],
    ['Red roses'],
    ['Thorns'],
  ])
})

test('a change whose answer was lost is saved once', async () => {
  const { service, navigation, desk, saved, shown } = await oneWindow()
  const listener = vi.fn()
  navigation.onSave(listener)
  service.lose('apply', OFFLINE)
  expect(await navigation.apply([folder(desk.id, 'Roses')])).toBe(false)
  const operation = navigation.pending[0]!
  // Both calls are made before either is awaited. The first saves the operation; the second finds
  // it dealt with and answers false, without a second folder or a second call of the listener.
  const [first, second] = [navigation.submit(operation), navigation.submit(operation)]
  expect(await Promise.all([first, second])).toEqual([true, false])
  expect([saved(desk.id), shown(), navigation.error]).toEqual([['Roses'], ['Roses'], ''])
  expect(listener).toHaveBeenCalledTimes(1)
})

test('a refused change is taken back with its reason, and never comes back', async () => {
  const { service, journal, navigation, store, desk, storeId, saved, shown } = await oneWindow()
  const [kept, made] = [newContentId(), newContentId()]
  await navigation.apply([folder(desk.id, 'Kept', kept)])
  // Holding the answers keeps both operations pending, so that their predicted effects can be
  // looked at before the refusal arrives.
  const release = service.hold('apply')
  service.refuse('conflict', 'Somebody else was here.')
  const before = navigation.apply([folder(desk.id, 'Before')])
  const saving = navigation.apply([{ type: 'delete', id: kept }, folder(desk.id, 'Made', made)])
  const creation = navigation.creation(made)
  // Sets up a rename of an item that will never exist, which `withdraw` has to cancel.
  store.renamingResource = store.resource(made)
  expect([shown(), navigation.deletedIds.has(kept)]).toEqual([['Before', 'Made'], true])
  release()
  expect([await before, await saving]).toEqual([true, false])
  expect([navigation.error, await creation]).toEqual(Array(2).fill('Somebody else was here.'))
  expect([shown(), navigation.pending, store.renamingResource]).toEqual([
    ['Kept', 'Before'],
    [],
    undefined,
  ])
  // The two ids end up the opposite way round: `withdraw` takes Kept out of `deletedIds` because
  // it was not deleted after all, and adds Made because its creation was refused.
  expect([kept, made].map((id) => navigation.deletedIds.has(id))).toEqual([false, true])

  const [key, mark] = (await journal.entries(`dismissed:${storeId}:`))[0]!
  expect([mark, await journal.entries('operation:')]).toEqual([true, []])
  const commands = [folder(desk.id, 'Made', made)]
  // The operation id is the last part of the key `dismissed:store:operation`. Sending it past the
  // window shows that the service itself turns a given-up id away.
  const operation = { storeId, operationId: key.split(':').at(-1)!, revisions: {}, commands }
  const again = await service.bridge.request({ method: 'apply', operation })
  expect(again).toMatchObject({ status: 'refused', error: { code: 'invalid' } })
  expect(saved(desk.id)).toEqual(['Kept', 'Before'])
})

test('what this window saved itself is never in its own way; what others saved is', async () => {
  const { service, navigation, store, desk } = await oneWindow()
  const id = newContentId()
  const making = navigation.apply([{ type: 'create-work', id, title: 'Garden' }])
  const seen = store.works.filter((work) => work.id === id)[0]!
  // All four start from `seen`, which was read while the Desk was only predicted. They succeed
  // because the window notes the revisions of its own saves.
  const changes = [
    making,
    navigation.renameResource(seen, 'Roses'),
    navigation.renameResource(seen, 'Red roses'),
    navigation.archiveWork(seen),
  ]
  expect(await Promise.all(changes), navigation.error).toEqual([true, true, true, true])

  const note = newContentId()
  await navigation.apply([folder(desk.id, 'Note', note)])
  const present = store.resource(note)
  if (!present) throw new Error('The folder is missing.')
  service.saveElsewhere([{ type: 'rename', id: note, title: 'Theirs' }])
  // `present` was read before the rename made elsewhere, so its revision is out of date and the
  // change is refused. The lists are then read again, which brings in the other title.
  expect(await navigation.renameResource(present, 'Mine')).toBe(false)
  expect(store.resourceTitle(note)).toBe('Theirs')
})

test('a change made while the window starts up again is made after that', async () => {
  const { service, navigation, desk, saved } = await oneWindow()
  const release = service.hold('home')
  const starting = navigation.initialize()
  const saving = navigation.apply([folder(desk.id, 'Roses')])
  // Gives the operation time to go out too early; `perform` has to wait for the start, which the
  // held `home` request keeps open.
  await vi.advanceTimersByTimeAsync(10)
  expect([navigation.busy, saved(desk.id)]).toEqual([true, []])
  release()
  await starting
  expect([await saving, saved(desk.id)]).toEqual([true, ['Roses']])
})

test('another run takes kept changes up; what was discarded in one window stays away in all', async () => {
  const { service, journal, navigation, desk, close, saved } = await oneWindow()
  const start = service.stop(OFFLINE)
  await navigation.apply([folder(desk.id, 'Wanted')])
  const wanted = navigation.pending[0]!
  // An operation without commands does not parse, so the next run refuses it with the message
  // expected below, and Wanted must survive beside it.
  await journal.put(`operation:${wanted.storeId}:broken`, { ...wanted, commands: [] })
  close()
  start()

  const one = await started(openWindow(service.bridge, journal))
  expect(one.navigation.error).toBe('Choose 1–256 content commands.')
  const stop = service.stop(OFFLINE)
  await one.navigation.apply([{ type: 'create-work', id: newContentId(), title: 'Unwanted' }])
  stop()
  const two = await started(openWindow(service.bridge, journal))
  const names = two.navigation.pending.map(
    ({ commands: [first] }) => 'title' in first! && first.title,
  )
  expect(names).toEqual(expect.arrayContaining(['Wanted', 'Unwanted']))

  const unwanted = one.navigation.pending[1]!
  // The service does not hear of it, so only the journal can tell the other window.
  service.fail('discard-pending', OFFLINE)
  await one.navigation.dismiss(unwanted)
  expect([one.navigation.notice, one.store.works.length]).toEqual(['Change discarded', 1])
  // Leaving an operation puts a new array in `pending` and does not alter the old one, so this
  // loop still reaches both. Unwanted is dropped on its `dismissed` mark in the journal.
  for (const operation of two.navigation.pending) await two.navigation.submit(operation)
  expect([two.navigation.pending, saved(null), saved(desk.id)]).toEqual([
    [],
    ['General'],
    ['Wanted'],
  ])
})

test('what a save closes: tabs, the active item and the chosen Desk', async () => {
  const { navigation, store, desk, storeId } = await oneWindow()
  const [top, below, other] = [newContentId(), newContentId(), newContentId()]
  await navigation.apply([folder(desk.id, 'Top', top), folder(top, 'Below', below)])
  await navigation.createWork('Garden')
  const garden = store.work
  await navigation.apply([{ type: 'create-work', id: other, title: 'Other' }])
  const item = store.resource(below)
  if (!item || !garden) throw new Error('Something is missing.')
  await navigation.select(item)
  await navigation.apply([{ type: 'move', id: top, destination: { storeId, resourceId: other } }])
  // Below moves along with Top, so its tab closes too, though the command names only Top.
  expect([top, below].map((id) => navigation.movedIds.has(id))).toEqual([true, true])
  await navigation.apply([{ type: 'delete', id: top }])
  expect([navigation.deletedIds.has(below), store.selectedId]).toEqual([true, undefined])
  await navigation.archiveWork(garden)
  // When the chosen Desk is archived, `close` takes the first active Desk that is not the inbox.
  // With General passed over, that leaves Other.
  expect(store.work?.title).toBe('Other')
})

test('a folder with more in it than an operation can name is moved and deleted all the same', async () => {
  const { service, navigation, store, desk, storeId, saved, shown } = await oneWindow()
  const [top, other] = [newContentId(), newContentId()]
  service.saveElsewhere([
    folder(desk.id, 'Top', top),
    { type: 'create-work', id: other, title: 'Other' },
  ])
  const url = 'https://garden.example/'
  for (let batch = 0; batch < 5; batch++) {
    // Batches of 250 stay within the 256 commands that an operation may have. Five of them make
    // 1250 links, and with Top itself the Desk lists 1251 items.
    const links = Array.from({ length: 250 }, (_, index): ContentCommand => {
      const title = `${batch}.${index}`
      return { type: 'create-web-link', id: newContentId(), parentId: top, title, url }
    })
    service.saveElsewhere(links)
  }
  await navigation.refresh([desk.id])
  expect(shown()).toHaveLength(1251)
  const destination = { storeId, resourceId: other }
  // `baselines` cuts the revisions at `MAX_REVISIONS` but puts the named items first, so Top's own
  // revision is still checked.
  expect(await navigation.apply([{ type: 'move', id: top, destination }]), navigation.error).toBe(
    true,
  )
  expect([store.catalogue(other).length, shown()]).toEqual([1251, []])
  expect(await navigation.apply([{ type: 'delete', id: top }]), navigation.error).toBe(true)
  expect(saved(other)).toEqual([])
})

test('without the change feed, a save is listed again before it counts', async () => {
  const { service, navigation, desk, shown } = await oneWindow()
  service.fail('changes', OFFLINE)
  expect(await navigation.apply([folder(desk.id, 'Roses')])).toBe(true)
  expect(shown()).toEqual(['Roses'])
  service.fail('changes', OFFLINE)
  // With listing failing as well, `settle` throws after the service has accepted the operation. It
  // therefore stays pending and is reported as kept, and Thorns goes on showing.
  service.fail('list', OFFLINE)
  expect(await navigation.apply([folder(desk.id, 'Thorns')])).toBe(false)
  expect([navigation.error, shown()]).toEqual([KEPT, ['Roses', 'Thorns']])
  expect(await navigation.submit(navigation.pending[0]!)).toBe(true)
  expect([navigation.pending, shown()]).toEqual([[], ['Roses', 'Thorns']])
})

test('nothing is blocked while a change is saved, so menus stay open', async () => {
  const { navigation, desk } = await oneWindow()
  const seen: boolean[] = []
  const stop = watch(
    () => navigation.blocked,
    (blocked) => seen.push(blocked),
    { flush: 'sync' },
  )
  expect(await navigation.apply([folder(desk.id, 'Beds')])).toBe(true)
  stop()
  expect(seen).toEqual([])
})
