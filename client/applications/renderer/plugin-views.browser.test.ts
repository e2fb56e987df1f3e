/** Views of plugins in the built interface: where they show, and what they and the window are to each other. */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

const PAGE = `
  <p id="told"></p><button id="go">Go</button><button id="crash">Crash</button><button id="large">Large</button>
  <script>
    const count = (zarvo.context.read()?.state ?? 0) + 1
    zarvo.onMessage((message) => (told.textContent = message))
    go.onclick = () => zarvo.postMessage('go ' + count)
    crash.onclick = () => zarvo.postMessage('crash')
    large.onclick = () => zarvo.postMessage('a'.repeat(70000))
  </script>`

/** Opens its view in a tab, and answers what the view says. */
const SCRIPT = `export default {
  activate(api) {
    api.commands.register('open', () => api.views.open('board'))
    api.commands.register('instance', () => api.views.open('board', { key: 'a', title: 'One', state: 6 }))
    api.views.onMessage('board', (message) => {
      if (message === 'crash') setTimeout(() => { throw new Error('Boom') })
      else api.views.postMessage('board', 'heard ' + message)
    })
  },
}`

/** A plugin with a view. Under a name of the application's own it may have keys, which open the view. */
function withView(id: string, contributes: object = {}, files: object = {}) {
  const isCore = id.startsWith('zarvo.')
  const commands = [
    { id: 'open', title: 'Open', ...(isCore && { keybinding: 'Mod+Shift+K' }) },
    { id: 'instance', title: 'One', ...(isCore && { keybinding: 'Mod+Shift+L' }) },
  ]
  const board = { id: 'board', title: 'Board', html: 'board.html', theme: 'zarvo' }
  const manifest = manifestOf({ id }, { commands, views: [board], ...contributes })
  return {
    bundle: { manifest, files: { 'main.js': SCRIPT, 'board.html': PAGE, ...files } },
    enabled: true,
  }
}

async function openWindow(...installs: ReturnType<typeof withView>[]) {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const { page, plugins, announce } = opened
  await mainWindow(page).waitFor()
  for (const install of installs) plugins.installs.set(install.bundle.manifest.id, install)
  await announce('plugins')
  return opened
}

/** The document of the view that shows in a place. */
const viewIn = (page: Page, place: string) =>
  page.locator(`${place} .plugin-view > iframe`).contentFrame().locator('iframe').contentFrame()

const tab = (page: Page, name: string) => page.getByRole('tab', { name })

/** Its keys work once the plugin is known. */
async function press(page: Page, keys: string, name: string) {
  await expect
    .poll(async () => {
      await page.keyboard.press(keys)
      return tab(page, name).count()
    })
    .toBe(1)
}

test('a view talks to its plugin, and comes back with it until the plugin stops too often', async () => {
  const { page } = await openWindow(withView('zarvo.tasks'))
  await press(page, 'Control+Shift+K', 'Board')
  await press(page, 'Control+Shift+L', 'One')
  const view = viewIn(page, '[role="tabpanel"]:not([data-hidden])')
  for (let crash = 1; crash <= 4; crash++) {
    await view.getByRole('button', { name: 'Go' }).click()
    await view.getByText('heard go 7').waitFor()
    await view.getByRole('button', { name: 'Crash' }).click()
    await view.getByText('heard go 7').waitFor({ state: 'detached' })
  }
  const notice = page.getByRole('tabpanel', { name: 'One' })
  await notice.getByText('Notes stopped unexpectedly.').waitFor()
  await notice.getByRole('button', { name: 'Restart' }).click()
  await view.getByRole('button', { name: 'Go' }).click()
  await view.getByText('heard go 7').waitFor()
})
