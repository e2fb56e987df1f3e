/*
 * Runs routes, copies, moves and the clipboard against a test service that has a personal store
 * and a workspace store. `start` fills both stores, opens one window on them and hands out helpers
 * that find items by title. `move` and `confirm` return before their saves are done, so the tests
 * wait for a visible result: a list of titles, an error or a deletion mark. `saved` asks the store
 * itself, which shows what happened to an original that the window may no longer list.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { contentRequest } from '@zarvo/content-engine'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newContentId } from '../navigation/state.ts'
import { openWindow } from '../testing/index.ts'
import { useContentClipboardStore } from './clipboard-store.ts'
import { type Container, contents, isContainer, outermost } from './containers.ts'
import { pasteCopies } from './copies.ts'
import { useContentMovesStore } from './moves-store.ts'
import { moveRoute, shortcutProblem } from './routes.ts'

// The stores belong to the active Pinia. A new one keeps a pending move or a clipboard entry of
// one test out of the next.
beforeEach(() => setActivePinia(createPinia()))
// The clipboard test replaces `navigator`; this puts it back even where that test fails.
afterEach(() => void vi.unstubAllGlobals())

const viewer = { accountId: ana }

/**
 * Ana's window. In General: the folder Plans with the folder Inner, which holds the note Idea and the
 * file peas.txt, and the canvas page Sketch. In her workspace: the Desk Launch with the folder Secret,
 * which only she can open.
 */
async function start({ loaded = true } = {}) {
  // `service.store` holds General and `team` holds Launch. Their store ids differ, which is what
  // makes a move between them a transfer.
  const { service, team } = serviceWithWorkspace()
  const { store, navigation } = openWindow(service.bridge, journalInMemory())
  const { inboxId: desk } = contentRequest(service.stores, { method: 'home' }, viewer)
  // The ids exist before the commands, so one batch can make a folder and put things into it.
  const [plans, inner, idea, file, sketch, launch, secret] = Array.from({ length: 7 }, newContentId)
  const document = contentDocument('Peas')
  const upload = { mediaType: 'text/plain', base64: btoa('Peas') }
  // Parents come before what lies in them. Plans also gets a text of its own, so that a test can
  // tell whether a transferred folder keeps it.
  save(
    service.store,
    [
      { type: 'create-folder', id: plans!, parentId: desk, title: 'Plans' },
      { type: 'set-page', id: plans!, document },
      { type: 'create-folder', id: inner!, parentId: plans!, title: 'Inner' },
      { type: 'create-page', id: idea!, parentId: inner!, title: 'Idea', document },
      { type: 'create-file', id: file!, parentId: inner!, title: 'peas.txt', upload },
      { type: 'create-canvas', id: sketch!, parentId: desk, title: 'Sketch', preset: 'blank' },
    ],
    { viewer },
  )
  const grants = { [`account:${ana}`]: 'manager' } as const
  // The restriction gives Secret a policy other than Launch's. A move from Launch into it
  // therefore stays within the store and still changes access.
  save(
    team,
    [
      { type: 'create-work', id: launch!, title: 'Launch', teamspace: general },
      { type: 'create-folder', id: secret!, parentId: launch!, title: 'Secret' },
      { type: 'restrict', id: secret!, policyId: newContentId(), grants },
    ],
    { viewer },
  )
  await navigation.initialize()
  // Without this step the window knows the Desks but has not listed General or Launch.
  if (loaded) await Promise.all([desk, launch!].map((id) => navigation.loadWork(id)))

  // Looks the title up at the time of the call, so the item has its current revision. The first
  // match wins, in the order Desks, General, Launch: once Plans has left General, its title finds
  // the copy in Launch.
  function item(title: string): ContentResource {
    const all = [...navigation.works, ...[desk, launch!].flatMap((id) => navigation.catalogue(id))]
    const found = all.find((held) => held.title === title)
    if (!found) throw new Error(`The window holds no ${title}.`)
    return found
  }
  function container(title: string): Container {
    const found = item(title)
    if (!isContainer(found)) throw new Error(`${title} holds nothing.`)
    return found
  }
  const held = (title: string) =>
    contents(navigation, container(title))
      .map((inside) => inside.title)
      .toSorted()
  /** What the personal store holds of an item, deleted or not. */
  const saved = (resourceId: string) =>
    service.store.request(
      { method: 'read', reference: { storeId: service.store.identity.storeId, resourceId } },
      viewer,
    )
  return { service, store, navigation, plans: plans!, item, container, held, saved }
}

