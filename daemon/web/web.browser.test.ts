import { DatabaseSync } from '@photostructure/sqlite'
import { type Browser, chromium } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildService, testService } from '../test/service.ts'

const service = testService()
let browser: Browser

beforeAll(async () => {
  await buildService()
  browser = await chromium.launch({ executablePath: '/usr/bin/chromium' })
})
afterAll(async () => {
  await browser.close()
  service.remove()
})

test('a browser follows the link, and its pages show each other’s Desks', async () => {
  const link = await service.serveBrowsers()
  const context = await browser.newContext()
  const first = await context.newPage()
  await first.goto(link)
  const second = await context.newPage()
  await second.goto(new URL('/', link).href)

  const make = async (title: string) => {
    await first.getByLabel('New Desk').fill(title)
    await first.getByRole('button', { name: 'Create' }).click()
    for (const page of [first, second]) await page.getByText(title).waitFor()
  }
  await make('Garden')

  // A page that was open all day goes on with one fresh token, and saves once.
  const tokensRead: string[] = []
  first.on('request', (request) => {
    if (new URL(request.url()).pathname === '/') tokensRead.push(request.method())
  })
  const state = new DatabaseSync(service.folder.state)
  const expire = `UPDATE browser_passes SET expiresAt = ? WHERE kind = 'token'`
  state.prepare(expire).run(Date.now())
  state.close()
  await make('Kitchen')
  expect(tokensRead).toEqual(['GET'])
  expect(await first.getByRole('listitem').filter({ hasText: 'Kitchen' }).count()).toBe(1)
})
