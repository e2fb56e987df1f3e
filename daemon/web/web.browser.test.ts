/*
 * Drives real browser pages against a bridge that runs as a command, and checks what a person sees
 * on them. The first and the last test use one shared service; the three between have services of
 * their own, whose bridges two of them end. Those two then put a plain server on the freed port,
 * which notes what the left page sends it. Pages of one browser share its cookies, which is why a
 * second page gets in without a link.
 */
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { createServer } from 'node:http'
import { text } from 'node:stream/consumers'
import { DatabaseSync } from '@photostructure/sqlite'
import { challengeUrl } from '@zarvo/contracts/cloud/challenge'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { openBrowser } from '../../tests/browser.ts'
import { deskRow } from '../../tests/interface.ts'
import { ada, askForDesk, fillIn, makeDesk, signUp } from '../../tests/person.ts'
import { buildService, testService } from '../test/service.ts'

const service = testService()

beforeAll(buildService)
afterAll(() => service.remove())

test('a browser follows the link, and its pages show each other’s Desks', async () => {
  const link = await service.serveBrowsers()
  const browser = await openBrowser()
  const first = await browser.newPage()
  await first.goto(link)
  await signUp(first)
  const second = await browser.newPage()
  // The address without the link's query: the cookie that the first page received has to be
  // enough.
  await second.goto(new URL('/', link).href)

  // Waits for the Desk on both pages, so each call also proves that the second one hears of it.
  const make = async (title: string) => {
    await makeDesk(first, title)
    for (const page of [first, second]) await deskRow(page, title).waitFor()
  }
  await make('Garden')

  // A page that was open all day goes on with one fresh token, and saves once.
  const tokensRead: string[] = []
  // Listening starts after the pages have loaded, so what is counted is fetched later on.
  first.on('request', (request) => {
    if (new URL(request.url()).pathname === '/index.html') tokensRead.push(request.method())
  })
  const state = new DatabaseSync(service.folder.state)
  // Only tokens expire, as of now. The cookie stays good, and with it the page can fetch a new
  // token.
  const expire = `UPDATE browser_passes SET expiresAt = ? WHERE kind = 'token'`
  state.prepare(expire).run(Date.now())
  state.close()
  await make('Kitchen')
  // A single read of the page renewed the token, and one row shows that the refused save was not
  // doubled when it was repeated.
  expect(tokensRead).toEqual(['GET'])
  expect(await deskRow(first, 'Kitchen').count()).toBe(1)

  // A large file does not hold up the page that sends it, and arrives all the same.
  const plan = { name: 'plan.txt', mimeType: 'text/plain', buffer: Buffer.alloc(2 ** 21, 'a') }
  // The file has 2 ** 21 = 2,097,152 bytes.
  const chooser = first.getByLabel('Upload file to Notes & Files', { exact: true }).last()
  await chooser.setInputFiles(plan)
  // The second page ends on Kitchen, and the file is looked for there.
  for (const title of ['Garden', 'Kitchen']) await deskRow(second, title).click()
  await second.getByRole('treeitem', { name: plan.name }).waitFor()
})

test('whoever takes the port of an ended bridge is told nothing, and nothing is lost', async () => {
  const person = testService()
  onTestFinished(() => person.remove())
  const link = await person.serveBrowsers()
  const browser = await openBrowser()
  const page = await browser.newPage()
  await page.goto(link)
  await signUp(page)
  await makeDesk(page, 'Garden')
  // Token and cookie are noted now, to be searched for later in what the stranger was told.
  const token = await page.locator('[name=zarvo-bridge-token]').getAttribute('content')
  const [cookie] = await browser.cookies()
  expect(cookie?.domain).toMatch(/^zarvo-\w+\.localhost$/)

  const loaded = await page.evaluate<string>(
    `performance.getEntriesByType('resource').map(({ name }) => name).join()`,
  )
  // A script that was built but not fetched by this page. Importing it later is sure to ask
  // whoever has the port by then.
  const notYetLoaded = readdirSync('client/dist/ui/assets').find(
    (name) => name.endsWith('.js') && !loaded.includes(name),
  )

  await person.leaveBrowsers()
  const told: string[] = []
  const stranger = createServer((request, response) => {
    // Headers and body are kept together, as a secret could travel in either.
    void text(request).then((body) => told.push(JSON.stringify(request.headers) + body))
    // Scripts get code that would change the title, everything else an answer that looks like
    // success. The page must neither run the one nor believe the other.
    const isScript = request.url?.endsWith('.js')
    response.setHeader('content-type', isScript ? 'text/javascript' : 'application/json')
    response.end(isScript ? 'document.title = "taken over"' : '{"ok":true,"value":null}')
  })
  stranger.listen(Number(new URL(link).port), '127.0.0.1')
  await once(stranger, 'listening')
  await askForDesk(page, 'Secret plans')
  // The stranger answered `ok: true`, and still the Desk may not pass for saved.
  await page.getByText('Not saved yet').first().waitFor()
  await page.getByText('Zarvo was closed').first().waitFor()
  // Had nothing been asked of the stranger, the checks below would pass without proving anything.
  expect(told.length).toBeGreaterThan(0)
  for (const secret of [token, cookie?.value, 'Secret']) {
    expect(told.join(), String(secret)).not.toContain(secret)
  }
  // What the page has not loaded yet is asked of the stranger, but not run.
  await page.evaluate(`import('/assets/${notYetLoaded}').catch(() => {})`)
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Settings' }).click()
  const unreachable = /^Zarvo cannot be reached from this page\./
  await page.getByText(unreachable).first().waitFor()
  // The title would have changed if the stranger's script had run.
  expect(await page.title()).not.toBe('taken over')

  // Connections that are kept alive would hold back the `close` event, so they are cut first.
  stranger.closeAllConnections()
  stranger.close()
  await once(stranger, 'close')
  await page.goto(await person.serveBrowsers())
  // The Desk that was asked for while the stranger answered has not been lost.
  await deskRow(page, 'Secret plans').waitFor()
})

