/*
 * Runs the account module against a test cloud that is reached over HTTP, and checks what a window
 * is answered when signing in, signing out, restarting and being cut off. A test calls `start`
 * first, which makes the folders, then the cloud, then the service; `ask` sends one question to
 * that service's account handler. Requests from the service go through `reach`, which reads the
 * shared switches anew each time, so a test can cut the cloud off halfway. Closing the service and
 * calling `startService` imitates a restart, because the context and the cloud stay as they were.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { Refusal } from '@zarvo/basics/refusal'
import { SyncController } from '@zarvo/contracts/cloud/devices'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import { type TestCloud, testCloud } from '@zarvo/cloud/test/cloud'
import { afterEach, expect, test, vi } from 'vitest'
import type { HostModule } from '../base/host-module.ts'
import { openSync } from '../sync/index.ts'
import { answerQuestion } from '../sync/questions.ts'
import { type TestContext, testContext } from '../test/context.ts'
import { openVault } from '../vault/index.ts'
import { CloudPlace } from './cloud-place.ts'
import { accountModule } from './host-module.ts'
import { openAccount, type OwnEnvironment } from './index.ts'

const email = 'ada@zarvo.example'
const password = 'correct horse'
const person = { email, password, locale: 'en-US' }
const device = { name: 'Desk', platform: 'linux' } as const

let cloud: TestCloud
let context: TestContext
let service: HostModule
let place: CloudPlace

/** A device beside a cloud: the real one over HTTP, which the tests can cut off. */
async function start(options: Parameters<typeof testCloud>[0] = {}) {
  context = testContext()
  const { stores: storesFolder } = context.system.folder
  // An embedded cloud works in the stores folder of this device's context, which is why the
  // context is made first. With `embedded: false` the options go through unchanged, so the cloud
  // isn't given that folder.
  cloud = await testCloud(options.embedded === false ? options : { storesFolder, ...options })
  await startService()
}

/** The account's other devices have a test of their own. */
const environment: OwnEnvironment = {
  follow: () => undefined,
  // Rejecting makes an unexpected question show up as an error instead of leaving the test to
  // hang.
  answer: () => Promise.reject(new Error('Nobody asks.')),
  signRemovalOf: () => Promise.resolve(undefined),
}

/**
 * With both switches on, late wins, since `reach` looks at it first.
 */
let isAway = false
let isLate = false
/** What happens while the service asks the cloud for an address. */
let meanwhile: (url: string) => unknown = () => undefined
async function startService() {
  // The place is new at each start and is given its address before the service begins. Without
  // that, questions to the cloud would wait, as the test of a lost address shows.
  place = new CloudPlace()
  place.found(cloud.origin)
  const reach: typeof fetch = async (...request) => {
    // Waited for before the switches are read, so it can hold a request back, change the switches
    // for it, or fail it by throwing as a broken connection would.
    await meanwhile(String(request[0]))
    if (isLate) return Promise.reject(new DOMException('Too late', 'TimeoutError'))
    return isAway ? Promise.reject(new TypeError('fetch failed')) : fetch(...request)
  }
  const sync = openSync(context, device, async (question) => answerQuestion(question, context))
  const begin = accountModule(context, { cloud: place, fetch: reach, device, sync, environment })
  service = await begin({ tell: () => undefined, moved: () => undefined })
}

afterEach(async () => {
  // The switches are reset first, so that closing the service and removing the cloud don't run cut
  // off. The service closes while its cloud and its folders still exist.
  isAway = isLate = false
  meanwhile = () => undefined
  await service.close?.()
  await cloud.remove()
  context.remove()
})

/**
 * The fields lie beside `type`, so a question with a type of its own has to be nested, as in `{
 * sync: { type: 'status' } }`.
 */
const ask = async (type: string, fields: object = {}) => {
  const argument = { type, ...fields }
  const call = { client: '', argument, signal: new AbortController().signal }
  return (await service.handlers?.account?.(call)) as AccountAnswer
}

