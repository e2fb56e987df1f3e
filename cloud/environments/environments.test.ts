/*
 * Runs the cloud as its clients see it, to check how computers enrol, how the keyring grows and
 * shrinks, and how join requests are answered. Every test starts with a new cloud and one person
 * with a device. People call through their window, while an enrolled computer asks through the
 * function that enroll returns, which signs each request. Both sides read the time from one
 * variable, so a test moves the clock by changing it. After each test the cloud must have gathered
 * no faults.
 */
import { EnvironmentController, SyncController } from '@zarvo/contracts/cloud'
import {
  ENVIRONMENT_LINK_PATH,
  ENVIRONMENT_SIGNATURE_HEADER,
  type EnvironmentLinkMethod,
  type KeyringListing,
} from '@zarvo/contracts/cloud/environment-link'
import { readTicket } from '@zarvo/contracts/relay/tickets'
import {
  cloudRequest,
  enrolmentRequest,
  removalKeep,
  signKeyringRemoval,
  toBase64url,
  verifyKeyring,
} from '@zarvo/sync-core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type TestKey, testKey, testRecord } from '../../sync-core/testing.ts'
import { type Secrets, type TestCloud, testCloud } from '../test/cloud.ts'

/**
 * The cloud gets this through its relay settings, and the test reads the tickets with it.
 */
const SECRET = 'shared'
const desktopId = '0b5f2b9e-7c1d-4a6f-9a2e-3d4c5b6a7f80'
const laptopId = '1b5f2b9e-7c1d-4a6f-9a2e-3d4c5b6a7f80'
/**
 * The thief is a stranger in the first three tests; in the last one it serves as a second key of
 * the laptop.
 */
const [desktopKey, laptopKey, phoneKey, thief] = [2, 3, 4, 9].map(testKey) as [
  TestKey,
  TestKey,
  TestKey,
  TestKey,
]

let cloud: TestCloud
let now: number
let ada: Secrets & { deviceId: string }
let accountId: string

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const relay = { address: () => 'http://127.0.0.1:9', secret: SECRET }
  now = Date.parse('2027-01-01T09:00:00Z')
  // The clock is a function that reads the variable anew, so adding to it later moves the cloud's
  // time as well.
  cloud = await testCloud({ relay, clock: () => new Date(now) })
  ada = await cloud.device(await cloud.person('ada@zarvo.example'))
  accountId = await accountOf(ada)
})
afterEach(async () => {
  vi.restoreAllMocks()
  expect(cloud.faults).toEqual([])
  await cloud.remove()
})

/**
 * The first entry is enough, as the tables allow one account for each identity.
 */
async function accountOf(person: Secrets): Promise<string> {
  const { json } = await cloud.ask('GET', '/api/accounts', { secrets: person })
  return json[0].id
}

const call = (person: Secrets) => cloud.windowOf(person)

/**
 * Enrols a computer and returns a function that asks as that computer. A different signer leaves
 * the public key as it is, which makes a request signed by somebody who does not hold the key. The
 * returned function keeps the credential of this one enrolment, and stops working when the same
 * computer enrols again.
 */
async function enroll(
  person: Secrets,
  environmentId: string,
  key: TestKey,
  more: { again?: true; signer?: TestKey } = {},
) {
  const { signer = key, ...again } = more
  // The time is part of what is signed, so the same value has to go along in the call.
  const signed = enrolmentRequest(environmentId, await accountOf(person), now)
  const { credential } = await call(person).call(EnvironmentController.enrollDesktop, undefined, {
    environmentId,
    name: 'Desktop',
    publicKey: key.text,
    platform: 'linux',
    version: '1',
    harnesses: [],
    at: now,
    signature: toBase64url(await signer.sign(signed)),
    ...again,
  })
  return async (method: EnvironmentLinkMethod, argument?: object, signing = key) => {
    // A request without an argument signs an empty body. With one, the signature covers this exact
    // JSON, so the request must send the same bytes.
    const body = argument ? JSON.stringify(argument) : ''
    const bytes = new TextEncoder().encode(body)
    // The time is read at each request, not at enrolment, and travels before the dot in the
    // header, since it is part of what was signed.
    const signature = await signing.sign(cloudRequest(environmentId, method, now, bytes))
    return cloud.ask('POST', ENVIRONMENT_LINK_PATH + method, {
      ...(argument && { body: argument }),
      headers: {
        authorization: `Bearer ${credential}`,
        [ENVIRONMENT_SIGNATURE_HEADER]: `${now}.${toBase64url(signature)}`,
      },
    })
  }
}

/**
 * The first record of a keyring, signed by the key that it names. It is made anew on each call,
 * and the listing is compared with a second copy, so equal input has to give an equal record.
 */
const genesis = () => testRecord(desktopKey, desktopKey, { accountId })
const member = (key: TestKey, by: TestKey, deviceId?: string) =>
  testRecord(key, by, { accountId, deviceId })