test('the way of an item follows from where it is and who can open its new place', async () => {
  const { navigation, item, container } = await start()
  // The order of the checks in `moveRoute` decides several of these. Launch is refused as a Desk
  // before its place matters, and Secret is already in Launch, so its own policy is not looked at.
  const cases = [
    ['Idea', 'Plans', 'move'],
    ['Idea', 'Inner', 'here'],
    ['Plans', 'Inner', 'inside'],
    ['Plans', 'Plans', 'inside'],
    ['Plans', 'Launch', 'transfer'],
    ['Sketch', 'Launch', 'unsupported'],
    ['Launch', 'Plans', 'unsupported'],
    ['Secret', 'Launch', 'here'],
  ]
  const routes = cases.map(([source, target]) =>
    moveRoute(navigation, item(source!), container(target!)),
  )
  expect(routes).toEqual(cases.map(([, , route]) => route))

  await navigation.createChild('page', 'Open', container('Launch'))
  // Open takes its access from Launch, and Secret has another policy in the same store: a share,
  // not a plain move.
  expect(moveRoute(navigation, item('Open'), container('Secret'))).toBe('share')
  const [plans, inner] = [item('Plans'), container('Inner')]
  // Plans is above Inner, so a shortcut to it there would lead back to where it stands. Idea only
  // lies in Inner, which is no obstacle.
  expect(shortcutProblem(navigation, plans, inner)).toBe('inside')
  expect(shortcutProblem(navigation, item('Idea'), inner)).toBeUndefined()
  // An overlay stays where it shows; any other shortcut gives nobody access.
  await navigation.createShortcut(plans, container('Launch'))
  // Open is in the same store as its shortcut, so this one is listed in the catalogue. The
  // shortcut to Plans comes from the other store and is found among the overlays.
  await navigation.createShortcut(item('Open'), container('Launch'))
  const overlay = navigation.overlays(item('Launch').id)[0]!
  const shortcut = navigation.catalogue(item('Launch').id).find(({ kind }) => kind === 'shortcut')!
  expect(moveRoute(navigation, overlay, container('Secret'))).toBe('fixed')
  expect(moveRoute(navigation, shortcut, container('Secret'))).toBe('move')
  // Idea lies in Plans by way of Inner and goes along with it, so it is left out; the rest keep
  // their order.
  expect(outermost(navigation, [item('Idea'), item('Sketch'), plans])).toEqual([
    item('Sketch'),
    plans,
  ])
})

test('copies carry everything in them and are named apart from what is there', async () => {
  const { navigation, item, container, held } = await start()
  const suffix = (name: string, n: number) => `${name} ${n}`
  const paste = (titles: string[], target: string) =>
    pasteCopies(navigation, titles.map(item), container(target), suffix)
  await navigation.createChild('page', 'idea', container('Plans'))
  // Plans holds “Inner” and “idea” by now. “Idea” differs from “idea” only in case and becomes
  // “Idea 1”; “idea 1” would then clash with that, so the next is “idea 2”. Nothing there is
  // called “peas.txt”, which keeps its name.
  const copies = paste(['Idea', 'idea', 'peas.txt', 'Inner'], 'Plans')
  expect(copies.widens).toBe(false)
  expect(await copies.run()).toBe(true)
  expect(held('Plans')).toEqual(['Idea 1', 'Inner', 'Inner 1', 'idea', 'idea 2', 'peas.txt'])
  expect(held('Inner 1')).toEqual(['Idea', 'peas.txt'])
  const copied = item('Idea 1')
  expect(copied.kind === 'page' && copied.document).toEqual(contentDocument('Peas'))
  // The answer is known before `run`, so this copies nothing.
  expect(paste(['Idea'], 'Launch').widens).toBe(true)
})

test('one item that can’t go keeps all of them where they are', async () => {
  const { navigation, item, container, held } = await start()
  const moves = useContentMovesStore()
  // Idea is in Inner already, while Plans contains Inner. The refusal of Plans ends the whole
  // call.
  expect(moves.move(navigation, [item('Idea'), item('Plans')], container('Inner'))).toBe(false)
  expect(navigation.error).toBe('A folder can’t move inside itself.')
  // Inner is in Plans already, so nothing is left to move. Together with Idea, in the next call,
  // it is passed over and Idea goes alone.
  expect(moves.move(navigation, [item('Inner')], container('Plans'))).toBe(false)
  expect(moves.move(navigation, [item('Inner'), item('Idea')], container('Plans'))).toBe(true)
  await vi.waitFor(() => expect(held('Plans')).toEqual(['Idea', 'Inner']))
})