test('signing up lets the person in, and a start without a cloud finds them there', async () => {
  await start()
  expect(await ask('status')).toEqual({ cloud: cloud.origin })
  expect(await ask('sign-up', person)).toMatchObject({ account: { email } })
  expect(await ask('sync', { sync: { type: 'status' } })).toMatchObject({
    account: { email },
    sync: { state: 'synced', pending: 0, devices: [{ name: 'Desk', thisDevice: true }] },
  })
  await service.close?.()
  // Set only after the old service has closed. The new one can't reach the cloud from its first
  // request on, so the account it shows comes from what the device kept.
  isAway = true
  await startService()
  expect(await ask('status')).toMatchObject({ account: { email } })
  await expect(ask('update-profile', { name: 'Ada' })).rejects.toThrow('could not be reached')
})

test('what does not succeed is answered with its reason', async () => {
  await start()
  await ask('sign-up', person)
  await ask('sign-out')
  // The third attempt signs up an address that already has an account, with another password, and
  // gets the same reason as a wrong password does when signing in.
  const attempts = [
    ['sign-in', { email, password: 'wrong one' }, 'invalid-credentials'],
    ['sign-up', { ...person, password: 'short' }, 'password-too-short'],
    ['sign-up', { ...person, password: 'another one' }, 'invalid-credentials'],
  ] as const
  for (const [type, fields, failure] of attempts) {
    expect(await ask(type, fields), type).toEqual({ cloud: cloud.origin, failure })
  }
  // This cloud was started without settings for a provider. The failure arrives inside
  // `signingIn`, not as the `failure` of the answer itself.
  const signingIn = { provider: 'google', failure: 'provider-failed' }
  expect(await ask('social-sign-in', { provider: 'google' })).toMatchObject({ signingIn })
  isAway = true
  expect(await ask('sign-in', { email, password })).toMatchObject({ failure: 'unreachable' })
  expect(await ask('sign-in-methods')).toMatchObject({ methods: { password: true, providers: [] } })
  // `isAway` is still on, but the timeout is thrown first, and so the reason changes from
  // `unreachable` to `expired`.
  isLate = true
  expect(await ask('sign-in', { email, password })).toMatchObject({ failure: 'expired' })
})

test('the address of a cloud that has ended is told nothing', async () => {
  await start()
  await ask('sign-up', person)
  await ask('sign-out')
  place.lost()
  const asked: string[] = []
  meanwhile = (url) => asked.push(new URL(url).origin)
  // Not awaited here: the question stays open until a place is found again. The pause gives a
  // request to the old address time to show itself.
  const signedIn = ask('sign-in', { email, password })
  await pause(20)
  expect(asked).toEqual([])
  // The same server under another host name, so that its origin differs from the old one and the
  // list can tell which address was asked.
  place.found(cloud.origin.replace('127.0.0.1', 'localhost'))
  expect(await signedIn).toMatchObject({ account: { email } })
  expect(asked).not.toContain(cloud.origin)

  await ask('sign-out')
  // Lost with a reason, questions are refused with it at once instead of waiting for a new
  // address.
  place.lost(new Refusal('The disk is full.'))
  await expect(ask('status')).rejects.toThrow('The disk is full.')
  place.found(cloud.origin)
  expect(await ask('status')).toEqual({ cloud: cloud.origin })
})

