/** Two devices of one person, each with a service and a window of its own, beside a cloud that goes away. */

import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { type Cloud, startCloud } from '@zarvo/cloud'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import { type HostDescriptor, hostRequest } from '@zarvo/service-client/host-request'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { buildService, type TestService, testService } from '../daemon/test/service.ts'
import { openBrowser } from './browser.ts'
import { temporaryFolder } from './temporary-folder.ts'

const person = { email: 'ada@zarvo.example', password: 'correct horse' }
/**
 * Both starts of the cloud use this folder, so the account and the stores are still there after
 * the restart.
 */
const folder = temporaryFolder()
const patience = { timeout: 20_000, interval: 100 }

/** It keeps its port, so that devices find it again. */
const start = () =>
  startCloud({ dataFolder: folder, storesFolder: join(folder, 'stores'), embedded: true })

/**
 * Replaced when the test restarts the cloud, so the clean-up closes whichever one is current.
 */
let cloud: Cloud
const services: TestService[] = []
beforeAll(async () => {
  await buildService()
  cloud = await start()
})
afterAll(async () => {
  for (const service of services) await service.remove()
  await cloud.close()
})

/**
 * Reads the cloud's address when called, so it works only once `beforeAll` has started the cloud.
 * The service is listed at once and gets removed even if the test fails later.
 */
function device() {
  const service = testService({ ZARVO_CLOUD_URL: cloud.origin })
  services.push(service)
  async function account(type: string, fields: object): Promise<AccountAnswer> {
    const result = await service.attach()
    const host = (result.ok && result.value) as HostDescriptor
    return (await hostRequest(host, '/account', { argument: { type, ...fields } })) as AccountAnswer
  }
  return {
    service,
    account,
    isIn: (state: string) =>
      vi.waitFor(async () => {
        const { sync } = await account('sync', { sync: { type: 'status', devices: false } })
        expect(sync?.state).toBe(state)
      }, patience),
    // Returns only when the text field is there, so the page has loaded what it needs before the
    // cloud is closed.
    async openDesk(): Promise<Page> {
      const page = await (await openBrowser()).newPage()
      await page.goto(await service.serveBrowsers())
      await page.getByRole('button', { name: 'Garden', exact: true }).first().click()
      await page.getByRole('textbox', { name: 'Overview content' }).waitFor()
      return page
    },
  }
}

it('has what both wrote while they could reach nobody in one text', async () => {
  const [desk, laptop] = [device(), device()]
  await desk.account('sign-up', { ...person, locale: 'en-US' })
  await desk.isIn('synced')
  // Runs the service's `content` command with the request as JSON and parses what it prints.
  const content = async (request: object) =>
    JSON.parse((await desk.service.run('content', JSON.stringify(request))).output)
  // The work is created and saved before the laptop signs in, so that both windows open the same
  // `Garden` instead of each making one.
  const { storeId } = await content({ method: 'home' })
  const commands = [{ type: 'create-work', id: randomUUID(), title: 'Garden' }]
  const operation = { operationId: randomUUID(), storeId, revisions: {}, commands }
  expect(await content({ method: 'apply', operation })).toMatchObject({ status: 'saved' })
  await laptop.account('sign-in', person)
  await laptop.isIn('synced')

  const pages = await Promise.all([desk.openDesk(), laptop.openDesk()])
  const texts = pages.map((page) => page.getByRole('textbox', { name: 'Overview content' }))
  await cloud.close()
  // The index pairs words with windows: the desk, at 0, writes about peas and the laptop, at 1,
  // about beans.
  for (const [at, words] of ['Peas on the wall.', 'Beans by the shed.'].entries()) {
    await texts[at]!.click()
    await pages[at]!.keyboard.type(words)
  }
  // Both must have noticed the loss before the cloud returns. Otherwise the restart could pass
  // unseen and nothing would have been merged after a time apart.
  await Promise.all([desk.isIn('offline'), laptop.isIn('offline')])
  cloud = await start()
  // Each window must show both sentences, its own and the one that came from the other.
  for (const text of texts) {
    await vi.waitFor(async () => {
      const written = await text.innerText()
      expect(written).toContain('Peas on the wall.')
      expect(written).toContain('Beans by the shed.')
    }, patience)
  }
  // Containing both sentences still allows a different order in each window, so the texts are
  // compared as well. Both are read afresh on each try, as either may still change.
  await vi.waitFor(
    async () => expect(await texts[0]!.innerText()).toBe(await texts[1]!.innerText()),
    patience,
  )
})
