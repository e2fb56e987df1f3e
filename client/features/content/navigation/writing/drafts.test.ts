/*
 * Exercises unsaved drafts through a window's navigation, over a content service and a journal
 * that both live in memory. The shared setup makes one empty note; the tests type into it, save
 * it, make the service or the journal fail, and compare the window's draft with the saved document
 * and the journal's entry. Both stores are created outside the window, so closing it and opening
 * another over the same pair acts as a reload. Journal writes finish after an edit returns, so
 * tests wait for `unsafe` to turn false before relying on them.
 */
import { contentDocument, contentDocumentText } from '@zarvo/contracts/daemon'
import type { PageResource } from '@zarvo/content-domain/resources'
import { OpenDocument } from '@zarvo/content-engine/test/open-document'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { DiskFull } from '@zarvo/modules/content-journal'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openWindow } from '../../testing/index.ts'
import { newContentId } from '../state.ts'

const OFFLINE = 'The local service can’t be reached.'

/** A window with one note in General, and what an editor does with it. */
async function start() {
  const service = contentServiceInMemory()
  const journal = journalInMemory()
  const window = openWindow(service.bridge, journal)
  const { navigation, store } = window
  await navigation.initialize()
  const id = newContentId()
  const document = contentDocument('')
  const parentId = store.home?.inboxId ?? ''
  await navigation.apply([{ type: 'create-page', id, parentId, title: 'Note', document }])
  // Reads the store afresh on each call, because every save gives the note a new revision and a
  // kept copy would go stale.
  const note = () => store.resource(id) as PageResource
  /** Types as an editor does: over the draft's revision, or the item's where there is no draft. */
  function type(text: string): void {
    const revision = navigation.drafts.get(id)?.revision ?? note().revision
    navigation.edit(note(), { kind: 'page', revision, document: contentDocument(text) })
  }
  const saved = () => contentDocumentText(note().document)
  // Has to match the key that drafts.ts builds, or lookups in the journal would miss the entry.
  const key = `draft:${service.store.identity.storeId}:${id}`
  return { ...window, service, journal, id, note, type, saved, key }
}

test('a draft is unsafe until the journal has its last change, and goes once it is saved', async () => {
  const { journal, navigation, id, note, type, saved, key } = await start()
  const put = vi.spyOn(journal, 'put')
  type('R')
  type('Ro')
  expect(navigation.unsafe).toBe(true)
  // Set after both edits, yet it still hits the first write, since neither has reached the
  // journal. That write fails and leaves the key marked as lacking, so the second write puts the
  // draft as it is by then, "Ro". The error of the first stays on show.
  put.mockRejectedValueOnce(new Error('The disk is full.'))
  await vi.waitFor(() => expect(navigation.unsafe).toBe(false))
  expect(navigation.error).toBe(
    'Draft not retained on this device. Keep this window open. The disk is full.',
  )
  expect(await journal.get(key)).toMatchObject({ document: contentDocument('Ro') })
  const saves = [navigation.save(note()), navigation.save(note())]
  // A second save of the same item joins the one under way: both calls return the very same
  // promise.
  expect(saves[0]).toBe(saves[1])
  await Promise.all(saves)
  expect([saved(), navigation.drafts.has(id), await journal.get(key)]).toEqual([
    'Ro',
    false,
    undefined,
  ])
})

test('what is typed while a draft is saved stays, over what was saved', async () => {
  const { service, navigation, id, note, type, saved } = await start()
  type('Rose')
  // Keeps the save in flight, so that the next typing lands between sending "Rose" and its
  // receipt.
  const release = service.hold('apply')
  const saving = navigation.save(note())
  await vi.waitFor(() => expect(navigation.busy).toBe(true))
  type('Roses')
  release()
  await saving
  // The receipt covers "Rose" while the draft says "Roses", so the draft is not dropped but moved
  // onto the revision just saved. Without that move, the next save would be based on an outdated
  // revision.
  expect([saved(), navigation.drafts.get(id)?.revision]).toEqual(['Rose', note().revision])
  await navigation.renameResource(note(), 'Garden')
  await navigation.setIcon(note(), { name: 'star' })
  // A rename and a new icon raise the note's revision too, and the draft has to follow this
  // window's own changes.
  expect(navigation.drafts.get(id)?.revision).toBe(note().revision)
  await navigation.save(note())
  expect([saved(), navigation.drafts.size, navigation.error]).toEqual(['Roses', 0, ''])
})

