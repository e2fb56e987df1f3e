/*
 * Checks the changes a person makes in one window, from making and renaming items to trashing
 * Desks, against a content service in memory. Each test begins with `start`, which leaves the Desk
 * Garden open. Many results are read from the store before the save is awaited, because the window
 * shows a change first and sends it afterwards. `saves` counts operations in the service, which
 * tells a change that was sent from one that was found to be none.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentKind, ContentResourceOf } from '@zarvo/content-domain/resources'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test, vi } from 'vitest'
import { openWindow } from '../../testing/index.ts'

async function start() {
  const service = contentServiceInMemory()
  // The title has a line break, so the tests can see that names from web pages are tidied like
  // typed ones.
  const readWebLink = vi.fn(async (url: string): Promise<unknown> => ({
    url,
    title: 'Roses\n in bloom',
    readAt: '2027-01-01T00:00:00Z',
  }))
  const window = openWindow(service.bridge, journalInMemory(), { retryDelays: [], readWebLink })
  const { navigation, store } = window
  await navigation.initialize()
  await navigation.createWork('Garden')
  const desk = store.work
  if (!desk) throw new Error('The Desk is missing.')
  // Taken after Garden was made, so the setup doesn't count in `saves`.
  const before = service.store.sequence
  /** How many operations were saved since the window had its Desk. */
  const saves = () => service.store.sequence - before
  /** The item that the window opened last. */
  function selected<Kind extends ContentKind>(kind: Kind): ContentResourceOf<Kind> {
    // Reads the store at each call, so an item has the revision of its latest save. Another kind
    // being open fails the test here, with a clear message.
    const item = store.selected
    if (item?.kind !== kind) throw new Error(`A ${item?.kind} is open, not a ${kind}.`)
    return item as ContentResourceOf<Kind>
  }
  const titles = () => store.resources.map(({ title }) => title)
  return { ...window, service, desk, saves, selected, titles, readWebLink }
}

test('a new Desk comes with its first contents and opens', async () => {
  const { navigation, store, titles } = await start()
  const upload = { mediaType: 'text/plain', base64: btoa('Peas') }
  const overview = contentDocument('Peas and beans')
  const files = [{ title: 'peas.txt', upload }]
  expect(await navigation.createWork(' Kitchen garden ', { overview, files })).toBe(true)
  expect([store.work?.title, store.work?.overview, titles()]).toEqual([
    'Kitchen garden',
    overview,
    ['peas.txt'],
  ])
  // The Desk itself is open, not the file that came with it.
  expect(store.selected).toBe(store.work)
})

test('new items open on the frame they were made, and ask for their name', async () => {
  const { navigation, store, selected, titles } = await start()
  // The id comes back at once and the page is already selected. A page is named in its title, so
  // no rename field opens; the file below gets one instead.
  const page = navigation.createUntitled('page')
  expect([selected('page').id, navigation.titleFocus, store.renamingResource]).toEqual([
    page,
    page,
    undefined,
  ])
  const file = navigation.createUntitled('file')
  // The last value shows that the file is open while its creation is still being saved.
  expect([
    selected('file').id,
    store.renamingResource?.id,
    navigation.isSaving(file ?? ''),
  ]).toEqual([file, file, true])
  // Without a name the canvas page is called “Page 1” and its rename field opens. “Sketches” was
  // named by the caller, so it opens without moving the field, which stays on “Page 1”.
  await navigation.createCanvas()
  await navigation.createCanvas('Sketches')
  expect([selected('canvas').title, store.view, store.renamingResource?.title]).toEqual([
    'Sketches',
    'canvas',
    'Page 1',
  ])
  // Two canvas pages are there, so this one is “Page 3”, although no “Page 2” exists. The untitled
  // page and file don't count.
  await navigation.createCanvas()
  expect(titles()).toEqual(['Untitled', 'Untitled', 'Page 1', 'Sketches', 'Page 3'])
})

