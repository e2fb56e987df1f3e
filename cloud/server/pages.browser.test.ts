/*
 * Opens the cloud's pages in a real browser, against a test cloud that is made before each test
 * and removed after it. Two tests start from the mailed reset link and fill in the password form.
 * The third frames the challenge page in a window of another origin and listens for its message.
 */
import { createServer } from 'node:http'
import { listen } from '@zarvo/basics/node/port'
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest'
import { openBrowser } from '../../tests/browser.ts'
import { type TestCloud, testCloud } from '../test/cloud.ts'

let cloud: TestCloud

beforeEach(async () => {
  cloud = await testCloud()
})
afterEach(() => cloud.remove())

const email = 'ada@zarvo.example'

/** The page behind the link that is mailed to somebody who has forgotten their password. */
async function openMailedPage() {
  await cloud.person(email)
  await cloud.ask('POST', '/auth/reset', { body: { email } })
  // The reset mail is the newest one. Without a link in it `link` stays empty, and `goto` fails.
  const [link = ''] = /http\S+/.exec(cloud.mails().at(-1) ?? '') ?? []
  const page = await (await openBrowser()).newPage()
  await page.goto(link)
  return page
}

test('a person sets a new password in the browser, by the mailed link', async () => {
  const page = await openMailedPage()
  await page.getByLabel('New password').fill('battery staple')
  await page.getByRole('button', { name: 'Set password' }).click()
  await page.getByRole('heading', { name: 'Your password is set' }).waitFor()
  const body = { email, password: 'battery staple' }
  // Signing in shows that the password was really stored, which the heading alone would not.
  expect(await cloud.ask('POST', '/auth/sign-in', { body })).toMatchObject({ status: 200 })
})

test('whoever takes the port of a cloud that has ended is sent no password', async () => {
  const page = await openMailedPage()
  // The page stays open while its cloud ends. The port has to be free before the stranger can
  // listen on it.
  await cloud.close()
  const told: string[] = []
  const stranger = createServer((request, response) => {
    told.push(`${request.method} ${request.url}`)
    // Well-formed JSON with a wrong proof: a real one is 32 bytes, which make 44 characters in
    // base64. The page has to compare the proof, as an answer alone says nothing.
    response.end('{"proof":"AAAA"}')
  })
  const { port } = new URL(cloud.origin)
  await listen(stranger, Number(port), '127.0.0.1')
  onTestFinished(() => void stranger.close())
  await page.getByLabel('New password').fill('battery staple')
  await page.getByRole('button', { name: 'Set password' }).click()
  await page.getByText('Zarvo was closed meanwhile.').waitFor()
  // Compares the whole list, so a POST of the form after the question would fail the test.
  expect(told).toEqual([expect.stringMatching(/^GET \/auth\/proof\?question=[\w-]+$/)])
})

test('a window that frames the person check of a cloud without one hears so', async () => {
  const window = createServer((_, response) => {
    response.setHeader('content-type', 'text/html')
    // The listener stands before the frame, so it is in place when the framed page speaks.
    response.end(`<script>onmessage = ({ data }) => { heard = data }</script>
      <iframe src="${cloud.origin}/challenge?action=account-email&theme=dark"></iframe>`)
  })
  const port = await listen(window, 0, '127.0.0.1')
  const page = await (await openBrowser()).newPage()
  await page.goto(`http://127.0.0.1:${port}`)
  const heard = await page.waitForFunction('window.heard')
  expect(await heard.jsonValue()).toEqual({ type: 'zarvo-challenge', state: 'off' })
  window.close()
})
