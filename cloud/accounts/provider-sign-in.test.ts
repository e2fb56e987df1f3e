/*
 * Runs sign-ins with a provider against a test cloud whose requests to providers get canned
 * answers. Each test first calls `cloudWith`, which sets the shared `cloud` that the other helpers
 * talk to. `goThere` then plays the browser, from the begin request to the address it is sent back
 * to, and `finish` plays the waiting device that trades the code for a session. Failures come back
 * as values in that address or in the JSON, so the tests compare them instead of catching errors.
 */
import { createHash, randomBytes } from 'node:crypto'
import { MINUTE } from '@zarvo/basics/time'
import { afterEach, expect, test } from 'vitest'
import { type TestCloud, testCloud } from '../test/cloud.ts'

const password = 'correct horse'
const email = 'ada@zarvo.example'
const client = { id: 'zarvo', secret: 'between us' }

let cloud: TestCloud
afterEach(async () => {
  // Holds after failed sign-ins too: a refusal that the cloud foresees must not be noted as a
  // fault.
  expect(cloud.faults).toEqual([])
  await cloud.remove()
})

/** Stands for all providers: `answers` gives what each address answers with. */
async function cloudWith(answers: Record<string, unknown>) {
  const asked: { url: string; body?: URLSearchParams }[] = []
  cloud = await testCloud({
    embedded: false,
    port: 0,
    settings: { providers: { google: client, github: client, microsoft: client } },
    fetch: async (input, init) => {
      const url = String(input)
      asked.push({ url, body: init?.body as URLSearchParams })
      // Only the path is looked up, not the host. A path without an answer gets status 400, which
      // the cloud turns into `provider-failed`.
      const answer = answers[new URL(url).pathname]
      return answer === undefined ? new Response('{}', { status: 400 }) : Response.json(answer)
    },
  })
  return asked
}

/**
 * The cloud reads only the middle part, so the other two merely have to be there.
 */
const idToken = (claims: object) => ({
  id_token: `e30.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.signature`,
})

/**
 * This pair is the device's own. A SHA-256 digest of 32 bytes makes 43 characters of base64url,
 * the exact length that `begin` demands of a challenge.
 */
const codeVerifier = randomBytes(32).toString('base64url')
const codeChallenge = createHash('sha256').update(codeVerifier).digest('base64url')
const begin = (given: object = {}) => {
  const redirect = 'http://127.0.0.1:5000/signed-in'
  const body = { provider: 'google', redirect, state: 'mine', codeChallenge, ...given }
  return cloud.ask('POST', '/auth/social', { body })
}

/** The provider's page that the browser was last sent to. */
let page: URL

/** Begins, comes back from the provider, and gives what the waiting device is told. */
async function goThere(given: object = {}, answer: object = { code: 'granted' }) {
  const { json } = await begin(given)
  page = new URL(json.authorizationUrl)
  // This state is the cloud's key to the attempt, not the device's `mine`, which returns only in
  // the final address.
  const state = page.searchParams.get('state') ?? ''
  const back = new URLSearchParams({ ...answer, state })
  const { headers } = await cloud.ask('GET', `/auth/social/return?${back}`)
  return Object.fromEntries(new URL(headers.get('location') ?? '').searchParams)
}
const finish = (body: object) => cloud.ask('POST', '/auth/social/finish', { body })

test('the browser brings back a code that opens the account for the waiting device alone', async () => {
  const claims = { sub: '1', email: 'Ada@zarvo.example', email_verified: true, name: 'Ada' }
  const asked = await cloudWith({ '/token': idToken(claims) })
  const told = await goThere()
  expect(told).toEqual({ state: 'mine', code: expect.any(String) })
  // Google's person is read from the token answer itself, so the last request is the exchange. Its
  // verifier is the cloud's own and must hash to the challenge on the provider's page.
  const { body } = asked.at(-1) ?? {}
  const verifier = body?.get('code_verifier') ?? ''
  expect(page.origin).toBe('https://accounts.google.com')
  expect(Object.fromEntries(page.searchParams)).toMatchObject({
    client_id: client.id,
    redirect_uri: `${cloud.origin}/auth/social/return`,
    code_challenge: createHash('sha256').update(verifier).digest('base64url'),
  })

  const { code } = told
  const opened = await finish({ code, codeVerifier })
  expect(opened.json).toMatchObject({
    session: expect.any(String),
    profile: { email, name: 'Ada' },
  })
  // The first finish used up the code, so even the right verifier comes too late.
  expect(await finish({ code, codeVerifier })).toMatchObject({ json: { failure: 'expired' } })
  const stolen = { code: (await goThere()).code, codeVerifier: 'guessed' }
  expect(await finish(stolen)).toMatchObject({ status: 400, json: { failure: 'provider-failed' } })
})

test('an account that has the address is opened, but not by a password that nobody confirmed', async () => {
  await cloudWith({
    '/login/oauth/access_token': { access_token: 'token' },
    '/user': { id: 7, login: 'ada', name: null },
    '/user/emails': [
      { email: 'old@zarvo.example', verified: true, primary: false },
      { email, verified: true, primary: true },
    ],
  })
  // Leaves an unconfirmed identity with a password. The provider's sign-in confirms the address
  // and clears that password; had it stayed with the address unconfirmed, the answer below would
  // be `email-not-verified`.
  await cloud.ask('POST', '/auth/sign-up', { body: { email, password } })
  const { code } = await goThere({ provider: 'github' })
  expect(await finish({ code, codeVerifier })).toMatchObject({ json: { profile: { email } } })
  expect(await cloud.ask('POST', '/auth/sign-in', { body: { email, password } })).toMatchObject({
    json: { failure: 'invalid-credentials' },
  })
})

test.each([
  [{ email_verified: false }, 'google'],
  // Any organisation can claim any address for its people.
  [{ tid: 'some organisation' }, 'microsoft'],
])('an address with %j does not count', async (claims, provider) => {
  const token = idToken({ sub: '1', email, ...claims })
  // One token serves both providers, each under its own token path.
  await cloudWith({ '/token': token, '/common/oauth2/v2.0/token': token })
  // A code comes back even here, because the address is judged only when the device finishes.
  const { code } = await goThere({ provider })
  expect(await finish({ code, codeVerifier })).toMatchObject({
    json: { failure: 'provider-email-unverified' },
  })
})

test('the waiting device hears why a sign-in did not succeed', async () => {
  await cloudWith({})
  expect(await goThere()).toEqual({ state: 'mine', failure: 'provider-failed' })
  const cancelled = await goThere({}, { error: 'access_denied' })
  expect(cancelled).toEqual({ state: 'mine', failure: 'cancelled' })
  const { json } = await begin()
  // Exactly the life of a begun sign-in. Its redirect is gone with it, so the browser gets a plain
  // 400 and is sent nowhere.
  cloud.pass(10 * MINUTE)
  const late = new URLSearchParams({ code: 'granted' })
  late.set('state', new URL(json.authorizationUrl).searchParams.get('state') ?? '')
  expect(await cloud.ask('GET', `/auth/social/return?${late}`)).toMatchObject({ status: 400 })
})

test('codes go to this computer only', async () => {
  await cloudWith({})
  // The second and third begin like the loopback address, but their host is another: in one it is
  // part of a longer name, in the other a user name before the `@`.
  for (const redirect of [
    'https://zarvo.example/',
    'http://127.0.0.1.zarvo.example/',
    'http://127.0.0.1@zarvo.example/',
    'javascript:1',
  ]) {
    expect(await begin({ redirect })).toMatchObject({ status: 400 })
  }
})