test('a name is sent when it is one and is new, and the next one may be typed meanwhile', async () => {
  const { navigation, store, saves, selected, desk, service } = await start()
  await navigation.createChild('page', 'Roses')
  const page = selected('page')
  const before = saves()
  // The same name, the same name once tidied, and nothing but white space: each closes the field,
  // answers false and sends nothing.
  for (const value of ['Roses', ' Roses\n', ' \r\n ']) {
    navigation.startRename(page.id)
    expect(await navigation.renameResource(page, value)).toBe(false)
    expect(store.renamingResource).toBeUndefined()
  }
  expect(saves()).toBe(before)
  // Holds the save back, so that a second rename can begin while the first is on its way.
  const release = service.hold('apply')
  const renaming = navigation.renameResource(page, 'Red\nroses')
  // The new name shows before it is saved, with its line break turned into a space.
  expect(navigation.resourceTitle(page.id)).toBe('Red roses')
  navigation.startRename(page.id)
  navigation.previewRename(page.id, 'Yellow')
  release()
  expect(await renaming).toBe(true)
  // The end of the first save neither closes the field opened since nor replaces what is being
  // typed in it.
  expect([store.renamingResource?.id, navigation.resourceTitle(page.id)]).toEqual([
    page.id,
    'Yellow',
  ])
  expect(navigation.startRename(store.home?.inboxId ?? '')).toBe(false)
  expect(navigation.startRename(desk.id, 'tab')).toBe(true)
  // Renaming the Desk takes the field from the page. “Yellow” was only a preview, so the page
  // shows its saved name again.
  expect([store.renamingSurface, navigation.resourceTitle(page.id)]).toEqual(['tab', 'Red roses'])
})

test('web links take their names from their pages until they are sent elsewhere', async () => {
  const { navigation, saves, selected, titles, readWebLink } = await start()
  // Only http and https are accepted; any other scheme is turned down before anything is saved.
  expect(await navigation.createWebLink('ftp://garden.example')).toBeUndefined()
  expect(saves()).toBe(0)
  const title = ' Red\n\troses '
  // The address has no scheme and gets https, as the recorded call further down shows. The given
  // title is used until the page has been read.
  const making = navigation.createWebLink('garden.example/roses', undefined, { title })
  expect(titles()).toEqual(['Red roses'])
  await making
  // One save makes the link, a second one brings the page's own title. The second comes after
  // `createWebLink` has answered, hence the wait.
  await vi.waitFor(() => expect(saves()).toBe(2))
  expect(selected('web-link').title).toBe('Roses in bloom')
  // This is the address the link has already, written in full. It counts as success, yet nothing
  // is saved and the page isn't read again.
  expect(await navigation.setWebLink(selected('web-link'), 'https://garden.example/roses')).toBe(
    true,
  )
  expect([saves(), readWebLink.mock.calls]).toEqual([2, [['https://garden.example/roses']]])
  expect(await navigation.setWebLink(selected('web-link'), 'no address')).toBe(false)
  expect(navigation.error).toBe('Enter an http or https address.')
  readWebLink.mockResolvedValue(undefined)
  await navigation.setWebLink(selected('web-link'), 'https://www.example.com')
  expect([selected('web-link').title, selected('web-link').preview]).toEqual([
    'example.com',
    undefined,
  ])
})

