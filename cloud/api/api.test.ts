/*
 * Runs the cloud's API from the outside, as signed-in people and their devices would, and checks
 * what it answers, what it refuses and what it leaves on disk. Before each test a new cloud is
 * made with two accounts, and calls go through a window that carries one person's secrets, or
 * through plain requests where status and text matter. Faults that the cloud logs gather in one
 * list, which has to be empty when a test ends. A test that provokes faults therefore empties that
 * list itself.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { Account, AccountPreferences } from '@zarvo/contracts/cloud/account'
import { Device, SyncController, SyncStore } from '@zarvo/contracts/cloud/devices'
import { Environment } from '@zarvo/contracts/cloud/environments'
import { Workspace, WorkspaceController } from '@zarvo/contracts/cloud/workspaces'
import { createStore, openStore } from '@zarvo/content-engine'
import { openDatabase } from '@zarvo/sqlite/database'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { addDesk, contentServices } from '../test/content.ts'
import { syncLogic } from './sync.ts'
import { type Person, type Secrets, type TestCloud, testCloud } from '../test/cloud.ts'

let cloud: TestCloud
/**
 * Ada's account is made before Bo's. The test of the personal store needs her to be the first
 * account.
 */
let ada: Person
let bo: Person

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 })

beforeEach(async () => {
  // The package prints every refusal.
  vi.spyOn(console, 'error').mockReturnValue()
  cloud = await testCloud()
  ada = await cloud.person('ada@zarvo.example')
  bo = await cloud.person('bo@zarvo.example')
})
afterEach(async () => {
  // The logic objects are shared by the whole module, so a spy left on `syncLogic` would reach
  // into the next test.
  vi.restoreAllMocks()
  expect(cloud.faults).toEqual([])
  await cloud.remove()
})

const accountOf = async (person: Secrets) => {
  // Asks without a filter: the API shows a person no account but their own, so the first row is
  // the right one.
  const account = await cloud.windowOf(person).repo(Account).findFirst()
  if (!account) throw new Error('Everybody signed in has an account.')
  return account.id
}

test('preferences are written and read through the object mapping, by their account alone', async () => {
  const accountId = await accountOf(ada)
  const mine = cloud.windowOf(ada).repo(AccountPreferences)
  const theirs = cloud.windowOf(bo).repo(AccountPreferences)
  // An account starts without a row of preferences, which is why the insert has to come before the
  // update.
  expect(await mine.findFirst()).toBeUndefined()
  const folderPins = [{ environmentId: 'one', path: '/home/ada' }]
  await mine.insert({ accountId, activityOrder: ['desks', 'terminals'], folderPins })
  // Names one field only. The order and the pins from the insert have to survive it, as the match
  // below checks.
  await mine.update(accountId, { notificationsOff: ['agent:push'] })
  expect(await mine.findFirst()).toMatchObject({
    activityOrder: ['desks', 'terminals'],
    hiddenActivities: [],
    folderPins,
    notificationsOff: ['agent:push'],
    updatedAt: expect.any(Date),
  })
  expect(await theirs.find()).toEqual([])
  // Bo cannot see the row, so changing it fails as not found, while inserting one for Ada's
  // account is forbidden outright.
  await expect(theirs.update(accountId, { activityOrder: [] })).rejects.toMatchObject({
    status: 404,
  })
  await expect(theirs.insert({ accountId })).rejects.toMatchObject({ status: 403 })
  await expect(mine.update(accountId, { activityOrder: ['a', 'a'] })).rejects.toMatchObject({
    status: 400,
    message: 'Activity Order: Invalid activity order',
  })
})

test('a second account sees none of the first one’s rows', async () => {
  const device = await cloud.device(ada)
  // Gives Ada a store besides her device, so that Bo's empty lists of both mean something.
  await cloud.windowOf(device).call(SyncController.ensurePersonalStore, undefined)
  for (const entity of [Device, SyncStore, Environment]) {
    const repo = cloud.windowOf(bo).repo<object>(entity)
    expect(await repo.find()).toEqual([])
    // Counting is an action of its own in the API, so an empty list alone would not prove that the
    // number is withheld too.
    expect(await repo.count()).toBe(0)
  }
  expect(await accountOf(bo)).not.toBe(await accountOf(ada))
  const others = cloud.windowOf(bo)
  await expect(others.repo(Device).update(device.deviceId, { name: 'Bo’s' })).rejects.toBeDefined()
  await expect(
    others.call(SyncController.revokeDevice, undefined, { deviceId: device.deviceId }),
  ).rejects.toMatchObject({ status: 404, code: 'unknown-device' })
  // The credential itself is right. What makes it fail is that `resumeDevice` also compares the
  // account.
  const credential = device.device ?? ''
  await expect(
    others.call(SyncController.resumeDevice, undefined, { credential }),
  ).rejects.toMatchObject({ code: 'unknown-device' })
})

