/*
 * Sends two windows through 1500 random steps over one service and one journal, once for each
 * seed, and then checks that windows, journal and store agree. One chance object decides the acts,
 * the new ids, the restarts and the time between steps, so the same seed gives the same walk.
 * While it runs, each window's saves are collected in sets shared by all windows, and its edits
 * are recorded by a spy. The comparisons hold only after the service has been calmed and the clock
 * moved on far enough for waiting work to end.
 */
import { canonical } from '@zarvo/basics/json'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { Store } from '@zarvo/content-engine'
import { chanceFrom } from '@zarvo/content-engine/test/chance'
import { roughService, whileOpen } from '@zarvo/content-engine/test/rough-service'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { afterEach, expect, type MockInstance, test, vi } from 'vitest'
import { type ContentWindow, openWindow } from '../testing/index.ts'
import type { ContentNavigation } from './index.ts'

/** `WALK_SEED=7` walks one walk again. */
const SEEDS = process.env.WALK_SEED ? [Number(process.env.WALK_SEED)] : [1, 2, 3]
/**
 * Each step moves the clock by less than 100 ms, so a walk covers under 150 seconds of simulated
 * time.
 */
const STEPS = 1500

// The walk replaces the clock and crypto.randomUUID for the whole process, so both have to be put
// back even after a failed expectation.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

type Chance = ReturnType<typeof chanceFrom>

/** Something that a person does in a window. */
type Act = (window: ContentWindow, chance: Chance) => unknown

/** An act on any one of the things that a window has for it. */
function onAny<Thing>(
  things: (window: ContentWindow) => readonly Thing[],
  act: (navigation: ContentNavigation, thing: Thing, chance: Chance) => unknown,
): Act {
  // The list is read when the act runs, not when the table of acts is built. A window that has
  // nothing to act on yet skips its turn.
  return (window, chance) => {
    const thing = chance.pick(things(window))
    return thing && act(window.navigation, thing, chance)
  }
}

const works = ({ store }: ContentWindow) => store.works
/**
 * Only what this window has loaded itself: its Desks and the contents of the catalogues it holds.
 * Two windows can therefore act on different, even outdated, views of one store.
 */
const items = ({ store }: ContentWindow): ContentResource[] => [
  ...store.works,
  ...[...store.catalogues.values()].flat(),
]
const containers = (window: ContentWindow) =>
  items(window).filter(({ kind }) => kind === 'work' || kind === 'folder')
const notes = (window: ContentWindow) => items(window).filter(({ kind }) => kind === 'page')
const kept = ({ navigation }: ContentWindow) => navigation.pending

/**
 * One step performs one of these. The checks for zero make deleting, archiving and dismissing
 * rarer than the acts that create and change, so that enough is left to work with.
 */
const ACTS: readonly Act[] = [
  ({ navigation }, { below }) => navigation.createWork(`Desk ${below(99)}`),
  onAny(containers, (navigation, place, { below }) =>
    navigation.createChild('folder', `Folder ${below(99)}`, place),
  ),
  onAny(containers, (navigation, place, { below }) =>
    navigation.createChild('page', `Note ${below(99)}`, place),
  ),
  onAny(items, (navigation, item, { below }) =>
    navigation.renameResource(item, `Name ${below(999)}`),
  ),
  onAny(items, (navigation, item, { below }) =>
    navigation.setIcon(item, { name: `icon-${below(9)}` }),
  ),
  (window, chance) =>
    onAny(items, (navigation, item) => {
      // Any container will do, also the item itself or a folder inside it, so impossible moves are
      // part of the walk.
      const place = chance.pick(containers(window))
      return place && navigation.moveResource(item, place.id)
    })(window, chance),
  onAny(notes, (navigation, note, { below }) => {
    // An edit goes on from the revision of the draft if there is one. Only a note without a draft
    // starts from the revision that the window holds.
    const { revision } = navigation.drafts.get(note.id) ?? note
    const document = contentDocument(`Text ${below(99)}`)
    navigation.edit(note, { kind: 'page', revision, document })
    return navigation.save(note)
  }),
  onAny(items, (navigation, item, { below }) => below(2) === 0 && navigation.deleteResource(item)),
  onAny(works, (navigation, work, { below }) => below(3) === 0 && navigation.archiveWork(work)),
  onAny(works, (navigation, work, { below }) => below(3) === 0 && navigation.deleteWork(work)),
  onAny(works, (navigation, work) => navigation.chooseWork(work)),
  onAny(kept, (navigation, operation) => navigation.submit(operation)),
  onAny(
    kept,
    (navigation, operation, { below }) => below(4) === 0 && navigation.dismiss(operation),
  ),
]

/** The operations in a store's change feed. */
function savedIn(store: Store): Set<string> {
  // Reads the feed page by page from its beginning. The loop ends when the cursor has reached the
  // store's last sequence, so it relies on each page moving the cursor forward.
  const saved = new Set<string>()
  const { storeId } = store.identity
  for (let at = 0; at < store.sequence;) {
    const page = store.request({ method: 'changes', storeId, after: at }, {})
    for (const { receipt } of page.changes) saved.add(receipt.operationId)
    at = page.cursor
  }
  return saved
}

