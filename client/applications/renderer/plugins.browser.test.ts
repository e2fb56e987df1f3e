/** Plugins in the built interface: in their own pages, under the policies of those. */
import { manifestOf, MIDNIGHT, themeBundle } from '@zarvo/plugin-sdk/testing'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

async function openWindow() {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  await mainWindow(opened.page).waitFor()
  await opened.page.locator('#boot').waitFor({ state: 'detached' })
  return opened
}

const background = (page: Page) =>
  page.evaluate(() => getComputedStyle(document.body).backgroundColor)

test('a theme that was installed dresses the window, also after a restart', async () => {
  const { page, plugins, announce } = await openWindow()
  await page.keyboard.press('Control+,')
  const settings = page.getByRole('dialog', { name: 'Settings' })
  await settings.getByRole('button', { name: 'Appearance' }).click()
  const picker = settings.getByLabel('Color theme')
  expect(await picker.count()).toBe(0)

  plugins.installs.set('acme.themes', { bundle: themeBundle(), enabled: true })
  await announce('plugins')
  await picker.click()
  await page.getByRole('option', { name: MIDNIGHT.title }).click()
  await expect.poll(() => background(page)).toBe('rgb(16, 16, 20)')
  await page.reload()
  await mainWindow(page).waitFor()
  await expect.poll(() => background(page)).toBe('rgb(16, 16, 20)')

  plugins.installs.clear()
  await announce('plugins')
  await expect.poll(() => background(page)).not.toBe('rgb(16, 16, 20)')
})

/** A plugin that runs this script; those of the application's own may have keys for their commands. */
function scripted(id: string, script: string, commands: object[] = []) {
  const manifest = manifestOf({ id, permissions: ['storage'] }, { commands })
  return { bundle: { manifest, files: { 'main.js': script } }, enabled: true }
}

/** Tries everything that would lead out of the sandbox, and keeps what each attempt was told. */
const HOSTILE = `
const opened = (target, on, off) => new Promise((resolve, reject) => {
  target[on] = resolve
  target[off] = () => reject(new Error('closed'))
})
const attempts = {
  fetch: () => fetch('https://app.zarvo/index.html'),
  socket: () => opened(new WebSocket('wss://elsewhere.example/'), 'onopen', 'onerror'),
  module: () => import('https://elsewhere.example/a.js'),
  data: () => import('data:text/javascript,export default 1'),
  script: () => importScripts('https://elsewhere.example/a.js'),
  text: () => (0, eval)('1'),
  worker: () => opened(new Worker('https://elsewhere.example/a.js'), 'onmessage', 'onerror'),
  database: () => indexedDB.open('a'),
  window: () => parent.document,
  others: (api) => api.storage.get('../acme.other'),
  prototype: (api) => api.storage.set('__proto__', 1),
  cycle: (api) => { const value = {}; value.value = value; return api.storage.set('a', value) },
  large: (api) => api.storage.set('a', 'a'.repeat(70000)),
  tasks: (api) => api.tasks.query({}),
  api: (api) => { api.storage = {} },
}
export default {
  async activate(api) {
    const told = {}
    for (const [name, attempt] of Object.entries(attempts)) {
      try {
        await attempt(api)
        told[name] = 'open'
      } catch (failure) {
        told[name] = String(failure.message)
      }
    }
    await api.storage.set('told', told)
  },
}`

test('a plugin finds every way out of its sandbox closed', async () => {
  const { page, plugins, announce } = await openWindow()
  const reached: string[] = []
  await page.context().route('https://elsewhere.example/**', (route) => {
    reached.push(route.request().url())
    const headers = { 'Access-Control-Allow-Origin': '*' }
    return route.fulfill({ contentType: 'text/javascript', body: 'postMessage(1)', headers })
  })
  plugins.installs.set('acme.notes', scripted('acme.notes', HOSTILE))
  await announce('plugins')
  const told = () => plugins.values.get('acme.notes told')
  await expect.poll(told, { timeout: 30_000 }).toBeDefined()
  expect(told()).toEqual({
    fetch: 'Failed to fetch',
    socket: 'closed',
    module: expect.stringMatching('^Failed to fetch'),
    data: expect.stringMatching('^Failed to fetch'),
    script: expect.stringMatching('failed to load'),
    text: expect.stringMatching('Content Security Policy'),
    worker: expect.stringMatching('Failed to construct|closed'),
    database: expect.stringMatching('denied'),
    window: 'parent is not defined',
    others: 'Invalid plugin storage key.',
    prototype: 'Invalid plugin storage key.',
    cycle: 'Plugin data is too complex.',
    large: 'Plugin message or value exceeds its size limit.',
    tasks: 'Plugin does not declare tasks.',
    api: expect.stringMatching('read only'),
  })
  expect(reached).toEqual([])

  plugins.installs.clear()
  await announce('plugins')
  await expect.poll(() => page.locator('iframe').count()).toBe(0)
})

test('plugins run beside others that never stop, and a key runs a command', async () => {
  const { page, plugins, announce } = await openWindow()
  const count = `export default {
    activate(api) {
      api.commands.register('count', async () => {
        await api.storage.set('count', ((await api.storage.get('count')) ?? 0) + 1)
      })
    },
  }`
  const command = { id: 'count', title: 'Count', keybinding: 'Mod+Shift+K' }
  plugins.installs.set('acme.loop', scripted('acme.loop', 'for (;;) {}'))
  plugins.installs.set(
    'acme.flood',
    scripted('acme.flood', "for (;;) postMessage({ kind: 'log', message: 'a' })"),
  )
  plugins.installs.set('zarvo.tasks', scripted('zarvo.tasks', count, [command]))
  await announce('plugins')
  const press = async () => {
    await page.keyboard.press('Control+Shift+K')
    return plugins.values.get('zarvo.tasks count')
  }
  await expect.poll(press, { timeout: 30_000 }).toBeGreaterThan(1)
})
