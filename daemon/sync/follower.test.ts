/*
 * Runs whole devices against a cloud made for each test, and checks what both sides hold after
 * their rounds. Most tests put one note on both devices, cut a line, write on either side, restore
 * the line and call for a round with 'prepare' before they read. The order of those rounds decides
 * which change reaches the cloud first. Some tests open the cloud's own tables and store files
 * instead, to bring about what no device can ask for.
 */
import { randomUUID } from 'node:crypto'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { openTables } from '@zarvo/cloud/base/tables'
import { type TestCloud, testCloud } from '@zarvo/cloud/test/cloud'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { createStore, openStore } from '@zarvo/content-engine'
import { defaultRuzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { inboxIdOf, predicatesIdOf } from '@zarvo/content-engine/store/file'
import { OpenDocument } from '@zarvo/content-engine/test/open-document'
import { general, workspaceIdentity } from '@zarvo/content-engine/test/workspace'
import { save, servicesInMemory } from '@zarvo/content-engine/testing'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { openAccount } from '../account/index.ts'
import { openStores } from '../stores/index.ts'
import { type TestDevice, testDevice } from '../test/device.ts'

let cloud: TestCloud
let desk: TestDevice
let laptop: TestDevice
// The desk makes the account that the laptop then signs in to, so these two cannot run side by
// side. Waiting for 'synced' gives each test two devices that start with nothing left to send.
beforeEach(async () => {
  cloud = await testCloud()
  desk = await testDevice('Desk', cloud.origin)
  await desk.signUp()
  laptop = await testDevice('Laptop', cloud.origin)
  await laptop.signIn()
  await Promise.all([desk.whenIn('synced'), laptop.whenIn('synced')])
})
// The devices go first, while the cloud that they talk to is still there.
afterEach(async () => {
  await Promise.all([desk.remove(), laptop.remove()])
  await cloud.remove()
})

/**
 * These ids serve every test, and also the workspace and the tablet below. They do not collide,
 * because each test begins with a new cloud and new devices.
 */
const garden = randomUUID()
const note = randomUUID()
const LIKES = { code: 'user:likes', label: 'likes', inverseLabel: 'liked by' }

/**
 * Returns once the laptop has the note as well. A test that cuts a line before that would have the
 * devices begin from different content.
 */
async function makeNote() {
  desk.save(
    { type: 'create-work', id: garden, title: 'Garden' },
    { type: 'create-page', id: note, parentId: garden, title: 'Plan', document: contentDocument() },
  )
  await vi.waitFor(() => expect(laptop.read(note)).toMatchObject({ title: 'Plan' }))
}

const openAccountOf = ({ context }: TestDevice) => context.use(openAccount).person()!

/**
 * Each call opens the page anew from what the store holds at that moment, so a check after a round
 * must call it again instead of keeping an earlier page.
 */
const open = ({ store, context }: TestDevice, id = note) =>
  new OpenDocument(store(), id, { viewer: context.use(openAccount).person()! })

test('two devices write in one page while neither reaches the cloud, and meet in one text', async () => {
  await makeNote()
  desk.line.isCut = laptop.line.isCut = true
  for (const [device, words] of [
    [desk, 'Peas'],
    [laptop, 'Beans'],
  ] as const) {
    const page = open(device)
    page.write(0, words)
    page.save()
    device.save({ type: 'rename', id: note, title: `${words} plan` })
  }
  // Both must have noticed the cut before the counts are read.
  await Promise.all([desk.whenIn('offline'), laptop.whenIn('offline')])
  // The text and the new title are two commits, yet both belong to the note, so one resource is
  // listed for them.
  expect(await desk.sync()).toMatchObject({ pending: 2, pendingResources: [{ id: note }] })

  desk.line.isCut = laptop.line.isCut = false
  // The desk sends first, then the laptop sends its own and takes the desk's, and the desk needs
  // another round to get what the laptop sent. The laptop's title reaches the cloud second, which
  // is why both end with 'Beans plan'.
  await desk.sync('prepare')
  await laptop.sync('prepare')
  await desk.sync('prepare')
  expect(open(desk).page).toBe(open(laptop).page)
  // Which word comes first is left open. The s flag lets the pattern reach across line breaks.
  expect(open(desk).page).toMatch(/Peas.*Beans|Beans.*Peas/s)
  expect(desk.read(note)).toMatchObject({ title: 'Beans plan' })
  expect(laptop.read(note)).toMatchObject({ title: 'Beans plan' })
  expect(await laptop.sync()).toMatchObject({ state: 'synced', pending: 0, attention: [] })
})

test('what two devices make alike or add to one thing stays whole', async () => {
  await makeNote()
  const [base, people, today] = [randomUUID(), randomUUID(), randomUUID()]
  const ruzavure = defaultRuzavure('People')
  desk.save(
    { type: 'create-work', id: base, title: 'Base', container: 'base' },
    { type: 'create-ruzavure', id: people, baseId: base, ruzavure },
  )
  await vi.waitFor(() => expect(laptop.read(people)).toBeTruthy())
  desk.line.isCut = laptop.line.isCut = true
  // Both devices start from the same list of fields and send the whole list with one more at its
  // end, so taking the later list as it is would lose the other's field. They also make a page
  // with one and the same id.
  for (const [device, name] of [
    [desk, 'Mail'],
    [laptop, 'Phone'],
  ] as const) {
    const field = { id: randomUUID(), name, type: 'text' } as const
    const fields = [...ruzavure.fields, field]
    const document = contentDocument('Today')
    device.save({ type: 'set-ruzavure', id: people, ruzavure: { ...ruzavure, fields } })
    device.save({ type: 'create-page', id: today, parentId: garden, title: 'Today', document })
    const page = open(device, today)
    page.write(1, name)
    page.save()
  }
  desk.line.isCut = laptop.line.isCut = false
  // The second round of the desk brings it what the laptop sent after the desk's first.
  for (const device of [desk, laptop, desk]) await device.sync('prepare')
  for (const device of [desk, laptop]) {
    const item = device.read(people)
    // An item of another kind gives an empty list, which fails the check below.
    const names = item.kind === 'ruzavure' ? item.fields.map((field) => field.name) : []
    expect(names).toEqual(expect.arrayContaining(['Mail', 'Phone']))
    const { page } = open(device, today)
    // The text 'Today' that both pages began with stands once beside the two added words; a page
    // joined by mere appending would have it twice.
    expect(page.split('\n').filter(Boolean).toSorted()).toEqual(['Mail', 'Phone', 'Today'])
    expect(await device.sync()).toMatchObject({ state: 'synced' })
  }
})

test('what no longer fits waits for the person, who can export it, try again and give it up', async () => {
  await makeNote()
  const folder = randomUUID()
  desk.save({ type: 'create-folder', id: folder, parentId: garden, title: 'Beds' })
  await vi.waitFor(() => expect(laptop.read(folder)).toBeTruthy())
  laptop.line.isCut = true
  const { storeId } = laptop.store().identity
  laptop.save({ type: 'move', id: note, destination: { storeId, resourceId: folder } })
  desk.save({ type: 'delete', id: folder })
  // The deletion has to be at the cloud before the laptop's line is back. Otherwise the move could
  // arrive while the folder still exists, and would fit.
  await vi.waitFor(async () => expect(await desk.sync()).toMatchObject({ pending: 0 }))
  laptop.line.isCut = false
  await laptop.sync('prepare')

  const { state, attention } = await laptop.sync()
  expect(state).toBe('needs-attention')
  const [item] = attention
  expect(item).toMatchObject({ id: note, title: 'Plan', problem: 'missing-parent' })
  const { exported } = await laptop.sync('export-attention', item)
  // The export shows both sides: the laptop's note lies in the deleted folder, the cloud's still
  // in the garden.
  expect(JSON.parse(exported!)).toMatchObject({
    title: 'Plan',
    yours: { item: { parentId: folder } },
    current: { parentId: garden },
  })
  // The folder is still gone, so the retry runs a round and the same item comes back.
  const again = await laptop.sync('resolve-attention', { ...item, action: 'retry' })
  expect(again.attention).toEqual([item])
  // A change that waits for the person counts as unsent, and holds up signing out until it is
  // given up below.
  await expect(laptop.ask('sign-out')).rejects.toThrow('not in Zarvo’s cloud yet')
  expect(await laptop.sync('resolve-attention', { ...item, action: 'keep' })).toMatchObject({
    state: 'synced',
    attention: [],
  })
})

test('a folder that was deleted takes along nothing that came into it meanwhile', async () => {
  await makeNote()
  const [folder, inside] = [randomUUID(), randomUUID()]
  desk.save(
    { type: 'create-folder', id: folder, parentId: garden, title: 'Beds' },
    { type: 'create-folder', id: inside, parentId: folder, title: 'Old' },
  )
  await vi.waitFor(() => expect(laptop.read(inside)).toBeTruthy())
  laptop.line.isCut = true
  // The laptop deletes the folder knowing of 'Old' inside it, but not of the note that the desk
  // moves there next.
  laptop.save({ type: 'delete', id: folder })
  const { storeId } = desk.store().identity
  desk.save({ type: 'move', id: note, destination: { storeId, resourceId: folder } })
  await vi.waitFor(async () => expect(await desk.sync()).toMatchObject({ pending: 0 }))
  laptop.line.isCut = false
  await laptop.sync('prepare')

  const { attention } = await laptop.sync()
  // The deletion is held back as a whole: the folder stays, and the note stays in it on both
  // devices.
  expect(attention).toMatchObject([{ id: folder, title: 'Beds', problem: 'no-longer-applies' }])
  for (const device of [desk, laptop]) expect(device.read(note)).toMatchObject({ parentId: folder })
  // Whoever sees what is there now may still delete it.
  const retry = { ...attention[0], action: 'retry' }
  // By now the laptop has the note in the folder, so the same deletion covers everything that it
  // would take along.
  expect(await laptop.sync('resolve-attention', retry)).toMatchObject({ attention: [] })
  await desk.sync('prepare')
  // The note goes with the folder that holds it, on the desk too after its round.
  for (const device of [desk, laptop]) expect(device.read(note).deletedAt).toBeTruthy()
})

/** Lists a workspace of the person at the cloud, and answers where its store belongs there. */
function listWorkspace(identity: ReturnType<typeof workspaceIdentity>): string {
  // Writes the row straight into the cloud's table. The store's file is left to the caller, who
  // puts either a real store or a damaged one at the path that is answered.
  const table = openTables(join(cloud.folder, 'cloud', 'cloud.sqlite'))
  table.run(
    `INSERT INTO sync_stores (id, account_id, kind, workspace_id, created_by, created_at)
      VALUES (?, ?, 'workspace', ?, '', 0)`,
    identity.storeId,
    openAccountOf(desk).accountId,
    'workspaceId' in identity ? identity.workspaceId : '',
  )
  table.close()
  return join(cloud.folder, 'stores', `${identity.storeId}.sqlite`)
}

/**
 * Needs the desk to be signed in, since its account becomes the owner. The people are set before
 * the save that is made in that account's name, and the store is closed before any device asks for
 * it.
 */
function makeWorkspace(): string {
  const { accountId } = openAccountOf(desk)
  const identity = workspaceIdentity()
  const team = createStore(listWorkspace(identity), identity, servicesInMemory())
  const teamspaces = { [general.id]: 'manager' } as const
  team.keepPeople([{ accountId, role: 'owner', teamspaces }])
  const make = { type: 'create-work', id: garden, title: 'Team', teamspace: general } as const
  save(team, [make], { viewer: { accountId } })
  team.close()
  return identity.storeId
}

test('a workspace that the cloud has lost holds up no other', async () => {
  // This workspace is listed like the other, but its file is no store.
  writeFileSync(listWorkspace(workspaceIdentity()), 'damaged')
  const storeId = makeWorkspace()
  // The failure is told beside a state that stays 'synced', and the sound workspace still gets its
  // copy.
  expect(await desk.sync('refresh-workspaces')).toMatchObject({ state: 'synced', failure: 'cloud' })
  expect(desk.context.use(openStores).get(storeId)).toBeTruthy()
})

test('the store of a workspace comes and goes with the person’s part in it', async () => {
  const { accountId } = openAccountOf(desk)
  const storeId = makeWorkspace()
  expect(await desk.sync('refresh-workspaces')).toMatchObject({
    workspaces: [{ pending: 0, attention: 0 }],
  })
  // Looks the store up each time, because the list loses it later in this test.
  const copy = () => desk.context.use(openStores).get(storeId)
  const reference = { storeId, resourceId: garden }
  const read = () => copy()!.request({ method: 'read', reference }, { accountId })
  expect(read()).toMatchObject({ title: 'Team' })
  // With the line cut, the rename stays on the desk as something that the cloud does not have.
  desk.line.isCut = true
  save(copy()!, [{ type: 'rename', id: garden, title: 'Unsent' }], { viewer: { accountId } })

  const table = openTables(join(cloud.folder, 'cloud', 'cloud.sqlite'))
  // Once the row is gone, the cloud's list no longer names the store, and comparing the copies
  // with that list erases this one.
  table.run(`DELETE FROM sync_stores WHERE kind = 'workspace'`)
  table.close()
  desk.line.isCut = false
  expect(await desk.sync('refresh-workspaces')).toMatchObject({ workspaces: [] })
  expect(copy()).toBeUndefined()
  // The unsent rename was written to the backups before the copy was cleared.
  const [kept = ''] = readdirSync(desk.context.system.folder.backups)
  expect(readFileSync(join(desk.context.system.folder.backups, kept), 'utf8')).toContain('Unsent')
})

test('a file comes when it is asked for, and is found before that', async () => {
  await makeNote()
  const id = randomUUID()
  const upload = { mediaType: 'text/plain', base64: btoa('Rhubarb') }
  desk.save({ type: 'create-file', id, parentId: garden, title: 'a.txt', upload })
  await vi.waitFor(() => expect(laptop.read(id)).toBeTruthy())
  const item = laptop.read(id)
  const versionId = item.kind === 'file' ? item.currentVersion.id : ''
  const reference = { storeId: laptop.store().identity.storeId, resourceId: id, versionId }
  const download = () => laptop.store().request({ method: 'download', reference }, laptop.viewer())
  // The laptop knows the file and its version, but does not have the bytes yet.
  expect(download).toThrow()
  // The kinds have to include 'file', or the cloud is not asked. The page kind is answered from
  // this device.
  const search = { storeId: reference.storeId, text: 'rhubarb', kinds: ['file', 'page'], limit: 5 }
  const hits = [expect.objectContaining({ id, excerpt: 'Rhubarb' })]
  expect(await laptop.sync('search', search)).toMatchObject({ searched: { hits } })
  const { fetched } = await laptop.sync('fetch-file', { versionId })
  expect(fetched).toEqual({ versionId, done: true })
  expect(download().base64).toBe(upload.base64)
  // The fetched bytes are held here now and the replica was told of them, so the same hit comes
  // without the cloud.
  laptop.line.isCut = true
  expect(await laptop.sync('search', search)).toMatchObject({ searched: { hits } })
})

test('what is written does not wait until the cloud takes files again', async () => {
  await makeNote()
  desk.line.isFull = true
  const upload = { mediaType: 'text/plain', base64: btoa('Rhubarb') }
  desk.save({ type: 'create-file', id: randomUUID(), parentId: garden, title: 'a.txt', upload })
  // Waiting for the third refusal makes the count below meaningful: it is still 3 after the rename
  // went through, so that round did not offer the file again.
  await vi.waitFor(() => expect(desk.line.refused).toBe(3))
  desk.save({ type: 'rename', id: note, title: 'Beds' })
  await vi.waitFor(() => expect(laptop.read(note)).toMatchObject({ title: 'Beds' }))
  expect(desk.line.refused).toBe(3)

  desk.line.isFull = false
  // Asking for a round takes the file up again, and 'synced' shows that nothing is left behind.
  await desk.sync('prepare')
  await desk.whenIn('synced')
})

test('signing out erases the copy, and keeps beside what the cloud does not have', async () => {
  await makeNote()
  laptop.line.isCut = true
  laptop.save({ type: 'rename', id: note, title: 'Unsent' })
  const upload = { mediaType: 'text/plain', base64: btoa('Rhubarb') }
  laptop.save({ type: 'create-file', id: randomUUID(), parentId: garden, title: 'a.txt', upload })
  // The first attempt is refused and erases nothing; the person has to say that the unsent may go.
  await expect(laptop.ask('sign-out')).rejects.toThrow('not in Zarvo’s cloud yet')
  await laptop.ask('sign-out', { discardUnsent: true })
  const { backups } = laptop.context.system.folder
  // Lists the folders inside too, since the changes are looked for as a JSON file and the bytes by
  // the digest in their name.
  const kept = readdirSync(backups, { recursive: true }).map(String)
  const changes = kept.find((name) => name.endsWith('.json')) ?? ''
  expect(readFileSync(join(backups, changes), 'utf8')).toContain('Unsent')
  expect(kept.join()).toContain(digestOf('Rhubarb'))
  expect(laptop.context.log).toEqual([])
  laptop.line.isCut = false
  await laptop.signIn()
  await laptop.whenIn('synced')
  // The copy comes anew from the cloud, which never got the rename, so the old title is back.
  expect(laptop.read(note)).toMatchObject({ title: 'Plan' })
})

test('a device keeps what it has before it follows a store that starts over', async () => {
  await makeNote()
  const { storeId } = desk.store().identity
  const path = join(cloud.folder, 'stores', `${storeId}.sqlite`)
  // Opens the cloud's store file directly and raises its revisions, which makes the laptop's next
  // round treat the store as one that starts over.
  const origin = openStore(path, servicesInMemory())
  origin.raiseRevisions(1)
  origin.close()
  expect(await laptop.sync('prepare')).toMatchObject({ state: 'synced' })
  expect(laptop.read(note)).toMatchObject({ title: 'Plan' })
  const kept = readdirSync(laptop.context.system.folder.backups, { recursive: true }).map(String)
  // The copy lies in a folder of its own and is named after the store, hence the recursive
  // listing. Exactly one is expected, so following the store anew does not leave several.
  expect(kept.filter((name) => name.endsWith(`${storeId}.sqlite`))).toHaveLength(1)
})

test('a removed device says so, gets nothing more and can still export', async () => {
  await makeNote()
  laptop.line.isCut = true
  laptop.save({ type: 'rename', id: note, title: 'Unsent' })
  // The list marks the device that asks, so the other one is the laptop.
  const { devices = [] } = await desk.sync()
  const other = devices.find(({ thisDevice }) => !thisDevice)
  expect(await desk.sync('remove-device', { deviceId: other?.id })).toMatchObject({
    devices: [{ name: 'Desk', thisDevice: true }],
  })
  laptop.line.isCut = false
  // The laptop learns of its removal in this round. The rename stays pending, and the export below
  // reads it from the copy here without needing the cloud.
  await laptop.sync('prepare')
  expect(await laptop.sync()).toMatchObject({ state: 'removed', pending: 1 })
  const { exported } = await laptop.sync('export-unsent')
  expect(exported).toContain('Unsent')
})

describe('content from before the person had an account', () => {
  let tablet: TestDevice
  const page = randomUUID()
  const text = randomUUID()
  // The tablet writes before it signs in, so all of this lies in its own personal store and not in
  // the account's. The page goes into the inbox and the file into a work, to cover both places
  // when they join.
  beforeEach(async () => {
    tablet = await testDevice('Tablet', cloud.origin)
    const { storeId } = tablet.store().identity
    const upload = { mediaType: 'text/plain', base64: btoa('seeds') }
    const common = { parentId: inboxIdOf(storeId), document: contentDocument('Water them.') }
    tablet.save(
      { type: 'create-work', id: garden, title: 'Balcony' },
      { type: 'create-page', id: page, title: 'Pots', ...common },
      { type: 'create-file', id: text, parentId: garden, title: 'a.txt', upload },
      { type: 'set-overview', id: inboxIdOf(storeId), overview: contentDocument('First words') },
      { type: 'create-predicate', id: predicatesIdOf(storeId), ...LIKES },
    )
    await tablet.signIn()
    // The state stays 'preparing' until the person has chosen what becomes of the earlier content.
    await vi.waitFor(async () => {
      expect(await tablet.sync()).toMatchObject({
        state: 'preparing',
        earlier: { desks: 1, items: 3 },
      })
    })
  })
  // The tablet exists for these tests alone, so the outer hook does not remove it.
  afterEach(() => tablet.remove())

  test('joins the account with its files, and is one General with it', async () => {
    await tablet.sync('earlier-content', { action: 'join' })
    await tablet.whenIn('synced')
    await vi.waitFor(() => expect(desk.read(text)).toBeTruthy())
    const { storeId } = desk.store().identity
    // The tablet's inbox had an id made from its own store. The page now belongs to the inbox of
    // the account's store.
    expect(desk.read(page)).toMatchObject({ title: 'Pots', workId: inboxIdOf(storeId) })
    const inGeneral = { method: 'list', storeId, parentId: inboxIdOf(storeId) } as const
    const { resources } = desk.store().request(inGeneral, desk.viewer())
    // One 'General' is listed and not two, although both stores had an inbox.
    expect(resources.map(({ title }) => title).toSorted()).toEqual(['General', 'Pots'])
    const predicates = desk.store().request({ method: 'predicates', storeId }, desk.viewer())
    expect(predicates).toContainEqual(expect.objectContaining(LIKES))
    const item = desk.read(text)
    const versionId = item.kind === 'file' ? item.currentVersion.id : ''
    // The desk can get the bytes only from the cloud, so this shows that the tablet sent them
    // along with the commits.
    expect(await desk.sync('fetch-file', { versionId })).toMatchObject({ fetched: { done: true } })
    expect(tablet.context.log).toEqual([])
  })

  test('is kept aside with its bytes, and does not come up again', async () => {
    const { state } = await tablet.sync('earlier-content', { action: 'set-aside' })
    expect(state).toBe('synced')
    // The account's copy is what the tablet reads now, and the page is not in it.
    expect(() => tablet.read(page)).toThrow()
    const kept = readdirSync(tablet.context.system.folder.backups, { recursive: true })
    expect(kept.filter((name) => String(name).endsWith('.sqlite'))).toHaveLength(1)
    // The bytes lie beside the copied store under their digest, so the file can still be had from
    // the backup.
    expect(kept.map(String).join()).toContain(digestOf('seeds'))
  })
})