/** Everything in a Desk, or with null the Desks themselves, by id. */
function listedIn(store: Store, workId: string | null): Map<string, ContentResource> {
  const found = new Map<string, ContentResource>()
  const { storeId } = store.identity
  const list = (parentId: string | null) => {
    for (const item of store.request({ method: 'list', storeId, parentId }, {}).resources) {
      found.set(item.id, item)
      // Only folders are entered. With null as the start, the walk stays at the Desks and leaves
      // their contents out.
      if (item.kind === 'folder') list(item.id)
    }
  }
  list(workId)
  return found
}

/** What is written in a note, by a command or a draft. */
const textKey = (id: string, written: object) =>
  `${id} ${canonical('document' in written && written.document)}`
/**
 * As maps, two listings can be compared by id whatever order their items came in.
 */
const byId = (items: readonly ContentResource[]) => new Map(items.map((item) => [item.id, item]))

test.each(SEEDS)(
  'walk %i: two windows, their journal and the store agree in the end',
  async (seed) => {
    vi.useFakeTimers({ now: new Date('2027-01-01') })
    const chance = chanceFrom(seed)
    vi.spyOn(crypto, 'randomUUID').mockImplementation(chance.newId)
    const service = roughService<ContentWindow>(chance)
    const { store, windows } = service
    const journal = journalInMemory()
    // Both sets outlive the windows: what a window reported before it was closed must still be
    // true at the end.
    const reported = new Set<string>()
    const savedTexts = new Set<string>()
    const edits = new Map<ContentWindow, MockInstance<ContentNavigation['edit']>>()

    function open(): void {
      // Looks at `window` only when it is called, because the constant has no value until
      // openWindow returns. Nothing may ask before that, and the window counts as open only once
      // it is in the set.
      const isOpen = () => windows.has(window)
      const window = openWindow(
        { request: whileOpen(isOpen, service.request) },
        {
          get: whileOpen(isOpen, journal.get),
          entries: whileOpen(isOpen, journal.entries),
          put: whileOpen(isOpen, journal.put),
          remove: whileOpen(isOpen, journal.remove),
        },
        {},
      )
      windows.add(window)
      edits.set(window, vi.spyOn(window.navigation, 'edit'))
      // Listening starts before initialize, so saves of operations that an earlier window left in
      // the journal are counted too.
      window.navigation.onSave(({ operationId, commands }) => {
        reported.add(operationId)
        for (const command of commands) {
          if (command.type === 'set-page') savedTexts.add(textKey(command.id, command))
        }
      })
      // Not awaited: the acts may begin while the window is still loading.
      void window.navigation.initialize()
    }

    open()
    open()
    for (let step = 0; step < STEPS; step++) {
      const window = chance.pick([...windows])
      // Not awaited either, so acts overlap with those of later steps and of the other window.
      void chance.pick(ACTS)(window, chance)
      if (chance.below(100) === 0) service.restart()
      if (chance.below(100) === 0) {
        // Taken out of the set first, so that isOpen already answers false while the window
        // closes. The one opened next finds the same journal, and there are two windows again.
        windows.delete(window)
        window.close()
        open()
      }
      await vi.advanceTimersByTimeAsync(chance.below(100))
    }

    service.calm()
    // The last acts may have left requests and pauses between retries behind. This gives them 200
    // simulated seconds before the windows start once more.
    await vi.advanceTimersByTimeAsync(200_000)
    for (const { navigation } of windows) {
      await navigation.initialize()
      await vi.advanceTimersByTimeAsync(60_000)
    }
    const saved = savedIn(store)
    // Operations wait in the journal under this prefix. None may be left over, not even from a
    // window that was closed halfway.
    expect(await journal.entries('operation:')).toEqual([])
    // Whatever a window reported as saved must be in the store's own feed.
    expect([...reported].filter((operationId) => !saved.has(operationId))).toEqual([])
    // Without a lower bound, a walk in which hardly anything was saved would pass as well.
    expect(reported.size).toBeGreaterThan(400)
    for (const window of windows) {
      const { navigation, store: held } = window
      expect([navigation.pending, navigation.unsafe, navigation.busy]).toEqual([[], false, false])
      expect(byId(held.works)).toEqual(listedIn(store, null))
      for (const [id, items] of held.catalogues) expect(byId(items)).toEqual(listedIn(store, id))

      // What a person typed last into a note was saved, or is still their draft.
      const drafts = [...navigation.drafts].map(([id, draft]) => textKey(id, draft))
      // Later entries of a map replace earlier ones, so only the last edit of each note counts.
      // After "Text 3" and then "Text 8" in one note, only "Text 8" has to be found.
      const typed = new Map(edits.get(window)?.mock.calls.map(([{ id }, draft]) => [id, draft]))
      const texts = [...typed].map(([id, draft]) => textKey(id, draft))
      // A save by any window will do, since the set of saved texts is shared, while a draft has to
      // be this window's own.
      expect(texts.filter((text) => !savedTexts.has(text) && !drafts.includes(text))).toEqual([])
    }
  },
  120_000,
)
