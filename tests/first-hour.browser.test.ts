/** A person's first hour, with all that they would do in it, and what they find afterwards. */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { deskRow, mainWindow } from './interface.ts'
import { addOfferedPlugin, openFolder, signUp } from './person.ts'
import { temporaryFolder } from './temporary-folder.ts'

const home = temporaryFolder()
/**
 * Kept outside the test so that the app is closed even when the test fails halfway. It stays
 * undefined if the start itself failed.
 */
let app: App | undefined
afterAll(async () => {
  await app?.close()
})

it('leaves everything as it was', async () => {
  const site = join(home, 'site')
  mkdirSync(site)
  // The line break at the end matters: `south`, typed at the end of the file later, becomes a
  // second line and leaves `north` unchanged.
  writeFileSync(join(site, 'beds.txt'), 'north\n')
  const git = (...args: string[]) => execFileSync('git', args, { cwd: site })
  git('init', '-q')
  git('add', '.')
  // Name and address come with the command, so the commit does not depend on the git settings of
  // whoever runs the test.
  git('-c', 'user.name=Ada', '-c', 'user.email=ada@zarvo.example', 'commit', '-qm', 'Beds')

  app = await startApp({ environment: { HOME: home, SHELL: '/bin/sh' } })
  const { page } = app
  const menu = (name: string) => page.getByRole('menuitem', { name, exact: true }).click()
  await signUp(page)
  await page.getByLabel('Desk title').fill('Garden')
  await page.getByRole('button', { name: 'Create Desk' }).click()
  await page.getByLabel('Overview content').fill('All about the beds')

  // A note, with a list, a table and a link to the Desk. What was typed last is taken back.
  await deskRow(page, 'Garden').hover()
  await page.getByRole('button', { name: 'New in Garden' }).click()
  await menu('New note')
  await page.keyboard.type('Plan')
  await page.keyboard.press('Enter')
  const text = page.getByLabel('Note content')
  await text.click()
  await page.keyboard.type('- Peas\nBeans\n\nSee @Overview')
  await page.getByRole('option', { name: /^Overview/ }).click()
  await page.keyboard.type('\n/table', { delay: 80 })
  await menu('Table')
  await text.getByRole('table').waitFor()
  // Goes into the first cell without a click, as the cursor is already in the new table. The
  // header is compared after the restart.
  await page.keyboard.type('Bed')
  // What is typed after a pause is undone by itself.
  await page.waitForTimeout(700)
  // Arrives as one piece of input, without key presses, so that a single undo takes all of it back
  // and leaves `Bed`.
  await page.keyboard.insertText(' nonsense')
  await page.keyboard.press('Control+z')

  // A file from elsewhere, and both on a canvas.
  await deskRow(page, 'Garden').hover()
  await page.getByRole('button', { name: 'New in Garden' }).click()
  // Waiting has to begin before the click, or the chooser could open before anyone listens for it.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), menu('Upload file')])
  await chooser.setFiles({
    name: 'seeds.md',
    mimeType: 'text/markdown',
    buffer: Buffer.from('# Seeds'),
  })
  // The file must have arrived before the canvas is made, because its card is chosen by this name
  // from a menu.
  await mainWindow(page).getByRole('treeitem', { name: 'seeds.md' }).waitFor()

  await deskRow(page, 'Garden').hover()
  await page.getByRole('button', { name: 'New in Garden' }).click()
  await menu('New canvas page')
  for (const name of ['Plan', 'seeds.md']) {
    await page.getByRole('button', { name: 'Add card' }).click()
    await menu(name)
    await page.getByRole('article', { name }).waitFor()
  }
  await page.getByRole('button', { name: 'Inspect' }).click()
  await page.getByRole('button', { name: 'Fit' }).click()
  // The connection is drawn by keyboard: Enter on the first handle begins it, Enter on the second
  // completes it. No pointer position is involved.
  await page.getByRole('button', { name: 'Connect seeds.md · Middle right' }).focus()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Connect Plan · Middle right' }).focus()
  await page.keyboard.press('Enter')
  // Reads `app.page` at each call rather than the `page` from above, because this is used again
  // after the restart, when the window is another one.
  const connection = () => app!.page.getByRole('button', { name: 'Connection', exact: true })
  await connection().waitFor()

  // The service dies, and nobody has to do anything about it.
  const { pid } = JSON.parse(readFileSync(join(app.dataFolder, 'service/host.json'), 'utf8'))
  // SIGKILL cannot be caught, so the service has no chance to save anything or to say that it
  // ends. All the steps that follow need it to be back.
  process.kill(pid, 'SIGKILL')

  // A folder of this computer, with a change that shows beside what was committed.
  const folder = await openFolder(page, 'site')
  await folder.getByRole('treeitem', { name: 'beds.txt' }).click()
  await folder.getByRole('textbox').click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type('south')
  await folder.getByRole('button', { name: 'Changes', exact: true }).click()
  await folder.getByRole('region', { name: 'Checkout changes' }).getByText('south').waitFor()

  await folder.getByRole('button', { name: 'New terminal here' }).click()
  await page.getByRole('dialog').getByText('This device').click()
  // Typing has to wait until this window controls the terminal.
  await page.locator('[data-controlling="true"]').waitFor()
  // The shell does the sum, so `42` in the file shows that the command ran and was not merely
  // typed. The relative path shows in which folder: the file is looked for in `site`.
  await page
    .getByRole('textbox', { name: 'Terminal input' })
    .pressSequentially('echo $((6*7)) > answer; pwd\n')

  const colour = () => app!.page.evaluate('getComputedStyle(document.body).backgroundColor')
  // Taken before the plugin is added, as the colour that the theme has to change.
  const day = await colour()
  const settings = await addOfferedPlugin(page, 'Midnight')
  await settings.getByRole('button', { name: 'Appearance' }).click()
  await settings.getByRole('combobox', { name: /theme/i }).click()
  // More than one option may match the name, and a click on several elements would fail, so the
  // first is taken.
  await page
    .getByRole('option', { name: /Midnight/ })
    .first()
    .click()
  await page.keyboard.press('Escape')
  // The theme shows once the choice is saved.
  await expect.poll(colour).not.toBe(day)
  const night = await colour()
  const tabs = () => app!.page.getByRole('tab').allInnerTexts()
  // The names in their order, to be compared with those after the restart.
  const open = await tabs()

  await app.restart()
  await mainWindow(app.page).waitFor()
  // Polled, since the tabs may come back some time after the window does.
  await expect.poll(tabs).toEqual(open)
  await expect.poll(colour).toBe(night)
  const again = app.page
  // Panels of other tabs stay in the page and are marked hidden. Without this condition a word
  // could be found in a tab that nobody sees.
  const shown = again.locator('[role="tabpanel"]:not([data-hidden])')
  const tab = (name: string) => again.getByRole('tab', { name }).click()
  await tab('Plan')
  for (const part of ['Peas', 'Beans', 'Overview']) await shown.getByText(part).waitFor()
  const columns = shown.getByRole('columnheader')
  // Three columns with only the first one named: ` nonsense` is gone, and the undo did not take
  // `Bed` with it.
  await expect
    .poll(async () => (await columns.allInnerTexts()).map((text) => text.trim()))
    .toEqual(['Bed', '', ''])
  await tab('Page 1')
  // The connection is looked for only now, as its canvas has to be the open tab.
  await connection().waitFor()
  await tab('site')
  await again.getByRole('region', { name: 'Checkout changes' }).getByText('south').waitFor()
  // Compared whole, so a line break added on saving, or a letter typed twice, would fail here too.
  expect(readFileSync(join(site, 'beds.txt'), 'utf8')).toBe('north\nsouth')
  expect(readFileSync(join(site, 'answer'), 'utf8')).toBe('42\n')
})
