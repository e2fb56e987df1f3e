/*
 * Walks at random through edits, undos, reopened views, lost windows and service restarts, then
 * checks that all views agree and each letter still expected is there exactly once. Two windows
 * share the application's journal and a third has the browser's; each shows one file and one note
 * through the same Writing interface. The seed drives the choices, the new ids and the waits, so a
 * failing walk can be repeated by its number. At the end the service is calmed and given time
 * before texts, states and journals are compared.
 */
import { createHeadlessEditor } from '@lexical/headless'
import { DOCUMENT_NODES } from '@zarvo/content-domain/document-markdown'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import { chanceFrom } from '@zarvo/content-engine/test/chance'
import { roughService, whileOpen } from '@zarvo/content-engine/test/rough-service'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import type { DocumentCollaboration } from '@zarvo/ui/document'
import { $getRoot, $isTextNode, type TextNode } from 'lexical'
import { effectScope, watch } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { applyUpdate } from 'yjs'
import { channelsOnClock } from '../../testing/channels.ts'
import { type ContentWindow, openWindow } from '../../testing/index.ts'
import { useDocumentCollaboration } from './index.ts'

/** `WALK_SEED=7` walks one walk again, `WALK_RUNS=30` walks so many. */
const { WALK_SEED, WALK_RUNS = '3' } = process.env
/**
 * With neither variable set the seeds are 1, 2 and 3.
 */
const SEEDS = WALK_SEED
  ? [Number(WALK_SEED)]
  : Array.from({ length: Number(WALK_RUNS) }, (_, index) => index + 1)
const STEPS = 400

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** What somebody does with the text that a view shows; a place may lie beyond its end. */
interface Writing {
  read(): string
  insert(at: number, letter: string): void
  erase(at: number): void
  undo(): void
}

function writingInNote({ doc, initial }: DocumentCollaboration): Writing & { close(): void } {
  const editor = createHeadlessEditor({
    nodes: DOCUMENT_NODES,
    onError(error) {
      throw error
    },
  })
  const { unbind } = bindPageEditor(editor, doc)
  // Has to follow the binding. The origin 'load' is the LOAD of origins.ts, on which the open
  // document takes itself as shown and starts to apply what others write.
  applyUpdate(doc, initial, 'load')
  // One number picks both the text node and the place in it. With two nodes, 21 picks node 21 % 2
  // = 1, and in a text of three letters place (21 >> 3) % 3 = 2. The discrete update is committed
  // at once, so a read right after it sees the change.
  const write = (at: number, $change: (text: TextNode, place: number) => void) =>
    editor.update(
      () => {
        const texts = $getRoot().getAllTextNodes()
        const text = texts[at % texts.length]
        if ($isTextNode(text)) $change(text, (at >> 3) % text.getTextContentSize())
      },
      { discrete: true },
    )
  return {
    read: () => editor.read(() => $getRoot().getTextContent()),
    insert: (at, letter) => write(at, (text, place) => void text.spliceText(place, 0, letter)),
    erase: (at) =>
      write(at, (text, place) => {
        // The last letter of a node stays, so that the node remains for later steps to write in.
        if (text.getTextContentSize() > 1) text.spliceText(place, 1, '')
      }),
    undo() {},
    close: unbind,
  }
}

/** One view of an item in a window. Behind another address a window has channels of its own. */
function openView({ navigation, store }: ContentWindow, id: string, address: string) {
  const scope = effectScope()
  const home = { storeId: address }
  // Only home is replaced; everything else is read from the window's real navigation.
  const addressed = new Proxy(navigation, {
    get: (target, key) => (key === 'home' ? home : Reflect.get(target, key)),
  })
  let note: ReturnType<typeof writingInNote> | undefined
  const shared = scope.run(() => {
    const opened = useDocumentCollaboration(
      addressed,
      () => store.resource(id),
      () => true,
    )
    // Runs synchronously, so the editor is bound the moment a collaboration appears and the former
    // one is unbound before that.
    watch(
      opened.collaboration,
      (collaboration) => {
        note?.close()
        const isNote = collaboration && !opened.textCollaboration.value
        note = isNote ? writingInNote(collaboration) : undefined
      },
      { flush: 'sync' },
    )
    return opened
  })!

  const { text, setText, textCollaboration } = shared
  const file: Writing = {
    read: () => text.value ?? '',
    insert(at, letter) {
      // The added 1 allows the end as a place: in a text of three letters, 7 gives 7 % 4 = 3 and
      // appends.
      const place = at % (file.read().length + 1)
      setText(file.read().slice(0, place) + letter + file.read().slice(place))
    },
    erase(at) {
      const place = at % file.read().length
      setText(file.read().slice(0, place) + file.read().slice(place + 1))
    },
    undo: () => void textCollaboration.value?.undoManager.undo(),
  }
  return {
    state: shared.state,
    writing: (): Writing | undefined => note ?? (textCollaboration.value && file),
    close: () => scope.stop(),
  }
}

type View = ReturnType<typeof openView>

