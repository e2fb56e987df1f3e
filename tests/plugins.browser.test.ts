/** A plugin in the running application: its frame, the shell's policies and the service's storage. */
import { manifestOf, MIDNIGHT, recordType } from '@zarvo/plugin-sdk/testing'
import { expect, test } from 'vitest'
import { startApp } from './app.ts'
import { mainWindow } from './interface.ts'
import { signUp } from './person.ts'
import { askPluginStorage, putPlugin } from './plugin-storage.ts'

/**
 * Counts its own starts in storage: a missing value counts as 0, so the first start stores 1 and
 * the next one 2.
 */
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
  const manifest = manifestOf({ permissions: ['storage'] }, { themes: [MIDNIGHT] })
  // `manifestOf` gets no id here; the plugin goes by `acme.notes`, which the theme's value and the
  // storage's owner below must match.
  await putPlugin(app.page, { manifest, files: { 'main.js': COUNTS_STARTS } })
  const theme = { owner: '@zarvo/appearance', key: 'theme' }
  // The chosen theme is stored as the plugin's id, a colon and the theme's id. It is set before
  // the reload, so the window finds both the plugin and the choice when it starts.
  await askPluginStorage(app.page, { method: 'set', ...theme, value: 'acme.notes:midnight' })

  // Reads the plugin's value from the service's storage without involving the plugin. It takes
  // `app.page` anew at each call, so it also serves after the restart.
  const starts = async () =>
    (await askPluginStorage(app.page, { method: 'get', owner: 'acme.notes', key: 'starts' })).value
  await app.page.reload()
  // The plugin starts some time after the page has loaded, so the count is polled. Exactly 1 also
  // shows that putting the bundle into storage did not run it.
  await expect.poll(starts, { timeout: 60_000 }).toBe(1)
  await app.restart()
  await mainWindow(app.page).waitFor()
  await expect.poll(starts, { timeout: 60_000 }).toBe(2)
  const background = 'getComputedStyle(document.body).backgroundColor'
  expect(await app.page.evaluate(background)).toBe('rgb(16, 16, 20)')
})

/** What somebody wrote who knows the application by its plugin kit alone. */
const GARDEN = `export default {
  activate(api) {
    api.commands.register('plant', async () => {
      const { works } = await api.works.list()
      await api.records.create(works[0].id, 'plant', { title: 'Bean' })
      await api.storage.set('planted', ((await api.storage.get('planted')) ?? 0) + 1)
      await api.views.open('beds')
    })
    api.views.onMessage('beds', async () => {
      const { records } = await api.records.query({ types: ['plant'] })
      const planted = await api.storage.get('planted')
      await api.views.postMessage('beds', planted + ' ' + records.map(({ title }) => title))
    })
  },
}`
/**
 * The page speaks first: its message makes the worker read the records and the count, and the
 * answer, such as "1 Bean", becomes the text of the paragraph.
 */
const BEDS = `<p></p><script>
  zarvo.onMessage((message) => (document.querySelector('p').textContent = message))
  zarvo.postMessage('show')
</script>`