/** Keeps every other key of the keyring. */
async function removalOf(key: TestKey, by: TestKey, listing: KeyringListing) {
  const trusted = verifyKeyring({ ...listing, anchor: desktopKey.fingerprint, accountId })
  const removed = [key.fingerprint]
  // What stays is worked out from the keys trusted now, so the listing has to be fresh when a
  // removal is signed.
  const [keep, at] = [removalKeep(trusted, removed), new Date(now).toISOString()]
  return signKeyringRemoval(
    { v: 1, kind: 'removal', accountId, removed, keep, by: by.fingerprint, at },
    by.sign,
    by.publicKey,
  )
}

test('a computer is enrolled by who holds its key, and asks by itself from then on', async () => {
  // The request names the desktop's key, but the signature is by another.
  const refused = enroll(ada, desktopId, desktopKey, { signer: thief })
  await expect(refused).rejects.toMatchObject({ status: 403 })
  const before = await enroll(ada, desktopId, desktopKey)
  const ask = await enroll(ada, desktopId, desktopKey)
  // Enrolling again replaced the credential, so the first one is dead although the computer and
  // its key are the same.
  expect((await before('keyring')).status).toBe(401)
  // The credential alone is not enough: the right one with a signature by another key is refused
  // too.
  expect((await ask('keyring', undefined, thief)).status).toBe(401)
  const { json } = await ask('ticket')
  expect(json.relay).toBe('http://127.0.0.1:9')
  expect(readTicket('connect', json.ticket, SECRET, now)).toMatchObject({
    environmentId: desktopId,
    key: desktopKey.text,
  })

  // Another account knows the id, and has a key of its own.
  const bo = await cloud.device(await cloud.person('bo@zarvo.example'))
  await expect(enroll(bo, desktopId, thief)).rejects.toMatchObject({ code: 'taken' })
  const environmentId = desktopId
  const ticket = (person: Secrets) =>
    call(person).call(EnvironmentController.clientTicket, undefined, { environmentId })
  expect(await ticket(ada)).toMatchObject({ relay: 'http://127.0.0.1:9' })
  await expect(ticket(bo)).rejects.toMatchObject({ status: 404 })

  await call(ada).call(EnvironmentController.removeEnvironment, undefined, { environmentId })
  expect((await ask('ticket')).status).toBe(401)
  // A removed computer does not come back by an ordinary enrolment; it has to say that it means
  // to.
  await expect(enroll(ada, desktopId, desktopKey)).rejects.toMatchObject({ code: 'removed' })
  await enroll(ada, desktopId, desktopKey, { again: true })
})

test('the keyring takes what its own keys have signed, and nothing else', async () => {
  const ask = await enroll(ada, desktopId, desktopKey)
  const add = async (record: object) => (await ask('addRecord', { record })).status
  const phone = await member(phoneKey, desktopKey)
  // The keyring is still empty, so nobody trusted has signed this record. The same record is taken
  // below, once the desktop's key is in.
  expect(await add(phone)).toBe(403)
  expect(await add(await genesis())).toBe(200)
  // This record is signed correctly, but a second beginning is refused while the keyring trusts
  // anybody.
  expect(await add(await testRecord(thief, thief, { accountId }))).toBe(403)
  expect(await add({ ...phone, signature: (await genesis()).signature })).toBe(403)
  expect(await add(phone)).toBe(200)
  // One record of each key: a removal names the record by which a key stays.
  expect(await add(await member(phoneKey, desktopKey, ada.deviceId))).toBe(200)
  const listing: KeyringListing = (await ask('keyring')).json
  // The second record of the phone was answered with 200 and yet not kept: the listing holds the
  // first one.
  expect(listing.records).toEqual([await genesis(), phone])

  const removal = await removalOf(desktopKey, phoneKey, listing)
  const remove = (fingerprint: string, signed: typeof removal) =>
    call(ada).call(EnvironmentController.removeKey, undefined, { fingerprint, removal: signed })
  const forged = { ...removal, signature: phone.signature }
  await expect(remove(desktopKey.fingerprint, forged)).rejects.toMatchObject({ status: 403 })
  // The removal is genuine but names the desktop's key, so it cannot serve to strike the phone's.
  await expect(remove(phoneKey.fingerprint, removal)).rejects.toMatchObject({ status: 403 })
  await remove(desktopKey.fingerprint, removal)
  const after: KeyringListing = (await ask('keyring')).json
  const left = verifyKeyring({ ...after, anchor: desktopKey.fingerprint, accountId })
  // The phone's key was let in by the one that is now gone. It stays because the removal names it
  // among the keys to keep.
  expect([...left.keys()]).toEqual([phoneKey.fingerprint])
  // A struck key cannot return, not even with its own first record.
  expect(await add(await genesis())).toBe(403)
})