test('calls at the same moment do not fall into each other’s transactions', async () => {
  // Taken before the spy is set, or the replacement would call itself without end. The API holds
  // this same `syncLogic` object, so the replaced method is the one that calls reach.
  const register = syncLogic.registerDevice
  vi.spyOn(syncLogic, 'registerDevice').mockImplementation(async (argument) => {
    const registered = await register(argument)
    // Lets the others come in while the transaction is open.
    await setTimeout(1)
    return registered
  })
  const accountId = await accountOf(ada)
  const preferences = cloud.windowOf(ada).repo(AccountPreferences)
  await preferences.insert({ accountId })
  // Each of the 30 turns registers one device, changes Ada's preferences and has one registration
  // refused for its empty name. If transactions were shared, a refusal could undo a neighbour's
  // device and the count below would fall short of 30.
  await Promise.all(
    Array.from({ length: 30 }, async (_, turn) => {
      await cloud.device(bo, `Desk ${turn}`)
      await preferences.update(accountId, { hiddenActivities: [`${turn}`] })
      // Fails inside its transaction, and takes nobody else's work back with it.
      await expect(cloud.device(bo, '')).rejects.toMatchObject({ status: 400 })
    }),
  )
  expect(await cloud.windowOf(bo).repo(Device).count()).toBe(30)
})

test('no answer holds a stack, a digest or what the database said', async () => {
  const device = await cloud.device(ada)
  // The expected statuses further down match these requests by position, so a request added here
  // needs its status at the same place there.
  const answers = await Promise.all(
    [
      ['GET', '/api/devices'],
      ['GET', `/api/devices/${device.deviceId}`],
      ['GET', '/api/accounts?identitySubject=a'],
      ['GET', '/api/devices?__action=groupBy'],
      ['GET', '/api/devices/%E0%A4%A'],
      ['GET', '/api/none'],
      ['GET', '/api/workspaces'],
      ['POST', '/api/devices', { name: 'New' }],
      ['POST', '/api/devices?__action=deleteMany', { where: 'all' }],
      ['POST', '/api/sync/registerDevice', { args: [null] }],
      ['POST', '/api/sync/registerDevice', { args: [{ name: 'Desk', platform: 'other' }] }],
      ['POST', '/api/account_preferences', { accountId: [] }],
      ['DELETE', `/api/devices/${device.deviceId}`],
    ].map(([method = '', path = '', body]) =>
      cloud.ask(String(method), String(path), { secrets: device, body }),
    ),
  )
  // Looks for names of script files, the words themselves in any case, and runs of 64 hexadecimal
  // digits.
  for (const { text } of answers) expect(text).not.toMatch(/\.[jt]s\b|stack|SQL|[0-9a-f]{64}/i)
  expect(answers.map(({ status }) => status)).toEqual([
    200, 200, 200, 400, 400, 404, 501, 403, 400, 400, 400, 403, 403,
  ])
})

test('what a later version brings says that it is missing', async () => {
  const window = cloud.windowOf(ada)
  // Rows and methods fail alike: `MissingLogic` is turned into status 501 with its own message in
  // both.
  const missing = { status: 501, message: 'Workspace server logic is not installed' }
  await expect(window.repo(Workspace).find()).rejects.toMatchObject(missing)
  await expect(
    window.call(WorkspaceController.pendingInvitations, undefined),
  ).rejects.toMatchObject(missing)
})

