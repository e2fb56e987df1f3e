/*
 * Runs a cloud whose `fetch` is a stub for the outside check service, so the real `verify` has to
 * decide from the `success` and `action` that come back. The first test sends tokens to the routes
 * that mail, the second reads the page of the check. Each test has a cloud of its own, removed
 * afterwards.
 */
import { CHALLENGE_HEADER } from '@zarvo/contracts/cloud/headers'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type TestCloud, testCloud } from '../test/cloud.ts'

const GOOD = 'a-person'

let cloud: TestCloud
beforeEach(async () => {
  cloud = await testCloud({
    embedded: false,
    port: 0,
    settings: { personCheck: { site: 'open"site', secret: 'ours' } },
    // A machine's token fails by `success`. `from-another-form` does succeed, but with another
    // action, so only the comparison of actions can refuse it.
    fetch: async (_, init) => {
      const asked = init?.body as URLSearchParams
      const success = asked.get('secret') === 'ours' && asked.get('response') !== 'a-machine'
      const action = asked.get('response') === GOOD ? 'account-email' : 'something-else'
      return Response.json({ success, action })
    },
  })
})
afterEach(() => cloud.remove())

test('nobody is mailed before a person asked', async () => {
  const ask = (path: string, token?: string) =>
    cloud.ask('POST', path, {
      body: { email: 'ada@zarvo.example', password: 'correct horse' },
      headers: token === undefined ? {} : { [CHALLENGE_HEADER]: token },
    })
  const refused = { status: 400, json: { failure: 'challenge-failed' } }
  for (const path of ['/auth/sign-up', '/auth/verify-mail', '/auth/reset']) {
    // `undefined` stands for a request without the header.
    for (const token of [undefined, 'a-machine', 'from-another-form']) {
      expect(await ask(path, token)).toMatchObject(refused)
    }
    expect(await ask(path, GOOD)).toMatchObject({ status: 200 })
  }
  // Signing in mails nobody.
  expect(await ask('/auth/sign-in')).toMatchObject({ json: { failure: 'email-not-verified' } })
})

test('only Zarvo’s own windows may frame the check', async () => {
  const { headers, text } = await cloud.ask('GET', '/challenge?action=account-email&theme=light')
  expect(headers.get('content-security-policy')).toContain(
    'frame-ancestors zarvo: http://127.0.0.1',
  )
  expect(text).toContain('data-site="open&#34;site"')
  // The secret belongs in the request to the check service alone, never in the page.
  expect(text).not.toContain('ours')
})