test.each(SEEDS)(
  'walk %i: two windows and a browser write in a file and in a note, and no letter is lost',
  async (seed) => {
    vi.useFakeTimers({ now: new Date('2027-01-01') })
    const chance = chanceFrom(seed)
    // Journal keys come from randomUUID, so they too must follow the seed for a walk to repeat.
    vi.spyOn(crypto, 'randomUUID').mockImplementation(chance.newId)
    const service = roughService<ContentWindow>(chance)
    const { Channel, mute } = channelsOnClock(() => chance.below(30))
    vi.stubGlobal('BroadcastChannel', Channel)

    const [desk, file, note] = [chance.newId(), chance.newId(), chance.newId()]
    const place = { parentId: desk, title: 'Peas' }
    const upload = { mediaType: 'text/plain', base64: btoa('One\r\ntwo') }
    save(service.store, [
      { type: 'create-work', id: desk, title: 'Garden' },
      { type: 'create-file', id: file, ...place, upload },
      { type: 'create-page', id: note, ...place, document: contentDocument('One\ntwo') },
    ])

    // These outlive the windows: one opened later at the same address finds what a lost one left
    // behind.
    const journals = { application: journalInMemory(), browser: journalInMemory() }
    /** A window with a view of each item. */
    function open(address: 'application' | 'browser') {
      // May be called only once the window declared below has its value.
      const isOpen = () => service.windows.has(window)
      const journal = journals[address]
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
      service.windows.add(window)
      void start(isOpen, window)
      const views = new Map<string, View>()
      for (const id of [file, note]) views.set(id, openView(window, id, address))
      return { address, window, views }
    }
    async function start(isOpen: () => boolean, { navigation, store }: ContentWindow) {
      // Loading may fail while the service is rough, so it is tried again every 100 ms until the
      // desk is there or the window is gone.
      while (isOpen() && !store.hasCatalogue(desk)) {
        await navigation.initialize()
        await navigation.loadWork(desk).catch(() => undefined)
        await new Promise((resolve) => setTimeout(resolve, 100))
      }
    }

    const opened = [open('application'), open('application'), open('browser')]
    /** By letter: where it was typed, unless somebody deleted it or undid anything about it. */
    const typed = new Map<string, string>()
    let letters = 0
    // Compares the text before and after. Letters that vanished are no longer expected, and one
    // that an undo brings back is not counted on either.
    const take = ({ read }: Writing, act: () => void) => {
      const before = read()
      act()
      for (const letter of before) if (!read().includes(letter)) typed.delete(letter)
      for (const letter of read()) if (!before.includes(letter)) typed.delete(letter)
    }

    for (let step = 0; step < STEPS; step += 1) {
      const at = chance.below(opened.length)
      const { address, window, views } = opened[at]!
      const [id, view] = chance.pick<[string, View]>([...views])
      const writing = view.writing()
      // Below 70 types, below 78 erases, below 84 undoes, below 90 reopens the view, below 93
      // loses the window, below 95 restarts the service, and the rest only waits. A view not ready
      // for writing is reopened for anything below 90.
      const dice = chance.below(100)
      if (writing && dice < 70) {
        // Each letter is typed once in a walk, so it can be traced, and is a single UTF-16 unit,
        // which slicing by index cannot split.
        const letter = String.fromCodePoint(0x4e00 + letters)
        letters += 1
        writing.insert(chance.below(9999), letter)
        typed.set(letter, id)
      } else if (writing && dice < 78) take(writing, () => writing.erase(chance.below(9999)))
      else if (writing && dice < 84) take(writing, writing.undo)
      else if (dice < 90) {
        view.close()
        views.set(id, openView(window, id, address))
      } else if (dice < 93) {
        // Comes before the views close, so that isOpen is already false for whatever they still
        // try to send or keep.
        service.windows.delete(window)
        mute(() => {
          for (const { close } of views.values()) close()
        })
        window.close()
        opened[at] = open(address)
      } else if (dice < 95) service.restart()
      // Even dice wait less than 50 ms, so edits pile up before a save; odd ones may wait past the
      // 650 ms pause.
      await vi.advanceTimersByTimeAsync(chance.below(dice % 2 === 0 ? 50 : 1500))
    }

    service.calm()
    // Longer than all retry waits of unsaved.ts together, which are 1 + 2 + 5 + 15 + 30 = 53
    // seconds.
    await vi.advanceTimersByTimeAsync(200_000)
    for (const id of [file, note]) {
      const views = opened.flatMap((window) => window.views.get(id) ?? [])
      const texts = views.map((view) => view.writing()?.read())
      const [text = ''] = texts
      // A view that never became ready reads as undefined and fails here, as the expected text
      // then falls back to an empty string.
      expect(texts).toEqual([text, text, text])
      expect(views.map(({ state }) => state.value)).toEqual(['saved', 'saved', 'saved'])
      const kept = [...typed].flatMap(([letter, place]) => (place === id ? letter : []))
      // Guards against a walk that passes because hardly any letter was left to check.
      expect(kept.length).toBeGreaterThan(50)
      // Splitting at a letter gives two parts if it occurs once, one if it is lost and three if it
      // was doubled.
      expect(kept.filter((letter) => text.split(letter).length !== 2)).toEqual([])
    }
    for (const journal of Object.values(journals)) {
      // Nothing may stay behind, including entries of lost windows that other views had to adopt
      // and save.
      expect(await journal.entries('document-update:')).toEqual([])
    }
  },
  120_000,
)
