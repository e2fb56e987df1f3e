/*
 * Drives the sync routes over HTTP as a device does: reading the log, appending commits, and
 * moving the bytes of files. Each test gets a fresh cloud and calls `begin` first, which fills the
 * shared `ada` and `storeId` and returns the first log page. The `seen` of that page goes back
 * with each append, where the cloud compares it with its own feed.
 */
import { randomUUID } from 'node:crypto'
import { digestOf } from '@zarvo/basics/node/digest'
import { SyncController } from '@zarvo/contracts/cloud/devices'
import { SYNC_ROUTES, type SyncPage } from '@zarvo/contracts/cloud/sync'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Secrets, type TestCloud, testCloud } from '../test/cloud.ts'

let cloud: TestCloud
let ada: Secrets & { deviceId: string }
let storeId: string
beforeEach(async () => {
  cloud = await testCloud()
})
afterEach(() => cloud.remove())

/**
 * Asks for the log from its beginning. Each use spreads this first and then sets the real
 * `storeId` over it.
 */
const first = { storeId: '', after: { changed: 0, position: 0 }, since: 0 }

async function begin() {
  ada = await cloud.device(await cloud.person('ada@zarvo.example'))
  ;({ storeId } = await cloud.windowOf(ada).call(SyncController.ensurePersonalStore, undefined))
  const { json } = await ask(SYNC_ROUTES.log, { ...first, storeId })
  return json as SyncPage
}

/**
 * The default is evaluated at each call, so it is the device that `begin` registered for the
 * running test. Passing undefined also means `ada`.
 */
const ask = (path: string, body: unknown, secrets: Secrets = ada) =>
  cloud.ask('POST', path, { body, secrets })

test('what a device sends is done once, and told to the next one', async () => {
  const { seen, policies } = await begin()
  expect(policies).toBe('all')
  const id = randomUUID()
  const upload = { mediaType: 'text/plain', size: 5, digest: digestOf('seeds') }
  const work = { type: 'create-work', id, title: 'Garden' }
  const file = { type: 'create-file', id: randomUUID(), parentId: id, title: 'a.txt', upload }
  const commit = {
    operationId: randomUUID(),
    storeId,
    commands: [work, file],
    at: '2027-01-01T08:00:00.000Z',
  }
  // Sends the very same commit each time, `operationId` included, which is what makes the later
  // calls repeats.
  const append = async () =>
    (await ask(SYNC_ROUTES.append, { storeId, seen, commits: [commit] })).json.results
  // The file names a digest whose bytes have not arrived yet. The refusal does not use up the
  // operation: the same commit goes through once the bytes are put.
  expect(await append()).toMatchObject([{ refused: { problem: 'missing-document' } }])
  const path = SYNC_ROUTES.bytes + `${storeId}/${upload.digest}`
  await cloud.ask('PUT', path, { raw: 'seeds', secrets: ada })
  const [saved] = await append()
  expect(saved).toEqual({ sequence: expect.any(Number), mark: expect.any(String) })
  // A repeat answers with the first result, the same sequence and mark, and the log below holds
  // each document once.
  expect(await append()).toEqual([saved])

  // Reading on from the sequence of the first page leaves just the two documents that the commit
  // made.
  const after = { changed: seen.sequence, position: 1e6 }
  const { json } = await ask(SYNC_ROUTES.log, { ...first, storeId, after, since: seen.sequence })
  const { items, versions } = json as SyncPage
  expect(items.map(({ title }) => title)).toEqual(['Garden', 'a.txt'])
  expect(versions).toMatchObject([{ digest: upload.digest, number: 1 }])
  expect((await cloud.ask('GET', path, { secrets: ada })).text).toBe('seeds')
})

test('a device that saw another feed than there is hears so, and troubles no others', async () => {
  const { seen } = await begin()
  // Overrides one field of a true `seen` at a time, so each 409 can be traced to that field; the
  // last request changes nothing and passes.
  const request = (known: object) =>
    ask(SYNC_ROUTES.append, { storeId, seen: { ...seen, ...known }, commits: [] })
  const { status, json } = await request({ mark: 'another' })
  expect([status, json]).toEqual([409, { code: 'other-run', epoch: seen.epoch }])
  expect((await request({ epoch: 'another' })).status).toBe(409)
  // One past the end of the feed: a position that this feed has not reached.
  expect((await request({ sequence: seen.sequence + 1 })).status).toBe(409)
  expect((await request({})).status).toBe(200)
})

test('nobody else reads or writes in a store, and a removed device does neither any more', async () => {
  const { seen } = await begin()
  const bo = await cloud.device(await cloud.person('bo@zarvo.example'))
  const requests = [
    [SYNC_ROUTES.log, { ...first, storeId }],
    [SYNC_ROUTES.append, { storeId, seen, commits: [] }],
    [SYNC_ROUTES.documents, { storeId, vectors: {} }],
    [SYNC_ROUTES.search, { storeId, text: 'a', kinds: 'page' }],
  ] as const
  const statuses = (secrets?: Secrets) =>
    Promise.all(requests.map(async ([path, body]) => (await ask(path, body, secrets)).status))
  expect(await statuses(ada)).toEqual([200, 200, 200, 200])
  expect(await statuses(bo)).toEqual([404, 404, 404, 404])
  // The session is Ada's own, but without the device credential it gets 403, while an unknown
  // session gets 401.
  expect(await statuses({ session: ada.session })).toEqual([403, 403, 403, 403])
  expect(await statuses({ session: 'guessed' })).toEqual([401, 401, 401, 401])
  const { deviceId } = ada
  await cloud.windowOf(ada).call(SyncController.revokeDevice, undefined, { deviceId })
  // Sends the same session and credential that were answered with 200 above, so the removal alone
  // makes the difference.
  const { status, json } = await ask(SYNC_ROUTES.log, { ...first, storeId })
  expect([status, json.code]).toEqual([403, 'device-removed'])
})