test('a stranger’s plugin works as soon as it is installed, and leaves only what it kept', async ({
  onTestFinished,
}) => {
  const app = await startApp()
  onTestFinished(() => app.close())
  const { page } = app
  await signUp(page)
  // Locators look for their element at each use, so this one can be made before the dialog opens
  // and serves each time that it is opened again.
  const settings = page.getByRole('dialog', { name: 'Settings' })
  const openPlugins = async () => {
    await page.keyboard.press('Control+,')
    await settings.getByRole('button', { name: 'Community plugins' }).click()
  }
  // Hands the bundle over as a file made in memory, as if the person had picked it from a disk.
  const choosePackage = (bundle: object) =>
    settings.getByLabel('Install from file').setInputFiles({
      name: 'garden.zarvo-plugin.json',
      mimeType: 'application/json',
      buffer: Buffer.from(JSON.stringify(bundle)),
    })
  // `command` adds to the one contributed command, so the same package can be built with a
  // forbidden key and without it.
  const install = (command: object) => {
    const contributes = {
      commands: [{ id: 'plant', title: 'Plant a bean', ...command }],
      views: [{ id: 'beds', title: 'Beds', html: 'beds.html' }],
      themes: [MIDNIGHT],
      resources: [recordType('plant', 'Plant')],
    }
    const manifest = manifestOf({ permissions: ['storage', 'works:read'] }, contributes)
    return choosePackage({ manifest, files: { 'main.js': GARDEN, 'beds.html': BEDS } })
  }
  await openPlugins()
  await install({ keybinding: 'Mod+K' })
  // The key makes the application refuse the package, so it is installed again without one.
  await settings.getByText('Only plugins bundled with Zarvo can use built-in handlers').waitFor()
  await install({})
  // A package chosen from a file is not on yet: the switch only raises the question, and the
  // plugin runs once that is confirmed.
  await settings.getByRole('switch', { name: 'Notes' }).click()
  const question = page.getByRole('dialog', { name: 'Enable Notes' })
  await question.getByRole('button', { name: 'Enable' }).click()

  // A theme and a command may appear as different kinds of menu item, so either role is accepted.
  const choose = async (item: string) => {
    await page.getByRole('button', { name: 'More options for Notes' }).click()
    await page
      .getByRole('menuitem', { name: item })
      .or(page.getByRole('menuitemcheckbox', { name: item }))
      .click()
  }
  const background = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor)
  // Kept from before the theme is used, to compare with the colour after the plugin is gone.
  const light = await background()
  await choose('Use Midnight')
  await expect.poll(background).toBe('rgb(16, 16, 20)')
  // The command creates the record, raises the count to 1 and opens the view, whose text then
  // joins the count and the titles: "1 Bean".
  await choose('Plant a bean')
  const beds = page.getByRole('tabpanel', { name: 'Beds' })
  const view = beds.locator('iframe').contentFrame().locator('iframe').contentFrame()
  await view.getByText('1 Bean').waitFor()

  await openPlugins()
  await choose('Uninstall')
  await page
    .getByRole('dialog', { name: 'Uninstall plugin' })
    .getByRole('button', { name: 'Uninstall' })
    .click()
  await settings.getByText('No community plugins installed.').waitFor()
  // Closes the settings, so that the tab behind them can be looked at.
  await page.keyboard.press('Escape')
  await beds.getByText('Install this plugin to reopen its view.').waitFor()
  // Uninstalling takes the theme and the plugin's frames with it, while the tab stays and explains
  // itself.
  expect([await background(), await page.locator('iframe').count()]).toEqual([light, 0])

  await openPlugins()
  await install({})
  await settings.getByRole('switch', { name: 'Notes' }).click()
  await question.getByRole('button', { name: 'Enable' }).click()
  await page.keyboard.press('Escape')
  // No bean is planted this time. The same text shows that both the record and the stored count
  // outlived the uninstall, and that the open tab found its view again.
  await view.getByText('1 Bean').waitFor()
  // A package can pass for an offered one. People read about what they would turn on.
  await openPlugins()
  const manifest = manifestOf({ id: 'zarvo.midnight', version: '0.1.6', name: 'Midnight' })
  await choosePackage({ manifest, files: { 'main.js': 'export default {}' } })
  await settings.getByRole('switch', { name: 'Midnight' }).waitFor()
  await settings.getByRole('button', { name: 'Browse', exact: true }).click()
  const offered = page.getByRole('dialog', { name: 'Community plugins' })
  await offered.getByRole('button', { name: 'Midnight Themes' }).click()
  // The package chosen from a file is installed under this id but is not on, so the offer shows
  // Enable.
  await offered.getByRole('button', { name: 'Enable' }).waitFor()
  await offered.getByText('API access: none · sandbox network disabled').waitFor()
})