test('a draft never goes over what somebody else typed, unless the person says so', async () => {
  const { service, navigation, id, note, type, saved } = await start()
  type('Mine')
  const page = new OpenDocument(service.store, id)
  page.write(0, 'Theirs')
  page.save()
  // Typing doesn't refuse a new name or icon, by somebody who has not heard of it either.
  const seen = note()
  expect(await navigation.renameResource(seen, 'Garden'), navigation.error).toBe(true)
  page.write(0, ' too')
  page.save()
  // Passes the revision seen before " too" was saved, so the icon is set from an outdated view of
  // the note.
  const isSaved = await navigation.apply([{ type: 'set-icon', id, icon: { name: 'star' } }], {
    [id]: seen.revision,
  })
  expect(isSaved, navigation.error).toBe(true)

  // The window's own rename and icon must not carry the draft past the other person's text. This
  // save therefore leaves "Theirs too" in place and keeps the draft.
  await navigation.save(note())
  expect([saved(), navigation.drafts.size]).toEqual(['Theirs too', 1])
  // Puts the draft over the current revision, which is how the person agrees to replace the other
  // text.
  navigation.useLatestRevision(note())
  await navigation.save(note())
  expect([saved(), navigation.drafts.size]).toEqual(['Mine', 0])
})

test('a reload brings drafts back, and a second start-up leaves newer ones alone', async () => {
  const { service, journal, navigation, id, note, type, close } = await start()
  type('Kept')
  await vi.waitFor(() => expect(navigation.unsafe).toBe(false))
  close()
  const next = openWindow(service.bridge, journal)
  await next.navigation.initialize()
  expect(next.navigation.drafts.get(id)).toEqual(navigation.drafts.get(id))
  // From here the newer draft exists in memory only, while the journal still has "Kept". Starting
  // up again reads that older entry and must not put it over the draft.
  vi.spyOn(journal, 'put').mockRejectedValue(new Error('The disk is full.'))
  const newer = { kind: 'page', revision: 1, document: contentDocument('Newer') } as const
  // An edit takes just the id and the store's id from the item, so the closed window's note will
  // do.
  next.navigation.edit(note(), newer)
  await next.navigation.initialize()
  expect(next.navigation.drafts.get(id)).toEqual(newer)
})

test('a full disk keeps nobody from reading or deleting, and drafts come back once there is room', async () => {
  const { service, journal, id, type, navigation, close } = await start()
  type('Kept')
  await vi.waitFor(() => expect(navigation.unsafe).toBe(false))
  close()
  // Comes after the wait above, which uses real time, and before the next window opens, so that
  // the timers it starts can be moved forward by hand.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const shut = (['get', 'entries', 'put', 'remove'] as const).map((name) =>
    vi.spyOn(journal, name).mockRejectedValue(new DiskFull(undefined)),
  )
  const next = openWindow(service.bridge, journal)
  await next.navigation.initialize()
  expect(next.navigation.error).toBe('The disk is full. Make some room on it.')
  expect(await next.navigation.keptDocumentUpdates(id)).toEqual([])
  const other = newContentId()
  const parentId = next.store.home?.inboxId ?? ''
  expect(
    await next.navigation.apply([{ type: 'create-folder', id: other, parentId, title: 'Old' }]),
  ).toBe(true)
  expect(await next.navigation.apply([{ type: 'delete', id: other }])).toBe(true)
  // The draft could not be read from the journal, and both operations were saved without being
  // written there, so nothing is left pending.
  expect([next.navigation.drafts.has(id), next.navigation.pending]).toEqual([false, []])
  // Now the service fails as well as the journal, so the change is neither saved nor kept on the
  // device, and the message has to say both.
  service.fail('apply', 'The disk is full.')
  await next.navigation.apply([
    { type: 'create-folder', id: newContentId(), parentId, title: 'New' },
  ])
  expect(next.navigation.error).toBe(
    'Not saved yet: The disk is full. Your change isn’t kept on this device yet: keep Zarvo open. It is retried automatically.',
  )

  for (const spy of shut) spy.mockRestore()
  // Nothing calls for a new start-up here: the window tries the journal again by itself within
  // these ten seconds. The closed window's draft, still in memory, serves as the expected value.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(next.navigation.drafts.get(id)).toEqual(navigation.drafts.get(id))
})

test('drafts keep their Desk, and are discarded only by the person', async () => {
  const { service, navigation, store, id, note, type } = await start()
  const desk = store.inbox
  if (!desk) throw new Error('General is missing.')
  type('Mine')
  // The draft is filed under the note's id, so the Desk is matched through the note's `workId`.
  expect(navigation.hasDrafts(desk)).toBe(true)
  expect(await navigation.deleteWork(desk)).toBe(false)
  expect(navigation.error).toBe('Save or discard this Desk’s unsaved drafts before deleting it.')
  expect(await navigation.deleteResource(note())).toBe(false)
  expect(navigation.error).toBe(
    'Save or discard unsaved changes to this resource before deleting it.',
  )

  service.fail('apply', OFFLINE)
  await navigation.save(note())
  expect(navigation.pending).toHaveLength(1)
  await navigation.save(note())
  // Dismissing one operation leaves none, which shows that the second save did not queue another.
  await navigation.dismiss(navigation.pending[0]!)
  expect([navigation.pending.length, navigation.drafts.has(id)]).toEqual([0, true])
  // Removes the journal's entry first and then the draft in memory, so afterwards neither the Desk
  // nor the window counts anything as unsaved.
  await navigation.discardDraft(note())
  expect([navigation.hasDrafts(desk), navigation.unsafe]).toEqual([false, false])
})