test('a page of an ended bridge brings its port’s next owner no way into the next bridge', async () => {
  const person = testService()
  onTestFinished(() => person.remove())
  const browser = await openBrowser()
  const left = await browser.newPage()
  const link = await person.serveBrowsers()
  await left.goto(link)
  // The tag lies in the head and is never visible, so waiting for it to be attached is all that
  // can be done.
  await left.locator('[name=zarvo-bridge-token]').waitFor({ state: 'attached' })
  await person.leaveBrowsers()

  const told: (string | undefined)[] = []
  const stranger = createServer(({ headers }, response) => {
    // A request without cookies is noted as undefined, which `join` turns into nothing; it still
    // counts as a request.
    told.push(headers.cookie)
    response.end()
  })
  // The old port is held while the next bridge starts, so that one has to listen elsewhere.
  stranger.listen(Number(new URL(link).port), '127.0.0.1')
  await once(stranger, 'listening')
  onTestFinished(() => void stranger.close())
  const next = await browser.newPage()
  await next.goto(await person.serveBrowsers())
  await next.locator('[name=zarvo-bridge-token]').waitFor({ state: 'attached' })
  // Asked only now, when the browser already has the next bridge's cookie and could send it along.
  await left.evaluate(`fetch('/assets/one-more.woff2')`)
  const cookies = await browser.cookies(next.url())
  expect(cookies).toHaveLength(1)
  expect(told.length).toBeGreaterThan(0)
  expect(told.join()).not.toContain(cookies[0]?.value)
})

test('a forgotten password is set anew by the mail that lies on this computer', async () => {
  const person = testService()
  onTestFinished(() => person.remove())
  const browser = await openBrowser()
  const page = await browser.newPage()
  await page.goto(await person.serveBrowsers())
  await signUp(page)
  await makeDesk(page, 'Garden')
  await page.getByRole('button', { name: /^Zarvo account: / }).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()

  const send = async (email: string) => {
    await page.getByRole('button', { name: 'Forgot password?' }).click()
    // The form before it has such a field too, and is just leaving.
    await page.getByRole('heading', { name: 'Reset your password' }).waitFor()
    await page.getByLabel('Email').fill(email)
    await page.getByRole('button', { name: 'Send link' }).click()
  }
  await send('bo@zarvo.example')
  await page.getByText('No account on this computer uses bo@zarvo.example.').waitFor()
  await page.getByRole('button', { name: 'Back to sign in' }).click()
  await send(ada.email)
  // Waiting for the new page begins before the click, or it might open unnoticed.
  const [mailed] = await Promise.all([
    browser.waitForEvent('page'),
    page.getByRole('link', { name: /^http/ }).click(),
  ])
  await mailed.locator('[type=password]').fill('battery staple')
  await mailed.keyboard.press('Enter')
  await mailed.getByText('Your password is set').waitFor()

  await page.getByRole('button', { name: 'Back to sign in' }).click()
  // The form must be gone before anything is filled in, or the text could land in fields that are
  // just leaving.
  await page.getByRole('form', { name: 'Check your email' }).waitFor({ state: 'detached' })
  await fillIn(page, { ...ada, password: 'battery staple' })
  await page.keyboard.press('Enter')
  // This button shows for a signed-in person, so the new password was accepted.
  await page.getByRole('button', { name: /^Zarvo account: / }).waitFor()
})

test('a page reaches the account, and may frame the cloud’s check that a person asks', async () => {
  const page = await (await openBrowser()).newPage()
  // The link may be pressed on a page of another site, such as a terminal in the browser.
  await page.goto(`data:text/html,<a href="${await service.serveBrowsers()}">Open</a>`)
  // The visit starts from another site, and a `SameSite=Strict` cookie is not sent along with such
  // a one. The page must get its token nevertheless.
  await page.getByText('Open').click()
  await page.locator('[name=zarvo-bridge-token]').waitFor({ state: 'attached' })
  /** Sends a command of the account as the interface does. */
  const account = (command: object) =>
    page.evaluate<{ value: AccountAnswer }>(`fetch('/__zarvo/account', {
      method: 'POST',
      headers: { 'X-Zarvo-Token': document.querySelector('[name=zarvo-bridge-token]').content },
      body: ${JSON.stringify(JSON.stringify(command))},
    }).then((response) => response.json())`)

  const { cloud = '' } = (await account({ type: 'status' })).value
  const check = challengeUrl(cloud, 'account-email', 'dark')
  // The listener stands before the frame is added, so its first message cannot be missed.
  const message = await page.evaluate(`new Promise((resolve) => {
    onmessage = ({ data }) => resolve(data)
    document.body.append(Object.assign(document.createElement('iframe'), { src: '${check}' }))
  })`)
  expect(message).toEqual({ type: 'zarvo-challenge', state: 'off' })

  const person = { email: 'ada@zarvo.example', password: 'correct horse', locale: 'en-US' }
  const signedIn = { ok: true, value: { account: { email: person.email } } }
  expect(await account({ type: 'sign-up', ...person })).toMatchObject(signedIn)
  // The sign-in has to outlast the host: the next call finds the same account after the stop.
  await service.run('stop')
  expect(await account({ type: 'status' })).toMatchObject(signedIn)
})
