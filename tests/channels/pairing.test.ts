/*
 * Pairs a device with an environment by code and follows what both sides then trust. The variable
 * listing plays the cloud: Pairing publishes records into it, pairWithCode reads it, and the
 * environment's Keyring learns of a change only when take is called with it. The helpers read
 * listing, keys and now at the time of use, so a test changes the cloud, the device or the clock
 * by assigning them.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import {
  deviceKey,
  type DeviceKeyStore,
  memoryDeviceKeys,
  rememberMembership,
} from '../../client/modules/relay-channel/device-key.ts'
import {
  signAdmission,
  signRemoval,
  trustedEnvironmentKey,
} from '../../client/modules/relay-channel/keyring-signing.ts'
import { pairWithCode } from '../../client/modules/relay-channel/pair-with-code.ts'
import { Keyring } from '../../daemon/devices/keyring.ts'
import { Pairing } from '../../daemon/devices/pairing.ts'
import { type KeyringListing, toBase64url } from '../../sync-core/index.ts'
import {
  testAccount as accountId,
  testEnvironment,
  testKey,
  testRecord,
} from '../../sync-core/testing.ts'
import { Wire } from './wire.ts'

const deviceId = `device__${'0'.repeat(26)}`

let wire: Wire
let keyring: Keyring
let pairing: Pairing
/** What the cloud lists. */
let listing: KeyringListing
let keys: DeviceKeyStore
let now: number

beforeEach(() => {
  wire = new Wire({})
  now = Date.now()
  listing = { records: [], removed: [], removals: [] }
  keys = memoryDeviceKeys()
  const key = { ...wire.environment, signEnrolment: async () => '' }
  keyring = new Keyring(wire.context, key, accountId)
  pairing = new Pairing({
    key,
    name: 'Studio',
    keyring,
    now: () => new Date(now),
    // Replaces the listing and has the keyring take it at once, so a record published during
    // pairing counts on both sides before pairing goes on.
    async publish(record) {
      listing = { ...listing, records: [...listing.records, record] }
      keyring.take(listing)
    },
    joined: () => undefined,
  })
  wire.pairing = (hello) => pairing.methods(hello)
})
afterEach(() => wire.remove())

/** The environment begins the account's keyring. */
async function begin() {
  const record = await keyring.begin('Studio')
  listing.records.push(record)
  keyring.take(listing)
  keyring.join(wire.environment.fingerprint)
}

/**
 * The default is worked out anew for each call, so pair() without an argument always uses a fresh
 * code.
 */
const pair = (code = pairing.newCode().code) =>
  pairWithCode({
    code,
    keys,
    keyring: async () => listing,
    accountId,
    ticket: async () => ({ relay: 'http://relay', ticket: '' }),
    label: 'Phone',
    deviceId,
    WebSocket: wire.Socket,
  })

it('lets a device in by a code that is good once, and for a while', async () => {
  await begin()
  const { code } = pairing.newCode()
  // Asking for a second code ends the first. Below, code fails because it was superseded and
  // replaced because it has been used.
  const replaced = pairing.newCode().code
  expect(await pair(replaced)).toEqual({ environmentId: testEnvironment, admitted: 'device' })
  const device = await deviceKey(keys)
  expect(keyring.trusted.get(device.fingerprint)).toMatchObject({ label: 'Phone', deviceId })
  const trust = { environmentId: testEnvironment, keyring: listing, accountId }
  const known = trustedEnvironmentKey({ ...trust, anchor: device.anchor ?? '' })
  expect(toBase64url(known)).toBe(wire.environment.text)
  expect(await pair()).toMatchObject({ admitted: 'already' })

  // An empty store makes the next attempt come from an unknown device; the known one would be
  // answered with already.
  keys = memoryDeviceKeys()
  for (const old of [code, replaced]) {
    await expect(pair(old)).rejects.toMatchObject({ cause: 'pairing-expired' })
  }
  const late = pairing.newCode().code
  // Six minutes later by the clock that Pairing was given, with no real waiting.
  now += 6 * 60_000
  await expect(pair(late)).rejects.toMatchObject({ cause: 'pairing-expired' })
  await expect(pair('zarvo-pair:')).rejects.toMatchObject({ code: 'invalid-code' })
})