test('a window reaches the cloud’s records and methods, and nothing beside them', async () => {
  await start()
  const read = (path: string) => ask('cloud', { request: { method: 'GET', path } })
  await expect(read('/api/accounts')).rejects.toThrow('Sign in to Zarvo first.')
  await ask('sign-up', person)
  expect((await read('/api/accounts?_limit=1')).response).toMatchObject({
    status: 200,
    body: expect.stringMatching(/^\[\{"id":"account__/),
  })
  // Resolved as URLs, the first and the sixth lead to another host, and the dots, encoded dots and
  // backslash all end at `/auth/profile`. The last one stays below `/api/` on the right host and
  // is refused all the same.
  for (const path of [
    '//other.host/api/',
    '/api/../auth/profile',
    '/api/%2e%2e/auth/profile',
    '/api/..\\auth/profile',
    '/auth/profile',
    'https://other.host/api/',
    '/api/Sync/registerDevice',
  ]) {
    await expect(read(path), path).rejects.toThrow('Zarvo’s cloud does not answer that.')
  }
  isAway = true
  expect(await read('/api/accounts')).toHaveProperty('response', undefined)
})

test('signing out takes effect at once, and the cloud hears of it when it is back', async () => {
  await start()
  await ask('sign-up', person)
  const { deviceId } = openAccount(context).read()!
  isAway = true
  expect(await ask('sign-out')).toEqual({ cloud: cloud.origin })
  expect(openVault(context).secret('zarvo-session')).toBeUndefined()
  isAway = false

  // A second device of the same person looks at the first one's record, because the first has no
  // session left to ask with.
  const elsewhere = await cloud.device(await cloud.person(email), 'Laptop')
  const statusHere = async () => {
    const { json } = await cloud.ask('GET', `/api/devices/${deviceId}`, { secrets: elsewhere })
    return json.status
  }
  // Polled, since the cloud is told in the background after the answer to `sign-out` was given.
  await vi.waitFor(async () => expect(await statusHere()).toBe('signed-out'))
  await ask('sign-in', { email, password })
  expect(openAccount(context).read()).toMatchObject({ deviceId })
  expect(await statusHere()).toBe('active')
})

test('a session that ended elsewhere asks to sign in again, and a removed device says so', async () => {
  await start()
  await ask('sign-up', person)
  const { storeId } = openAccount(context).read()!
  const { body } = (await ask('cloud', { request: { method: 'GET', path: '/api/devices' } }))
    .response!
  const [{ id: deviceId }] = JSON.parse(body)
  // Ends the session at the cloud directly, past the service, which learns of it only through its
  // next request below.
  await cloud.ask('POST', '/auth/sign-out', {
    secrets: { session: openVault(context).secret('zarvo-session')! },
  })
  await ask('cloud', { request: { method: 'GET', path: '/api/accounts' } })
  expect(await ask('status')).not.toHaveProperty('account')
  await ask('sign-in', { email, password })
  expect(openAccount(context).read()).toMatchObject({ storeId, deviceId })

  const elsewhere = await cloud.device(await cloud.person(email), 'Laptop')
  await cloud.windowOf(elsewhere).call(SyncController.revokeDevice, undefined, { deviceId })
  await vi.waitFor(async () => {
    expect(await ask('sync', { sync: { type: 'status' } })).toMatchObject({
      account: { email },
      sync: { state: 'removed' },
    })
  })
})

test('signing out is finished by the next start when the service was killed over it', async () => {
  await start()
  await ask('sign-up', person)
  const vault = openVault(context)
  const session = vault.secret('zarvo-session')
  await service.close?.()
  // Leaves the vault as an interrupted sign-out would: the session is noted as one to end, but the
  // cloud hasn't heard. The service is closed before this, so only the next start can find the
  // note.
  vault.keep('ended-sessions', JSON.stringify([{ session }]))
  await startService()
  expect(await ask('status')).toEqual({ cloud: cloud.origin })
  await vi.waitFor(() => expect(vault.secret('ended-sessions')).toBeUndefined())
  const secrets = { session: session! }
  // The 401 shows that the session has ended at the cloud too, and wasn't merely forgotten on this
  // device.
  expect(await cloud.ask('GET', '/auth/profile', { secrets })).toMatchObject({ status: 401 })
})

test('another cloud is shown nothing of the one before', async () => {
  await start()
  await ask('sign-up', person)
  await service.close?.()
  // Only the setting changes; `startService` still finds the test cloud, which is why signing in
  // works below. The second restart keeps the setting, and then nothing is cleared.
  context.system.environment.ZARVO_CLOUD_URL = 'https://other.example'
  await startService()
  expect(await ask('status')).not.toHaveProperty('account')
  for (const name of ['zarvo-session', 'sync-device', 'ended-sessions']) {
    expect(openVault(context).secret(name)).toBeUndefined()
  }
  // From then on the person is in there, and stays so.
  await ask('sign-in', { email, password })
  await service.close?.()
  await startService()
  expect(await ask('status')).toMatchObject({ account: { email } })
})

test('a device that was removed while it was away hears so when it is back', async () => {
  await start()
  await ask('sign-up', person)
  const { deviceId } = openAccount(context).read()!
  await service.close?.()
  const elsewhere = await cloud.device(await cloud.person(email), 'Laptop')
  await cloud.windowOf(elsewhere).call(SyncController.revokeDevice, undefined, { deviceId })
  await startService()
  await vi.waitFor(async () => {
    expect(await ask('sync', { sync: { type: 'status' } })).toMatchObject({
      sync: { state: 'removed' },
    })
  })
})

test('whoever is in stays so with the device when signing in once more is cut off', async () => {
  await start()
  await ask('sign-up', person)
  // Cuts off just this one step of signing in, with the error of a failed connection, while the
  // other requests go through.
  meanwhile = (url) => {
    if (url.endsWith('/ensurePersonalStore')) throw new TypeError('fetch failed')
  }
  const answer = await ask('sign-in', { email, password })
  expect(answer).toMatchObject({ account: { email }, failure: 'unreachable' })
  // Once no session is left to be ended, the check below can tell whether ending one has signed
  // out the device as well.
  await vi.waitFor(
    () => expect(openVault(context).secret('ended-sessions')).toBeUndefined(),
    10_000,
  )
  const devices = await ask('cloud', { request: { method: 'GET', path: '/api/devices' } })
  expect(JSON.parse(devices.response!.body)).toMatchObject([{ status: 'active' }])
})

test('a provider’s sign-in ends in the browser and opens the account here', async () => {
  const claims = JSON.stringify({ sub: '1', email, email_verified: true, name: 'Ada' })
  // Three parts joined by dots, the form of a JSON Web Token, with the claims in the middle one.
  const id_token = `e30.${Buffer.from(claims).toString('base64url')}.signature`
  await start({
    embedded: false,
    port: 0,
    settings: { providers: { google: { id: 'zarvo', secret: 'between us' } } },
    fetch: async () => Response.json({ id_token }),
  })
  /** What the browser does at the provider’s page, and where that leads it. */
  const leave = async (authorizationUrl: string, outcome: Record<string, string>) => {
    const state = new URL(authorizationUrl).searchParams.get('state')!
    const back = new URLSearchParams({ ...outcome, state })
    const redirect = 'manual'
    // The redirect is read, not followed, so a test can choose when, and how often, the page
    // behind it is opened.
    const { headers } = await fetch(`${cloud.origin}/auth/social/return?${back}`, { redirect })
    return headers.get('location')!
  }
  const open = async (address: string) => (await fetch(address)).text()
  const begin = async () => {
    const { authorizationUrl, signingIn } = await ask('social-sign-in', { provider: 'google' })
    expect(signingIn).toEqual({ provider: 'google' })
    return authorizationUrl!
  }

  const cancelled = await leave(await begin(), { error: 'access_denied' })
  expect(await open(cancelled)).toMatch('Signing in did not finish')
  const failed = { provider: 'google', failure: 'cancelled' }
  expect(await ask('status')).toMatchObject({ signingIn: failed })
  expect(await ask('social-sign-in-cancel')).not.toHaveProperty('signingIn')

  // Only these two timers are faked, and before `begin`, so that the time limit set there is a
  // fake one. Advancing by 10 × 60,000 ms, ten minutes, then reaches it without waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await begin()
  vi.advanceTimersByTime(10 * 60_000)
  vi.useRealTimers()
  const expired = { provider: 'google', failure: 'expired' }
  expect(await ask('status')).toMatchObject({ signingIn: expired })

  // Given up in the window while the cloud is still answering the browser.
  meanwhile = (url) => url.endsWith('/auth/social/finish') && ask('social-sign-in-cancel')
  // The cancelling is awaited inside `reach`, so it is done before the request to finish leaves.
  // Neither an account nor a `signingIn` may remain afterwards.
  const givenUp = await leave(await begin(), { code: 'granted' })
  expect(await open(givenUp)).toMatch('Signing in did not finish')
  expect(await ask('status')).toEqual({ cloud: cloud.origin })
  meanwhile = () => undefined

  // Of two attempts begun together only one may hand out an address; `flatMap` drops the answer
  // without one, which leaves `others` empty.
  const two = await Promise.all([0, 1].map(() => ask('social-sign-in', { provider: 'google' })))
  const [last, ...others] = two.flatMap(({ authorizationUrl }) => authorizationUrl ?? [])
  expect(others).toEqual([])
  const back = await leave(last!, { code: 'granted' })
  // A browser may ask for the same page twice.
  for (const page of await Promise.all([open(back), open(back)])) {
    expect(page).toMatch('You are signed in')
  }
  const status = await ask('status')
  expect(status).toMatchObject({ account: { email, name: 'Ada' } })
  expect(status).not.toHaveProperty('signingIn')
  // This cloud keeps the content elsewhere, and nothing brings it here yet.
  expect(await ask('sync', { sync: { type: 'status' } })).toMatchObject({
    sync: { state: 'preparing', failure: 'cloud' },
  })
})
