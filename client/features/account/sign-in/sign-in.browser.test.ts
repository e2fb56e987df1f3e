/*
 * Walks a person through signing up, confirming an address and signing in with a provider, in a
 * browser page. openInterface takes a function that answers the page's requests and, where a test
 * needs it, a second one that gives the script of the cloud's check. The answers read variables of
 * the test, so flipping one moves the story on, and asked holds what the page sent.
 */
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  CLOUD,
  mainWindow,
  NO_CHECK,
  openInterface,
  person,
  syncStatus,
} from '../../../../tests/interface.ts'
import { ada, fillIn, openSignUp } from '../../../../tests/person.ts'

const heading = (page: Page, name: string) => page.getByRole('heading', { name }).waitFor()
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('creating an account takes a new token of the check each time, from the check alone', async () => {
  // The script runs in whichever page the cloud serves: the check at /challenge gives "one" after
  // 100 ms and "two" after a reset, while another page gives "foreign".
  const { page, asked } = await openInterface(
    ({ type }) => (type === 'sign-up' ? { failure: 'rate-limited' } : {}),
    () => `const tell = (token) =>
      parent.postMessage({ type: 'zarvo-challenge', state: 'ready', token }, '*')
    tell('not a token')
    setTimeout(tell, 100, location.pathname === '/challenge' ? 'one' : 'foreign')
    onmessage = ({ data }) => data.type === 'zarvo-challenge-reset' && tell('two')`,
  )
  const create = button(page, 'Create account')
  await openSignUp(page)
  await fillIn(page, { email: ` ${ada.email} `, password: '1234567' })
  // This frame has the same origin and message shape as the check, so neither tells the two apart.
  // Waiting for its token makes sure that it has arrived before a request is sent.
  await page.evaluate(`new Promise((loaded) => {
    const frame = Object.assign(document.createElement('iframe'), { src: '${CLOUD}/other' })
    addEventListener('message', ({ data }) => data.token === 'foreign' && loaded())
    document.body.append(frame)
  })`)
  // Seven characters are one short of the eight that signing up needs.
  expect(await create.isDisabled()).toBe(true)
  await page.getByLabel('Password', { exact: true }).fill('12345678')
  // A refused request uses up its token too: signing up takes the token and asks for the next,
  // which the script answers with "two".
  for (const _attempt of ['first', 'second']) {
    await create.click()
    await page.getByText('Too many attempts. Wait a minute and try again.').waitFor()
  }
  const request = { type: 'sign-up', email: ada.email, password: '12345678', locale: 'en-US' }
  expect(asked.filter(({ type }) => type === 'sign-up')).toEqual([
    { ...request, challenge: 'one' },
    { ...request, challenge: 'two' },
  ])
})

test('a check that does not load can be tried again', async () => {
  let loads = 0
  const { page } = await openInterface(
    () => ({}),
    () => (loads++ === 0 ? '' : NO_CHECK),
  )
  // The fake clock must be in place before the check starts to wait, so that runFor can pass the
  // 20 seconds at once.
  await page.clock.install()
  await openSignUp(page)
  await fillIn(page, ada)
  await page.clock.runFor(20_000)
  await page.getByText("Zarvo's check did not finish.").waitFor()
  await button(page, 'try again').click()
  // A trial click waits until the button can be pressed but does not press it. That needs a token,
  // so the second load must have given one.
  await button(page, 'Create account').click({ trial: true })
})

test('an address that is not confirmed yet can be confirmed, and the person goes on', async () => {
  let confirmed = false
  const { page, asked } = await openInterface(({ type }): AccountAnswer => {
    if (confirmed) return { account: person, ...(type === 'sync' && { sync: syncStatus() }) }
    return type === 'sign-in' ? { failure: 'email-not-verified' } : {}
  })
  await fillIn(page, ada)
  await page.keyboard.press('Enter')
  await heading(page, 'Check your email')
  await page.getByText(`Confirm ${ada.email} first: open the link Zarvo sent to it`).waitFor()
  // The password typed for the refused sign-in is kept, so this step does not ask for it, and
  // "Sign in" below sends it again.
  expect(await page.getByLabel('Password').count()).toBe(0)
  await button(page, 'Send the link again').click()
  await page.getByText('Sent. Check your inbox, and your spam folder too.').waitFor()
  confirmed = true
  await button(page, 'Sign in').click()
  await mainWindow(page).waitFor()
  expect(asked.findLast(({ type }) => type === 'sign-in')).toEqual({ type: 'sign-in', ...ada })
})

test('a provider’s sign-in that ends without the person is told once', async () => {
  let signingIn: AccountAnswer['signingIn']
  let failsAtOnce = true
  const { page, asked, announce } = await openInterface(({ type }): AccountAnswer => {
    const provider = 'github'
    if (type === 'sign-in-methods') return { methods: { password: true, providers: [provider] } }
    if (type === 'social-sign-in-cancel') signingIn = undefined
    if (type !== 'social-sign-in') return { signingIn }
    signingIn = failsAtOnce ? { provider, failure: 'provider-failed' } : { provider }
    return { signingIn, ...(!failsAtOnce && { authorizationUrl: `${CLOUD}/provider` }) }
  })
  const gitHub = page.getByRole('button', { name: /^Continue with GitHub/ })
  await gitHub.click()
  await page.getByText('Signing in with the provider did not finish. Try again.').waitFor()
  // The provider is remembered before the request and the former way put back when the answer
  // already has a failure. Here there was no former way.
  expect(await page.getByText('Last used').count()).toBe(0)

  failsAtOnce = false
  const [opened] = await Promise.all([page.context().waitForEvent('page'), gitHub.click()])
  expect(opened.url()).toBe(`${CLOUD}/provider`)
  await heading(page, 'Continue in your browser')
  signingIn = { provider: 'github', failure: 'cancelled' }
  await announce('account')
  await page.getByText('Signing in was cancelled.').waitFor()
  await page.getByText('Last used').waitFor()
  // Telling a failure is followed by a cancel, which makes the service forget it: one for
  // provider-failed and one for cancelled. The page does not wait for that request, hence the
  // poll.
  await expect
    .poll(() => asked.filter(({ type }) => type === 'social-sign-in-cancel'))
    .toHaveLength(2)

  await gitHub.click()
  await heading(page, 'Continue in your browser')
  await page.keyboard.press('Escape')
  await heading(page, 'Sign in to Zarvo')
})
