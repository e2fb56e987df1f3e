/** Files and web links that plugins draw, in the built interface. */
import { randomUUID } from 'node:crypto'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { deskRow, mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/**
 * The page's name is derived from the id, so 'table' asks for 'table.html', the key under which
 * plugin() files its HTML. Another id would need a file of its own there.
 */
const view = (id: string) => ({ id, title: 'Table', html: `${id}.html`, theme: 'zarvo' })

/**
 * Makes an enabled install whose main script does nothing, since these views talk to the window by
 * themselves. What is contributed is spread last, so a caller that passes views would replace the
 * table view.
 */
function plugin(id: string, contributes: object, html: string) {
  const manifest = manifestOf({ id }, { views: [view('table')], ...contributes })
  const files = { 'main.js': 'export default { activate() {} }', 'table.html': html }
  return { bundle: { manifest, files }, enabled: true }
}

/**
 * Puts one item into the inbox and reloads, so the window starts with it already there. The
 * prepared script has to be added before the reload, as it runs only in documents loaded after
 * that.
 */
async function openWindow(make: (parentId: string) => ContentCommand, prepare = '') {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const { page, content, plugins, announce } = opened
  await page.addInitScript(prepare)
  const { inboxId } = (await content.bridge.request({ method: 'home' })) as ContentHome
  content.saveElsewhere([make(inboxId)])
  await page.reload()
  await mainWindow(page).waitFor()
  return {
    ...opened,
    async install(...installs: ReturnType<typeof plugin>[]) {
      // Installs are keyed by plugin id, so a second one with the same id takes the place of the
      // first. The map is filled before the announcement, which is what tells the window to look.
      for (const install of installs) plugins.installs.set(install.bundle.manifest.id, install)
      await announce('plugins')
    },
    async open(title: string) {
      await deskRow(page, 'General').click()
      await page.getByRole('treeitem', { name: title }).click()
    },
  }
}

/**
 * A view's document lies two frames deep. The locator is resolved anew at each use, so it still
 * works after a view is drawn again.
 */
const shown = (page: Page) =>
  page.locator('.plugin-view > iframe').contentFrame().locator('iframe').contentFrame()

const TABLE = `<output></output><script>
  const draw = async () => {
    const text = new TextDecoder().decode(await zarvo.file.read())
    document.querySelector('output').textContent = text.split('\\n').length + ' rows'
  }
  zarvo.file.onChange(draw)
  draw()
</script>`

// The upload 'a,b\n1,2' splits into 2 rows. Typing '3,4\n' adds one line break wherever the caret
// stands, hence 3.
test('a plugin’s viewer shows a file as it is typed, until another plugin wants it too', async () => {
  const upload = { base64: btoa('a,b\n1,2'), mediaType: 'text/csv' }
  const { page, open, install } = await openWindow((parentId) => ({
    type: 'create-file',
    id: randomUUID(),
    parentId,
    title: 'beds.csv',
    upload,
  }))
  const fileViewers = [{ id: 'table', title: 'Table', view: 'table', extensions: ['csv'] }]
  await install(plugin('acme.tables', { fileViewers }, TABLE))
  await open('beds.csv')
  await shown(page).getByText('2 rows').waitFor()
  const file = page.getByRole('tabpanel', { name: 'beds.csv' })
  await file.getByRole('combobox', { name: 'File view' }).click()
  await page.getByRole('option', { name: 'Source & Live' }).click()
  await file.getByRole('textbox').click()
  await page.keyboard.type('3,4\n')
  await shown(page).getByText('3 rows').waitFor()
  // Both plugins now claim csv. Neither is preferred: the view goes away and the editor shows the
  // source.
  await install(plugin('acme.sheets', { fileViewers }, TABLE))
  await page.locator('.plugin-view').waitFor({ state: 'detached' })
  expect(await page.locator('.cm-content').textContent()).toContain('a,b')
})

const BROWSER = `<button id="go">Go</button><output></output><script>
  const draw = (link) => (document.querySelector('output').textContent = link.title + ' at ' + link.host)
  zarvo.webLink.onChange(draw)
  zarvo.webLink.read().then(draw)
  go.onclick = () => zarvo.webLink.request({ type: 'update', url: 'https://seeds.example/beans' })
</script>`

// The viewer is installed while the link is already open, so this also covers the change from the
// plain 'Open' region to the plugin's view. Go asks for an update, and the new host arrives
// through onChange.
test('the application’s browser shows a web link, and tells where the person went', async () => {
  const { page, open, install } = await openWindow(
    (parentId) => ({
      type: 'create-web-link',
      id: randomUUID(),
      parentId,
      title: 'Garden',
      url: 'https://garden.example/',
    }),
    'window.zarvoBrowser = {}',
  )
  await open('Garden')
  await page.getByRole('region', { name: 'Web link: Garden' }).getByText('Open').waitFor()
  const webLinkViewers = [{ id: 'page', title: 'Page', view: 'table' }]
  await install(plugin('zarvo.browser', { webLinkViewers }, BROWSER))
  await shown(page).getByText('Garden at garden.example').waitFor()
  await shown(page).getByRole('button', { name: 'Go' }).click()
  await shown(page).getByText('at seeds.example').waitFor()
})
