/*
 * Checks how views of one text file pass edits to one another, save them and fall back on the
 * journal. startFile sets up an in-memory service and one window with a single file, and its open
 * mounts a further view of that file in a scope of its own. Time is faked, so a test moves only by
 * rest: a short rest lets views hear each other, a long one also outlasts the pause before a save.
 * Tests then compare texts, states, the number of saves and what the journal still holds.
 */
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { effectScope, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { channelsOnClock } from '../../testing/channels.ts'
import { openWindow } from '../../testing/index.ts'
import { contentTextUpload } from '../../uploads/index.ts'
import { useDocumentCollaboration } from './index.ts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('BroadcastChannel', channelsOnClock().Channel)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * The default of 10 ms stays well below the 650 ms pause in unsaved.ts, so nothing is saved on
 * schedule yet; 1000 ms goes past it.
 */
const rest = (milliseconds = 10) => vi.advanceTimersByTimeAsync(milliseconds)
const upload = (text: string) => contentTextUpload(text, 'text/plain', 'en-US')

/** A text file, which can be opened in as many views as somebody likes. */
async function startFile(text: string) {
  const service = contentServiceInMemory()
  const { navigation, store } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  await navigation.createWork('Garden', { files: [{ title: 'peas.txt', upload: upload(text) }] })
  const { id } = store.resources.find(({ kind }) => kind === 'file')!
  return {
    service,
    navigation,
    id,
    saves: vi.spyOn(navigation, 'updateDocument'),
    // The returned active ref lets a test hide or show the view later, and close stops this view's
    // scope alone.
    async open(isActive = true) {
      const active = shallowRef(isActive)
      const scope = effectScope()
      const view = scope.run(() =>
        useDocumentCollaboration(
          navigation,
          () => store.resource(id),
          () => true,
          () => active.value,
        ),
      )!
      await rest()
      return { ...view, active, close: () => scope.stop() }
    },
  }
}

test.each(['Peas', ''])(
  'views of “%s” follow one another, and each saves its own',
  async (text) => {
    const { saves, open } = await startFile(text)
    const [one, other] = [await open(), await open()]
    one.setText(`${text} in rows`)
    await rest()
    // The other view already has the text but counts as saved, since only the view that wrote an
    // edit has to save it.
    expect([other.text.value, one.state.value, other.state.value]).toEqual([
      `${text} in rows`,
      'retained',
      'saved',
    ])
    await rest(1000)
    expect([saves.mock.calls.length, one.state.value]).toEqual([1, 'saved'])
    one.close()
    other.close()
    // Both views are gone by now, so no living one can supply this text.
    expect((await open()).text.value).toBe(`${text} in rows`)
  },
)

test('a view that stays saves what another one could not save as it closed', async () => {
  const { navigation, id, saves, open } = await startFile('Peas')
  const [one, other] = [await open(), await open()]
  one.setText('Peas in rows')
  // Meant for the save that closing sends off. No time has passed since the edit, so no scheduled
  // save can use up this answer first.
  saves.mockResolvedValueOnce(false)
  one.close()
  await rest()
  expect(other.state.value).toBe('retained')
  await rest(1000)
  // Two calls: the refused one from closing, then the one by the view that adopted the update.
  expect([saves.mock.calls.length, other.state.value]).toEqual([2, 'saved'])
  expect(await navigation.keptDocumentUpdates(id)).toEqual([])
})

test('what an agent writes while a save is on its way is read once that has ended', async () => {
  const { service, navigation, id, open } = await startFile('Peas')
  const view = await open()
  view.setText('Peas in rows')
  const release = service.hold('apply')
  // The save starts after 650 ms and then hangs, which keeps the view in saving.
  await rest(1000)
  const command = { type: 'replace-file' as const, id, upload: upload('Sweet Peas in rows') }
  // The newer revision is known now, but follow in open-document.ts returns early while a save is
  // on its way. The end of that save calls it again.
  await navigation.follow(service.saveElsewhere([command]))
  expect([view.state.value, view.text.value]).toEqual(['saving', 'Peas in rows'])
  release()
  await rest(1000)
  expect(view.text.value).toBe('Sweet Peas in rows')
})

test('the journal keeps what a view wrote on after another one had taken over its entry', async () => {
  const { service, navigation, id, open } = await startFile('Peas')
  const hidden = await open(false)
  hidden.setText('Peas in')
  const other = await open()
  const release = service.hold('apply')
  await rest(1000)
  // Changes the hidden view's journal entry after the other view's save has set out with the older
  // value. Release goes by key and value, so the changed entry has to survive.
  hidden.setText('Peas in rows')
  await rest()
  release()
  await rest(1000)
  expect([other.state.value, await navigation.keptDocumentUpdates(id)]).toEqual([
    'saved',
    [[expect.any(String), expect.any(String)]],
  ])
  hidden.active.value = true
  await rest(1000)
  expect(await navigation.keptDocumentUpdates(id)).toEqual([])
})

test('whoever needs all of a text has its views save what is still being written', async () => {
  const { navigation, id, saves, open } = await startFile('Peas')
  const view = await open()
  view.setText('Peas in')
  // Sends the first text at once. The second waits behind it, so saveDocuments has to see one save
  // end and run another: two calls.
  const first = view.save()
  view.setText('Peas in rows')
  expect(await navigation.saveDocuments([navigation.resource(id)!])).toBe(true)
  expect([saves.mock.calls.length, view.state.value]).toEqual([2, 'saved'])
  await first
  view.setText('Peas')
  saves.mockResolvedValueOnce(false)
  expect(await navigation.saveDocuments([navigation.resource(id)!])).toBe(false)
})

test('a window that closes leaves its last words in the journal, though an earlier write still runs', async () => {
  const { navigation, open } = await startFile('Peas')
  const view = await open()
  // This journal write never ends, so the loop in keep hangs on it and would not get to the second
  // text. Only a write that bypasses the loop can.
  vi.spyOn(navigation, 'keepDocumentUpdate').mockReturnValueOnce(new Promise(() => {}))
  view.setText('Peas in')
  view.setText('Peas in rows')
  window.dispatchEvent(new Event('beforeunload'))
  // The next window finds nobody to ask.
  vi.stubGlobal('BroadcastChannel', channelsOnClock().Channel)
  expect((await open()).text.value).toBe('Peas in rows')
})