describe('devices', () => {
  test('are renamed by their person, and by nobody else in any other way', async () => {
    const { deviceId } = await cloud.device(ada)
    const devices = cloud.windowOf(ada).repo(Device)
    // The call succeeds although it names three fields. `deviceLogic.saving` refuses a changed
    // status or platform, so these two must have been dropped before it ran.
    await devices.update(deviceId, { name: 'Laptop', status: 'revoked', platform: 'ios' })
    expect(await devices.find()).toMatchObject([
      { id: deviceId, name: 'Laptop', status: 'active', platform: 'linux' },
    ])
  })

  test('rest while their person is signed out, and go on with a new credential', async () => {
    const device = await cloud.device(ada)
    const credential = device.device ?? ''
    await cloud.windowOf(device).call(SyncController.signOutDevice, undefined)
    expect(await cloud.windowOf(ada).repo(Device).findFirst()).toMatchObject({
      status: 'signed-out',
    })
    expect(await cloud.ask('GET', '/sync/events', { secrets: device })).toMatchObject({
      status: 403,
    })
    // Repeats the same old credential each time, as a device would that never received an answer.
    const resume = () =>
      cloud.windowOf(ada).call(SyncController.resumeDevice, undefined, { credential })
    // The first answer is lost on its way.
    const lost = await resume()
    // Still works because the first resume kept the old credential's digest as the previous one.
    // It also replaces the lost credential, which matches nothing from then on.
    const resumed = await resume()
    expect(resumed.deviceId).toBe(device.deviceId)
    expect([credential, lost.credential]).not.toContain(resumed.credential)
    const renewed = { ...device, device: resumed.credential }
    // Using the new credential once ends the old one's grace. Without this call the next resume
    // would still succeed.
    await cloud.windowOf(renewed).call(SyncController.ensurePersonalStore, undefined)
    await expect(resume()).rejects.toMatchObject({ code: 'unknown-device' })
  })

  test('that were removed can only sign out, with the session that they had', async () => {
    const device = await cloud.device(ada)
    // A second session of the same person, without a device. The removal comes from there, so the
    // removed device still holds its own session.
    const { json } = await cloud.ask('POST', '/auth/sign-in', {
      body: { email: ada.email, password: 'correct horse' },
    })
    const elsewhere = { session: json.session }
    const { deviceId } = device
    await cloud.windowOf(elsewhere).call(SyncController.revokeDevice, undefined, { deviceId })
    const refused = { status: 403, code: 'device-removed' }
    await expect(cloud.windowOf(device).repo(Device).find()).rejects.toMatchObject(refused)
    // Registering anew with the old session is no way around the removal.
    await expect(cloud.device(device)).rejects.toMatchObject(refused)
    // Unlike a signed-out device, which gets 403 here, a removed one is told so on its stream.
    expect(await cloud.ask('GET', '/sync/events', { secrets: device })).toMatchObject({
      status: 200,
      text: '{"type":"removed"}\n',
    })
    expect(await cloud.ask('POST', '/auth/sign-out', { secrets: device })).toMatchObject({
      status: 200,
    })
    // The row stays, marked with its time, so the person can still see what was removed.
    expect(await cloud.windowOf(elsewhere).repo(Device).find()).toMatchObject([
      { status: 'revoked', revokedAt: expect.any(Date) },
    ])
  })
})

describe('the personal store', () => {
  const ensure = async (person: Secrets) => {
    const { storeId } = await cloud
      .windowOf(person)
      .call(SyncController.ensurePersonalStore, undefined)
    return storeId
  }
  const pathOf = (storeId: string) => join(cloud.folder, 'stores', `${storeId}.sqlite`)

  test('of the first account is what was written before; later ones get their own', async () => {
    const storeId = '7d1b2c70-54e9-4a5c-8d2e-0d7b4f1e9a11'
    // The identity names no account. Claiming such a store is what the first call for Ada has to
    // do.
    const unclaimed = (id: string) => {
      const identity = { kind: 'personal', storeId: id, role: 'origin' } as const
      return createStore(pathOf(id), identity, contentServices)
    }
    const written = unclaimed(storeId)
    // The desk makes this store one with content, unlike the leftovers below.
    addDesk(written, {})
    written.close()
    // Left behind by starts that were cut off, one before and one after the store was whole.
    unclaimed('00000000-0000-4000-8000-000000000001').close()
    openDatabase(pathOf('00000000-0000-4000-8000-000000000000'), ['SELECT 1']).close()
    expect(await ensure(ada)).toBe(storeId)
    // Looking through the leftovers may be logged as faults. They are allowed here, but
    // `afterEach` would fail on them.
    cloud.faults.length = 0
    expect(await ensure(ada)).toBe(storeId)
    const other = await ensure(bo)
    expect(other).not.toBe(storeId)
    // Opens the file directly, to see that the store itself names Bo's account and not just the
    // cloud's records.
    const store = openStore(pathOf(other), contentServices)
    expect(store.identity).toMatchObject({ accountId: await accountOf(bo), role: 'origin' })
    store.close()
    cloud.faults.length = 0
  })
})

test('no file holds a secret', async () => {
  const device = await cloud.device(ada)
  await cloud.ask('POST', '/auth/reset', { body: { email: ada.email } })
  const link = /token=([\w-]+)/.exec(cloud.mails().at(-1) ?? '')?.[1] ?? ''
  const folder = join(cloud.folder, 'cloud')
  // SQLite may keep recent writes in files beside the database, so these are read too. Such a file
  // can vanish after the listing, hence the check for existence. Reading as latin1 turns each byte
  // into one character, so plain text is found within binary pages.
  const kept = readdirSync(folder)
    .filter((name) => existsSync(join(folder, name)) && name.startsWith('cloud.sqlite'))
    .map((name) => readFileSync(join(folder, name), 'latin1'))
    .join('')
  // Proves that the right files were read. With nothing in `kept`, the checks below would pass
  // without meaning.
  expect(kept).toContain(ada.email)
  for (const secret of [device.session, device.device ?? '', link, 'correct horse']) {
    // An empty string means that the secret was never obtained, for instance when no mail held a
    // link.
    expect(secret).not.toBe('')
    expect(kept).not.toContain(secret)
  }
})