test('a folder goes into another store whole, once the person agrees, and its original to the trash', async () => {
  const { service, store, navigation, plans, container, held, saved } = await start({
    loaded: false,
  })
  const moves = useContentMovesStore()
  const launch = container('Launch')
  await navigation.loadWork(launch.id)
  // The window knows the folder as a shortcut's original, and nothing of what it holds.
  store.setOriginal(newContentId(), { status: 'readable', resource: saved(plans) })
  // Reads the folder anew for each attempt and agrees at once; the transfer itself goes on after
  // this returns.
  const transfer = () => {
    expect(moves.move(navigation, [navigation.resource(plans)!], launch)).toBe(true)
    expect(moves.pending?.crossing).toBe('transfer')
    moves.confirm()
  }
  // The folder's Desk has to be listed before copying. When that fails, the transfer ends with the
  // reason in `error`.
  service.fail('list', 'The disk is full.')
  transfer()
  await vi.waitFor(() => expect(navigation.error).toBe('The disk is full.'))

  // With the contents listed, the next attempt gets as far as reading peas.txt. Its failure makes
  // `run` answer false, and the original is not deleted.
  await navigation.loadWork(saved(plans).workId)
  service.fail('download', 'The file is damaged.')
  transfer()
  await vi.waitFor(() => expect(navigation.error).toBe('The file is damaged.'))
  expect(saved(plans).deletedAt).toBeUndefined()
  // The failed attempt left a copy in Launch. It has to go, or the next copy would meet its own
  // name there.
  const copy = navigation.catalogue(launch.id).find(({ title }) => title === 'Plans')!
  await navigation.deleteResource(copy)

  transfer()
  // Deleting the original is the last step of a transfer, so the copy is complete once the mark
  // shows.
  await vi.waitFor(() => expect(saved(plans).deletedAt).toBeDefined())
  expect([held('Launch'), held('Plans'), held('Inner')]).toEqual([
    ['Plans', 'Secret'],
    ['Inner'],
    ['Idea', 'peas.txt'],
  ])
  expect(container('Plans')).toMatchObject({ document: contentDocument('Peas') })
})

test('unsaved text keeps a folder in its store', async () => {
  const { navigation, item, container, held } = await start()
  const moves = useContentMovesStore()
  const idea = item('Idea')
  // A writer that answers false makes saving the folder's documents fail, until it is taken off
  // again.
  const stopWriting = navigation.writeDocument(idea.id, async () => false)
  moves.move(navigation, [item('Plans')], container('Launch'))
  moves.confirm()
  await vi.waitFor(() => expect(navigation.error).toContain('in this folder before moving it.'))
  stopWriting()
  // The second attempt ends in the same sentence; without clearing it, the wait below would pass
  // at once.
  navigation.error = ''

  const document = contentDocument('Beans')
  // This time the obstacle is a draft of a note two levels down, which the transfer finds among
  // the folder's descendants.
  navigation.edit(idea, { kind: 'page', revision: idea.revision, document })
  moves.move(navigation, [item('Plans')], container('Launch'))
  moves.confirm()
  await vi.waitFor(() => expect(navigation.error).toContain('in this folder before moving it.'))
  expect(held('Launch')).toEqual(['Secret'])
})

test('what comes into a folder while it is copied does not go to the trash with it', async () => {
  const { navigation, item, plans, container, saved } = await start()
  const moves = useContentMovesStore()
  const inner = container('Inner')
  // Taken before the spy is set, since calling `navigation.download` inside it would call the spy
  // again.
  const { download } = navigation
  // Reading peas.txt happens between the two looks at the folder's state. The new page adds an id
  // to the second one, so the states differ and the original stays.
  vi.spyOn(navigation, 'download').mockImplementation(async (version) => {
    await navigation.createChild('page', 'Late', inner)
    return download(version)
  })
  moves.move(navigation, [item('Plans')], container('Launch'))
  moves.confirm()
  await vi.waitFor(() => expect(navigation.error).toContain('was changed while it was copied'))
  expect(saved(plans).deletedAt).toBeUndefined()
})

test('the clipboard names its text only when the system has it and nothing newer was copied', async () => {
  const { item } = await start()
  const clipboard = useContentClipboardStore()
  // Holds the end of each system write, so that the test can finish them in the order it needs.
  const finish: (() => void)[] = []
  const writeText = () => new Promise<void>((resolve) => void finish.push(resolve))
  vi.stubGlobal('navigator', { clipboard: { writeText } })
  const cutting = clipboard.put('cut', [item('Idea')], 'idea')
  expect(clipboard.isCut(item('Idea').id)).toBe(true)
  const copying = clipboard.put('copy', [item('Plans')], 'plans')
  // Awaiting this would hang if an empty selection reached the system's clipboard, because nobody
  // finishes a third write. The entry for Plans stays too.
  await clipboard.put('cut', [], 'nothing')
  // The older write ends after Plans was copied. Its text must not be put on the newer entry.
  finish[0]!()
  await cutting
  expect(clipboard.entry).toMatchObject({
    mode: 'copy',
    references: [{ resourceId: item('Plans').id }],
  })
  expect(clipboard.entry?.text).toBeUndefined()
  finish[1]!()
  await copying
  expect(clipboard.entry?.text).toBe('plans')
  expect(clipboard.isCut(item('Idea').id)).toBe(false)
})