test('a computer that asks to join is let in by the record of its own key', async () => {
  const ask = await enroll(ada, desktopId, desktopKey)
  await ask('addRecord', { record: await genesis() })
  const laptop = await cloud.device(ada, 'Laptop')
  await enroll(laptop, laptopId, laptopKey)
  const request = () =>
    call(laptop).call(EnvironmentController.requestJoin, undefined, {
      publicKey: laptopKey.text,
      label: 'Laptop',
    })
  // A device has one request at a time. The second call deletes this one, so answering it gives
  // 404 further down.
  const replaced = await request()
  const { id, state } = await request()
  expect(state).toBe('waiting')
  const { requests } = (await ask('joins')).json
  // The request did not name a computer; the cloud adds the one that this device enrolled.
  expect(requests).toMatchObject([
    { id, publicKey: laptopKey.text, label: 'Laptop', environmentId: laptopId },
  ])
  const record = await member(laptopKey, desktopKey, laptop.deviceId)
  const answer = async (answered: object) => (await ask('answerJoin', answered)).status
  expect(await answer({ id: replaced.id, record })).toBe(404)
  // The record is signed by a trusted key, but it is for a key other than the one that asked.
  expect(await answer({ id, record: await member(thief, desktopKey, laptop.deviceId) })).toBe(400)
  expect(await answer({ id, record })).toBe(200)
  const stateOf = (asked: string) =>
    call(laptop).call(EnvironmentController.joinRequest, undefined, { id: asked })
  expect(await stateOf(id)).toMatchObject({ state: 'admitted' })
  // The key is in the keyring by now, so asking again needs no answer from anybody.
  expect(await request()).toMatchObject({ state: 'admitted' })

  const phone = await cloud.device(ada, 'Phone')
  const askIn = () =>
    call(phone).call(EnvironmentController.requestJoin, undefined, {
      publicKey: phoneKey.text,
      label: 'Phone',
    })
  const late = await askIn()
  await expect(
    call(phone).call(EnvironmentController.pendingJoins, undefined),
  ).rejects.toMatchObject({
    code: 'not-in-keyring',
  })
  expect(
    (await call(laptop).call(EnvironmentController.pendingJoins, undefined)).requests,
  ).toHaveLength(1)
  // Ten minutes is exactly the life of a request, and it ends at that very moment, not one
  // millisecond later.
  now += 10 * 60_000
  const asked = { id: late.id }
  expect(await call(phone).call(EnvironmentController.joinRequest, undefined, asked)).toMatchObject(
    {
      state: 'expired',
    },
  )
  expect((await ask('joins')).json).toEqual({ requests: [] })

  // A device lets others in with its own key only.
  const next = await askIn()
  const admit = async (signer: TestKey) =>
    call(laptop).call(EnvironmentController.admitJoin, undefined, {
      id: next.id,
      member: await member(phoneKey, signer, phone.deviceId),
    })
  // The desktop's key is trusted, but it is not a key of the laptop that makes this call.
  await expect(admit(desktopKey)).rejects.toMatchObject({ code: 'not-in-keyring' })
  await admit(laptopKey)
  expect(await askIn()).toMatchObject({ state: 'admitted' })
})

test('a device that is removed takes its keys along, and none that it let in', async () => {
  const ask = await enroll(ada, desktopId, desktopKey)
  const laptop = await cloud.device(ada, 'Laptop')
  const askLaptop = await enroll(laptop, laptopId, laptopKey)
  // The order counts, as each record needs a signer that is trusted already: the phone's comes
  // after the thief's.
  const records = [
    await testRecord(desktopKey, desktopKey, { accountId, deviceId: ada.deviceId }),
    // A phone brought it in, and does not know whose it is.
    await testRecord(laptopKey, desktopKey, {
      accountId,
      role: 'environment',
      environmentId: laptopId,
    }),
    await member(thief, desktopKey, laptop.deviceId),
    await member(phoneKey, thief),
  ]
  for (const record of records) expect((await ask('addRecord', { record })).status).toBe(200)
  const listing: KeyringListing = (await ask('keyring')).json
  // The removal names only the thief's key. That the laptop's computer has to go too is for the
  // cloud to find out, by the device that enrolled it.
  const removal = await removalOf(thief, desktopKey, listing)
  const { deviceId } = laptop
  await call(ada).call(SyncController.revokeDevice, undefined, { deviceId, removal })
  expect((await askLaptop('keyring')).status).toBe(401)
  const after: KeyringListing = (await ask('keyring')).json
  const left = verifyKeyring({ ...after, anchor: desktopKey.fingerprint, accountId })
  // Both keys of the laptop are gone, while the phone's stays although one of them let it in.
  expect([...left.keys()]).toEqual([desktopKey.fingerprint, phoneKey.fingerprint])
})
