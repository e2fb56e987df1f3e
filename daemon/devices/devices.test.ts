import type { KeyringListing } from '@zarvo/contracts/cloud/environment-link'
import { parsePairingOffer } from '@zarvo/sync-core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CloudPlace } from '../account/cloud-place.ts'
import { type AskEnvironments, CloudRefusal, openAccount } from '../account/index.ts'
import { testContext, type TestContext } from '../test/context.ts'
import { openVault } from '../vault/index.ts'
import { openDevices } from './index.ts'

const person = {
  accountId: `account__${'0'.repeat(26)}`,
  deviceId: `device__${'0'.repeat(26)}`,
  storeId: '0b5f2b9e-7c1d-4a6f-9a2e-3d4c5b6a7f80',
}

let context: TestContext
/**
 * The cloud hands out this very object, so records that are added and keys that a test strikes
 * show up in the next `keyring` answer.
 */
let listing: KeyringListing
/** Why the cloud does not take this computer. */
let refusal: string | undefined
let isAway: boolean

beforeEach(() => {
  context = testContext()
  context.use(openAccount).enter(person, { userId: 'ada', name: 'Ada', email: 'ada@zarvo.example' })
  listing = { records: [], removed: [], removals: [] }
  refusal = undefined
  isAway = false
})
afterEach(() => context.remove())

/**
 * Grants the credential whatever is asked, hence the cast. Being away comes before a refusal,
 * since a cloud out of reach cannot refuse.
 */
const ask = (async () => {
  if (isAway) throw new TypeError('fetch failed')
  if (refusal !== undefined) throw new CloudRefusal('No.', refusal)
  return { credential: 'credential' }
}) as unknown as AskEnvironments

/** The cloud, which has no relay. */
const answer: typeof fetch = async (url, init) => {
  // Fails as `fetch` does without a network, which the link turns into its own refusal.
  if (isAway) throw new TypeError('fetch failed')
  const method = String(url).split('/').at(-1)
  if (method === 'addRecord') listing.records.push(JSON.parse(String(init?.body)).record)
  const answers: Record<string, unknown> = { keyring: listing, joins: { requests: [] } }
  // Methods without an entry, `addRecord` among them, get `null`, which the link passes on as
  // `undefined`.
  return Response.json(answers[method ?? ''] ?? null)
}

function open() {
  const device = { name: 'Desk', platform: 'linux' } as const
  const cloud = new CloudPlace()
  cloud.found('http://cloud')
  return openDevices(context, { cloud, fetch: answer, device })
}
const status = { type: 'status' } as const

test('the first computer begins the keyring, and knows it while the cloud is away', async () => {
  const devices = open()
  expect(await devices.answer(status)).toMatchObject({ enrollment: 'signed-out' })
  devices.follow(ask, true)
  await vi.waitFor(async () =>
    expect(await devices.answer(status)).toMatchObject({
      enrollment: 'enrolled',
      keyring: 'member',
      paired: [{ label: 'Desk', self: true, deviceId: person.deviceId }],
    }),
  )
  const { paired } = await devices.answer(status)
  // Signing out drops the keyring from memory, so nobody is listed, but what was kept for the
  // account stays for the restart below.
  devices.follow(undefined, false)
  expect(await devices.answer(status)).toMatchObject({ enrollment: 'signed-out', paired: [] })

  isAway = true
  const restarted = open()
  restarted.follow(ask, false)
  // Enrolment fails and is tried again after a pause, so it stays at `waiting`. The members come
  // from the kept listing, which is read before the first await, and so need no polling.
  const known = { enrollment: 'waiting', connection: 'stopped', keyring: 'member', paired }
  expect(await restarted.answer(status)).toEqual(known)
  await expect(restarted.answer({ type: 'pairing-code' })).rejects.toThrow('not connected')
  // Ends the enrolment, which would otherwise go on trying after the test.
  restarted.follow(undefined, false)
})

test.each(['taken', 'removed'])('a computer says that it is %s', async (code) => {
  refusal = code
  const devices = open()
  devices.follow(ask, false)
  await vi.waitFor(async () =>
    expect(await devices.answer(status)).toMatchObject({ enrollment: code }),
  )
})

test('the key lies in the vault, and is the same after a restart', async () => {
  const devices = open()
  devices.follow(ask, false)
  // No waiting is needed: following makes the key before it first awaits anything.
  const item = context.use(openVault).items()
  expect(item).toMatchObject([{ type: 'environment', deviceOnly: true }])
  // Signing out too early would stop the computer before its first record reached the cloud.
  await vi.waitFor(() => expect(listing.records).toHaveLength(1))
  devices.follow(undefined, false)
  const again = open()
  again.follow(ask, false)
  await vi.waitFor(async () =>
    expect(await again.answer(status)).toMatchObject({ keyring: 'member' }),
  )
  // Still one record: the second start found the same key in the listing and began no other
  // keyring. A new key would have been outside it.
  expect(listing.records).toHaveLength(1)
  again.follow(undefined, false)
})

test('a computer whose key was struck is paired with a new one', async () => {
  const devices = open()
  devices.follow(ask, true)
  await vi.waitFor(async () =>
    expect(await devices.answer(status)).toMatchObject({ keyring: 'member' }),
  )
  const keyOf = async () =>
    parsePairingOffer((await devices.answer({ type: 'pairing-code' })).pairing?.code)?.key
  const struck = await keyOf()
  const { paired } = await devices.answer(status)
  // Strikes every key that the computer lists, which here is its own.
  listing.removed = paired.map(({ fingerprint }) => fingerprint)
  devices.follow(ask, false)
  await vi.waitFor(async () =>
    expect(await devices.answer(status)).toMatchObject({ keyring: 'outside' }),
  )
  // Asking for a code with a struck key makes a new one and enrols again before the offer is
  // given.
  expect(await keyOf()).not.toBe(struck)
  devices.follow(undefined, false)
})
