import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type Browser, chromium } from 'playwright-core'
import { pageBrowserPath } from '@zarvo/desktop-runtime/browser-process'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestCloud, testCloud } from '../test/cloud.ts'

let cloud: TestCloud
let browser: Browser

beforeAll(async () => {
  cloud = await testCloud()
  browser = await chromium.launch({ executablePath: pageBrowserPath() })
})
afterAll(async () => {
  await browser.close()
  await cloud.remove()
})

test('a person sets a new password in the browser, by the mailed link', async () => {
  const email = 'ada@zarvo.example'
  await cloud.person(email)
  await cloud.ask('POST', '/auth/reset', { body: { email } })
  const [link = ''] = /http\S+/.exec(cloud.mails().at(-1) ?? '') ?? []
  const page = await browser.newPage()
  await page.goto(link)
  await page.getByLabel('New password').fill('battery staple')
  await page.getByRole('button', { name: 'Set password' }).click()
  await page.getByRole('heading', { name: 'Your password is set' }).waitFor()
  const body = { email, password: 'battery staple' }
  expect(await cloud.ask('POST', '/auth/sign-in', { body })).toMatchObject({ status: 200 })
  await page.close()
})

test('a window that frames the person check of a cloud without one hears so', async () => {
  const window = createServer((_, response) => {
    response.setHeader('content-type', 'text/html')
    response.end(`<script>onmessage = ({ data }) => { heard = data }</script>
      <iframe src="${cloud.origin}/challenge?action=account-email&theme=dark"></iframe>`)
  })
  await new Promise<void>((resolve) => window.listen(0, '127.0.0.1', resolve))
  const page = await browser.newPage()
  await page.goto(`http://127.0.0.1:${(window.address() as AddressInfo).port}`)
  const heard = await page.waitForFunction('window.heard')
  expect(await heard.jsonValue()).toEqual({ type: 'zarvo-challenge', state: 'off' })
  await page.close()
  window.close()
})