test('uploads say which file was left out, and open a single one', async () => {
  const { navigation, selected, store } = await start()
  const file = (name: string, size = 4, type = '') => {
    const chosen = new File(['Peas'], name, { type })
    // Only pretends the size: the content stays four bytes, and no test needs 16 MiB of memory.
    Object.defineProperty(chosen, 'size', { value: size })
    return chosen
  }
  // One byte over the limit: 16 × 1,048,576 + 1 = 16,777,217.
  const huge = 16 * 2 ** 20 + 1
  // Two are too large and one fits. The error names the first with its reason and counts the
  // other.
  const files = [file('a.bin', huge), file('b.txt', 4, 'text/plain;charset=utf-8'), file('c', huge)]
  expect(await navigation.uploadChildren(files)).toBe(1)
  expect(navigation.error).toBe(
    '“a.bin” wasn’t added: Choose a file up to 16 MiB. 1 other file wasn’t added either.',
  )
  // One file was added, but three were chosen, so the Desk stays open.
  expect(store.selected?.kind).toBe('work')
  // Disks take longer names than the store.
  await navigation.uploadChildren([file(`${'plan'.repeat(62)}.PDF`)])
  // The name had 62 × 4 + 4 = 252 characters and may have 240. The cut is made before the
  // extension: 59 × 4 + 4 = 240.
  expect(selected('file').title).toBe(`${'plan'.repeat(59)}.PDF`)
  await navigation.renameResource(selected('file'), 'x'.repeat(500))
  expect(selected('file').title).toBe('x'.repeat(240))
  // The file has no type of its own here; it follows from the extension, whatever its case.
  await navigation.uploadChildren([file('plan.PDF')])
  expect([selected('file').currentVersion.mediaType, selected('file').currentVersion.size]).toEqual(
    ['application/pdf', 4],
  )
})

test('agents keep what was set before, and change only when something differs', async () => {
  const { navigation, store, desk, saves } = await start()
  expect(await navigation.makeAgent(desk, 'here', { color: 'blue' }), navigation.error).toBe(true)
  // The colour is the one just set, and “soft” makes no difference where no finish was chosen, so
  // nothing is sent.
  expect(await navigation.setAgentLook(desk, { color: 'blue', finish: 'soft' })).toBe(false)
  await navigation.updateAgent(desk, { heartbeat: { minutes: 30 }, events: ['task-due'] })
  // A key given as undefined removes that setting, while keys left out keep theirs: the events
  // from the step before remain.
  await navigation.updateAgent(desk, { heartbeat: undefined })
  // The time zone was never passed in and depends on the machine, so only its type is checked.
  const { timeZone, ...agent } = store.work?.agent ?? { server: '' }
  expect([agent, typeof timeZone]).toEqual([
    { server: 'here', color: 'blue', events: ['task-due'] },
    'string',
  ])
  expect(await navigation.stopAgent(desk)).toBe(true)
  // The four saves are making the agent, two updates and the stop. The unchanged look and the
  // second stop add none.
  expect([await navigation.stopAgent(desk), saves()]).toEqual([false, 4])
  expect(store.inbox && navigation.canBecomeAgent(store.inbox)).toBe(false)
  const { id, saving } = navigation.createAgent('Bee', { server: 'here', shape: 'puff' })
  expect([store.work?.id, await saving, navigation.error]).toEqual([id, true, ''])
})

test('Desks go to the trash, come back and are erased', async () => {
  const { navigation, store, desk } = await start()
  expect(await navigation.deleteWork(desk)).toBe(true)
  // The Desk that remains was there before Garden was made.
  expect([store.trashedWorks.map(({ title }) => title), store.works.length]).toEqual([
    ['Garden'],
    1,
  ])
  expect(await navigation.restoreWork(store.trashedWorks[0]!)).toBe(true)
  expect([store.trashedWorks, store.works.length]).toEqual([[], 2])
  // A Desk has to be in the trash before it can be erased; this one was just restored.
  expect(await navigation.purgeWork(store.works[1]!)).toBe(false)
  expect(navigation.error).not.toBe('')
  await navigation.deleteWork(store.works[1]!)
  const trashed = store.trashedWorks[0]!
  expect(await navigation.purgeWork(trashed)).toBe(true)
  expect([navigation.notice, store.trashedWorks]).toEqual(['Desk permanently deleted', []])
})

