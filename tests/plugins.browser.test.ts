/** A plugin in the running application: its frame, the shell's policies and the service's storage. */
import { manifestOf, MIDNIGHT } from '@zarvo/plugin-sdk/testing'
import type { PluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage'
import { expect, test, vi } from 'vitest'
import { startApp } from './app.ts'
import { mainWindow } from './interface.ts'
import { signUp } from './person.ts'

vi.setConfig({ testTimeout: 120_000 })

const COUNTS_STARTS = `export default {
  async activate({ storage }) {
    await storage.set('starts', ((await storage.get('starts')) ?? 0) + 1)
  },
}`

test('an installed plugin runs at each start, keeps its values and gives the window its colours', async ({
  onTestFinished,
}) => {
  const app = await startApp()
  onTestFinished(() => app.close())
  await signUp(app.page)
  const ask = (request: PluginStorageRequest) =>
    app.page.evaluate<{ value?: unknown }>(
      `zarvo.clientPlugins.request(${JSON.stringify(request)})`,
    )
  const manifest = manifestOf({ permissions: ['storage'] }, { themes: [MIDNIGHT] })
  const bundle = { manifest, files: { 'main.js': COUNTS_STARTS } }
  await ask({ method: 'put', record: { bundle, enabled: true } })
  const theme = { owner: '@zarvo/appearance', key: 'theme' }
  await ask({ method: 'set', ...theme, value: 'acme.notes:midnight' })

  const starts = async () =>
    (await ask({ method: 'get', owner: 'acme.notes', key: 'starts' })).value
  await app.page.reload()
  await expect.poll(starts, { timeout: 60_000 }).toBe(1)
  await app.restart()
  await mainWindow(app.page).waitFor()
  await expect.poll(starts, { timeout: 60_000 }).toBe(2)
  const background = 'getComputedStyle(document.body).backgroundColor'
  expect(await app.page.evaluate(background)).toBe('rgb(16, 16, 20)')
})
