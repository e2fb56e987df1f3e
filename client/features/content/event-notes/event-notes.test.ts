/*
 * Runs the event notes store against an in-memory service with a personal store and a workspace
 * store, and checks what both hold afterwards. Each test opens a fresh window through one helper,
 * which records the window's requests and can slip in a write just before a delete is sent. The
 * first test covers making a note and making it again; the others move it to a Desk, undisturbed
 * and then with writes that come in between the copy and the delete.
 */
import { randomUUID } from 'node:crypto'
import {
  eventNoteId,
  meetingsEventRuzavureId,
  movedEventNoteId,
} from '@zarvo/content-domain/event-notes'
import type { ContentResourceOf } from '@zarvo/content-domain/resources'
import { newEvent } from '@zarvo/content-engine/test/planning'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument, contentDocumentText } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test, vi } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { useEventNotesStore } from './event-notes-store.ts'

const context = { viewer: { accountId: ana, deviceId: 'laptop' } }

/** Ana's window, with an event in a Desk that she shares. */
async function openPlanned() {
  const { service, team } = serviceWithWorkspace()
  const [desk, event] = [randomUUID(), randomUUID()]
  save(
    team,
    [
      { type: 'create-work', id: desk, title: 'Garden', teamspace: general },
      {
        type: 'create-calendar-event',
        id: event,
        parentId: desk,
        event: newEvent({ title: 'Planting day' }),
      },
    ],
    context,
  )
  const request = vi.fn(service.bridge.request)
  const { navigation } = openWindow({ request }, journalInMemory())
  await navigation.initialize()
  await navigation.loadWork(desk)
  const target = { storeId: team.identity.storeId, resourceId: event }
  const homeId = service.store.identity.storeId
  // Goes to the service directly and not through the recorded request, so it shows what a store
  // holds and adds nothing to the recorded calls.
  const read = (resourceId: string, storeId = homeId) =>
    service.bridge
      .request({ method: 'read', reference: { storeId, resourceId } })
      .then((item) => item as ContentResourceOf<'page'>)
  /** Does something right before the window deletes an item. */
  const beforeDeleting = (act: () => void) =>
    request.mockImplementation(async (value) => {
      const isDeleting =
        value.method === 'apply' && value.operation.commands.some(({ type }) => type === 'delete')
      if (isDeleting) {
        // Put back before acting, so the interruption happens once and a second move runs
        // undisturbed.
        request.mockImplementation(service.bridge.request)
        act()
      }
      return service.bridge.request(value)
    })
  const notes = useEventNotesStore()
  return { service, team, navigation, notes, desk, target, homeId, read, request, beforeDeleting }
}

const write = (id: string, text: string): ContentCommand => ({
  type: 'set-page',
  id,
  document: contentDocument(text),
})

test('an event has one note, made with its Journal when it is first wanted, and again once deleted', async () => {
  const { navigation, notes, target, homeId, read, request } = await openPlanned()
  // Both calls start before either finishes: the second finds the promise of the first in `making`
  // and shares it.
  const made = await Promise.all([1, 2].map(() => notes.ensure(navigation, target)))
  const id = eventNoteId(homeId, target)
  expect(made).toEqual([id, id])
  // One inner list for each apply, so that a second apply would show up as a second list.
  const sent = request.mock.calls.flatMap(([value]) =>
    value.method === 'apply' ? [value.operation.commands.map(({ type }) => type)] : [],
  )
  expect(sent).toEqual([['create-work', 'create-ruzavure', 'create-page']])
  // The target has no title, so this one was taken from the saved event.
  expect(await read(id)).toMatchObject({ title: 'Planting day', event: target })

  await navigation.deleteResource(navigation.resource(id)!)
  // Generation 0 now resolves as deleted and has no moved copy, so the search goes on to
  // generation 1.
  expect(await notes.ensure(navigation, target)).toBe(eventNoteId(homeId, target, 1))
})

test('a note that is moved to a shared Desk stays the one on its event', async () => {
  const { team, navigation, notes, desk, target, read } = await openPlanned()
  const { storeId } = team.identity
  const noteId = (await notes.ensure(navigation, target))!
  await navigation.apply([write(noteId, 'Bring spades')])
  const shared = navigation.works.find(({ id }) => id === desk)!
  const id = (await notes.moveToDesk(navigation, await read(noteId), shared, general.policyId))!
  const moved = await read(id, storeId)
  expect(moved).toMatchObject({ title: 'Planting day', event: target })
  expect(contentDocumentText(moved.document)).toBe('Bring spades')
  expect([navigation.resource(noteId), navigation.selectedId]).toEqual([undefined, id])
  // The first identity is deleted here too, but its moved copy is found before generation 1 is
  // tried.
  expect(await notes.ensure(navigation, target)).toBe(id)

  const [journal, meetings] = notes.journals()
  expect(meetings).toEqual({
    baseId: moved.workId,
    eventRuzavureId: meetingsEventRuzavureId(moved.workId),
    personal: false,
  })
  // What plugins show beside notes on events goes on showing.
  expect(notes.pluginRuzavures(moved, 'dock')).toEqual([
    meetings!.eventRuzavureId,
    journal!.eventRuzavureId,
  ])
})

test('a note that is written on while it moves loses nothing', async () => {
  const { service, team, navigation, notes, desk, target, read, beforeDeleting } =
    await openPlanned()
  const { storeId } = team.identity
  const noteId = (await notes.ensure(navigation, target))!
  const move = async () => {
    const shared = navigation.works.find(({ id }) => id === desk)!
    return notes.moveToDesk(navigation, await read(noteId), shared, general.policyId)
  }
  // The copy exists by now, but this write raises the note's revision above the one that the
  // delete names, so the delete is refused and the note stays.
  beforeDeleting(() => save(service.store, [write(noteId, 'And gloves')], context))
  expect(await move()).toBeUndefined()
  expect(contentDocumentText((await read(noteId)).document)).toBe('And gloves')
  // The copy is still at revision 1, as nobody wrote on it, so this try brings it up to date
  // before deleting the note.
  const id = (await move())!
  expect(contentDocumentText((await read(id, storeId)).document)).toBe('And gloves')
})

test('a note stays when its copy was written on as well', async () => {
  const { service, team, navigation, notes, desk, target, read, beforeDeleting } =
    await openPlanned()
  const noteId = (await notes.ensure(navigation, target))!
  const shared = navigation.works.find(({ id }) => id === desk)!
  const move = async () =>
    notes.moveToDesk(navigation, await read(noteId), shared, general.policyId)
  // Both sides change after the copy is made, so neither text may replace the other.
  beforeDeleting(() => {
    save(service.store, [write(noteId, 'Mine')], context)
    save(team, [write(movedEventNoteId(noteId), 'Theirs')], context)
  })
  // Stops at the delete and leaves note and copy with different texts, which is where the next try
  // starts.
  await move()
  // The copy is past revision 1 and this window has no later write of its own on record, so
  // `renewCopy` refuses to overwrite it.
  expect(await move()).toBeUndefined()
  expect(navigation.error).toMatch(/^This note is in the Desk’s Meetings already/)
  expect(contentDocumentText((await read(noteId)).document)).toBe('Mine')
})