test('icons, shortcuts and moves', async () => {
  const { navigation, store, desk, selected, titles } = await start()
  await navigation.createChild('folder', 'Beds')
  const beds = selected('folder')
  // The folder has no icon yet, so taking it away changes nothing.
  expect(await navigation.setIcon(beds, null)).toBe(false)
  expect(await navigation.setIcon(beds, { name: 'star' })).toBe(true)
  expect(await navigation.setIcon(beds, { name: 'star' })).toBe(false)
  const shortcut = store.resource((await navigation.createShortcut(beds, desk)) ?? '')
  if (!shortcut || !store.inbox) throw new Error('Something is missing.')
  // A shortcut to a shortcut points at the folder itself, so no chain of shortcuts comes about.
  const second = store.resource((await navigation.createShortcut(shortcut, desk)) ?? '')
  expect(second?.kind === 'shortcut' && second.target.resourceId).toBe(beds.id)
  expect([beds, shortcut].map(navigation.isShortcutTarget)).toEqual([true, false])

  await navigation.createChild('page', 'Plan', beds)
  const plan = selected('page')
  // Leaves unsaved text in a page of the folder. That stops the move to another Desk below, but
  // not the one into Top, which stays in the same Desk.
  navigation.edit(plan, { kind: 'page', revision: 1, document: contentDocument('Peas') })
  expect(await navigation.moveResource(beds, store.inbox.id)).toBe(false)
  expect(navigation.error).toBe('Save or discard unsaved changes in this folder before moving it.')
  await navigation.createChild('folder', 'Top', desk)
  expect(await navigation.moveResource(beds, selected('folder').id)).toBe(true)
  expect(titles()).toContain('Beds')
})

test('unconfirmed document updates are found whichever window left them', async () => {
  const { navigation, selected } = await start()
  await navigation.createChild('page', 'Plan')
  const { id } = selected('page')
  // Two keys for one document, as two windows would have them.
  const one = navigation.documentUpdateKey(id, '1')
  const two = navigation.documentUpdateKey(id, '2')
  await navigation.keepDocumentUpdate(one, 'a')
  await navigation.keepDocumentUpdate(two, 'b')
  // Without a text the key is cleared, so only the other one is found.
  await navigation.keepDocumentUpdate(one)
  expect(await navigation.keptDocumentUpdates(id)).toEqual([[two, 'b']])
})

test('a new file can be read as soon as it is opened', async () => {
  const { navigation, selected, service } = await start()
  // Keeps the new file from being saved until both reads have been asked for. They have to wait
  // for it, as the service doesn't know the file yet.
  const release = service.hold('apply')
  navigation.createUntitled('file')
  const file = selected('file')
  const { homeStoreId: storeId, id: resourceId, currentVersion } = file
  const reading = Promise.all([
    navigation.download({ storeId, resourceId, versionId: currentVersion.id }),
    navigation.fileVersions(file),
  ])
  release()
  const [{ version }, versions] = await reading
  // The window chose the version's id when it made the file, and the service kept it.
  expect([version.id, versions.length]).toEqual([currentVersion.id, 1])
})

test('many items go in few steps, and the one with unsaved text stays', async () => {
  const { navigation, store, saves, titles, selected } = await start()
  // None of these is awaited, so 120 creations are under way together. The count of saves is taken
  // only after the page Pea is there as well.
  for (let count = 0; count < 120; count += 1) void navigation.createChild('page', `Bean ${count}`)
  await navigation.createChild('page', 'Pea')
  const [pea, before] = [selected('page'), saves()]
  navigation.edit(pea, { kind: 'page', revision: pea.revision, document: contentDocument('Sown') })
  // Answers false because Pea stays, though the other 120 pages are deleted. They take two saves,
  // not one for each page.
  expect(await navigation.deleteResources(store.resources)).toBe(false)
  expect([titles(), saves() - before]).toEqual([['Pea'], 2])
  expect(navigation.error).toBe(
    'Save or discard unsaved changes to this resource before deleting it.',
  )
})