it('pairs anew, with another key, a device that was unpaired', async () => {
  await begin()
  await pair()
  const { fingerprint } = await deviceKey(keys)
  const removal = await keyring.signRemoval([fingerprint])
  listing = { ...listing, removed: [fingerprint], removals: [removal!] }
  keyring.take(listing)
  // The key store is the same, but its key was removed, so pairing has to make another one instead
  // of bringing the old one back.
  expect(await pair()).toMatchObject({ admitted: 'device' })
  const renewed = await deviceKey(keys)
  expect(renewed.fingerprint).not.toBe(fingerprint)
  expect(keyring.trusted.has(renewed.fingerprint)).toBe(true)
})

it('brings an environment into the keyring that a device belongs to, and no stranger', async () => {
  // Neither side belongs to a keyring yet, so there is none that one could bring the other into.
  await expect(pair()).rejects.toMatchObject({ code: 'pair-member-first' })
  // The keyring of another computer, which let this device in.
  const root = testKey(7)
  const device = await deviceKey(keys)
  const own = { ...device, text: toBase64url(device.publicKey) }
  const environmentId = '1b5f2b9e-7c1d-4a6f-9a2e-3d4c5b6a7f80'
  const record = await testRecord(own, root, { deviceId })
  listing.records = [await testRecord(root, root, { environmentId }), record]
  // The device has to remember its membership as well as be listed. Then pairing goes the other
  // way round: the device admits the environment, whose anchor becomes root.
  await rememberMembership(keys, root.fingerprint, record)
  expect(await pair()).toMatchObject({ admitted: 'environment' })
  expect(keyring.anchor).toBe(root.fingerprint)
  expect([...keyring.trusted.values()].map(({ label }) => label)).toEqual([
    'A key',
    'A key',
    'Studio',
  ])

  const member = { device: await deviceKey(keys), keyring: listing, accountId }
  // A label of 200 characters, of which the keyring keeps the first 120.
  const phone = { publicKey: testKey(8).text, label: 'n'.repeat(200) }
  const admission = await signAdmission({ ...member, request: phone })
  keyring.take({ ...listing, records: [...listing.records, admission!] })
  expect(keyring.trusted.get(testKey(8).fingerprint)?.label).toBe('n'.repeat(120))
  // The unknown fingerprint is passed over as long as another one can be removed; alone it yields
  // no removal at all. The environment stays a member although the device that admitted it is
  // gone.
  const gone = { ...member, fingerprints: [device.fingerprint, 'unknown'] }
  const removal = await signRemoval(gone)
  keyring.take({ ...listing, removed: [device.fingerprint], removals: [removal!] })
  expect(keyring.trusted.has(device.fingerprint)).toBe(false)
  expect(keyring.isMember).toBe(true)
  expect(await signRemoval({ ...gone, fingerprints: ['unknown'] })).toBeUndefined()
})

it('keeps a device in its own keyring while that trusts anybody', async () => {
  await begin()
  const root = testKey(7)
  const device = await deviceKey(keys)
  const own = { ...device, text: toBase64url(device.publicKey) }
  const record = await testRecord(own, root)
  const elsewhere = [await testRecord(root, root), record]
  await rememberMembership(keys, root.fingerprint, record)
  const here = listing.records
  // The device's old keyring is still listed beside the new one, so it may not change over. Once
  // those records are gone it may, and its anchor moves to this environment.
  listing = { ...listing, records: [...here, ...elsewhere] }
  await expect(pair()).rejects.toMatchObject({ code: 'other-keyring' })
  listing = { ...listing, records: [...here] }
  expect(await pair()).toMatchObject({ admitted: 'device' })
  expect((await deviceKey(keys)).anchor).toBe(wire.environment.fingerprint)
})
