/**
 * What a window gathers while it stays open for weeks: after everyday actions, repeated many times, it
 * may hold no more elements and listeners than after a few.
 */

import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { CDPSession, Page } from 'playwright-core'
import { startApp } from '../tests/app.ts'
import { deskRow, mainWindow } from '../tests/interface.ts'
import { makeDesk, openFolder, signUp } from '../tests/person.ts'
import { putPlugin } from '../tests/plugin-storage.ts'

/**
 * Sets up an account with two Desks, a note, a plugin and a folder, then takes one action after
 * another in the same page. Each is done ten times, the elements and listeners still held are
 * counted, and the same is done again. The difference between the two counts, divided by the
 * turns, is the growth for each time. Since the turns follow each other directly, an action has to
 * bring the window back to where it began.
 */
const TURNS = 10
/** In one turn; a cache that fills slowly may hold a few. */
const MOST_GROWTH = 2

/**
 * The id `rest` has to be the one that the script below registers. The command does nothing
 * itself, so what grows comes from opening Settings and running it.
 */
const manifest = manifestOf({}, { commands: [{ id: 'rest', title: 'Rest' }] })
const RESTS = `export default { activate: ({ commands }) => commands.register('rest', () => {}) }`

/** Each leaves the window as it was. */
const actions: Record<string, (page: Page) => Promise<unknown>> = {
  async 'a note'(page) {
    await mainWindow(page).getByRole('treeitem', { name: 'Plan' }).click()
    await page.getByRole('tabpanel', { name: 'Plan' }).getByLabel('Note content').waitFor()
    await page.getByRole('button', { name: 'Close Plan' }).click()
    // Without this wait the next turn, or the count, could begin while the tab is still there.
    await page.getByRole('tab', { name: 'Plan' }).waitFor({ state: 'detached' })
  },
  async 'a menu'(page) {
    await deskRow(page, 'Garden').click({ button: 'right' })
    await page.getByRole('menu').first().waitFor()
    await page.keyboard.press('Escape')
    await page.getByRole('menu').first().waitFor({ state: 'detached' })
  },
  async 'a command in Settings, which closes them'(page) {
    await page.keyboard.press('Control+,')
    const settings = page.getByRole('dialog', { name: 'Settings' })
    await settings.getByRole('button', { name: 'Community plugins' }).click()
    await settings.getByRole('button', { name: 'More options for Notes' }).click()
    await page.getByRole('menuitem', { name: 'Rest' }).click()
    // Nothing here closes Settings: running the command has to do it, or this wait fails.
    await settings.waitFor({ state: 'detached' })
  },
  async 'a folder of this computer'(page) {
    const folder = await openFolder(page, 'site')
    await folder.getByRole('treeitem', { name: 'beds.txt' }).waitFor()
    await folder.getByRole('button', { name: 'Close folder' }).click()
    await folder.waitFor({ state: 'detached' })
    // Closing the folder is not enough to restore the window, so this goes by way of the home
    // folder and the list of servers back to the Desks, where the other actions find their rows.
    await page.getByRole('treeitem', { name: 'Home folder' }).click()
    const servers = page.locator('.environments-mainbar')
    await servers
      .getByRole('button', { name: /^This device/ })
      .first()
      .click()
    await page.getByRole('button', { name: 'Desks & Agents', exact: true }).first().click()
  },
}

/** What is left once all that nobody holds is gone. */
async function held(devtools: CDPSession): Promise<Record<string, number>> {
  // Several times, because one collection may release objects that only a later one can clear
  // away.
  for (let turn = 0; turn < 3; turn += 1) await devtools.send('HeapProfiler.collectGarbage')
  const { metrics } = await devtools.send('Performance.getMetrics')
  // A metric that is absent gives NaN, which makes the comparison with the limit false, so it is
  // reported as growth instead of passing.
  const of = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? NaN
  return { elements: of('Nodes'), listeners: of('JSEventListeners') }
}

const home = mkdtempSync(join(tmpdir(), 'zarvo-weeks-'))
mkdirSync(join(home, 'site'))
writeFileSync(join(home, 'site/beds.txt'), 'north\n')
const app = await startApp({ environment: { HOME: home } })
try {
  const { page } = app
  await signUp(page)
  await page.getByLabel('Desk title').fill('Garden')
  await page.getByRole('button', { name: 'Create Desk' }).click()
  await makeDesk(page, 'House')
  await deskRow(page, 'Garden').hover()
  await page.getByRole('button', { name: 'New in Garden' }).click()
  await page.getByRole('menuitem', { name: 'New note' }).click()
  await page.keyboard.type('Plan')
  await page.keyboard.press('Enter')
  await mainWindow(page).getByRole('treeitem', { name: 'Plan' }).waitFor()
  await putPlugin(page, { manifest, files: { 'main.js': RESTS } })
  await page.reload()
  await mainWindow(page).waitFor()

  const devtools = await page.context().newCDPSession(page)
  // Has to come before the first count, as the browser gives no metrics until they are enabled.
  await devtools.send('Performance.enable')
  for (const [name, act] of Object.entries(actions)) {
    const repeat = async () => {
      for (let turn = 0; turn < TURNS; turn += 1) await act(page)
      return held(devtools)
    }
    // Evaluated from left to right: `few` is counted after 10 turns and `many` after 20. What an
    // action loads once, in its first turns, is in both and cancels out.
    const [few, many] = [await repeat(), await repeat()]
    for (const what in few) {
      // From 1,000 to 1,015 elements is 1.5 each time and holds; to 1,025 it is 2.5 and does not.
      const growth = (many[what]! - few[what]!) / TURNS
      const holds = growth <= MOST_GROWTH
      // Sets the exit code instead of throwing, so the remaining actions are still measured.
      if (!holds) process.exitCode = 1
      console.log(`${holds ? 'ok   ' : 'GROWS'} ${name}: ${growth.toFixed(1)} ${what} each time`)
    }
  }
} finally {
  await app.close()
  rmSync(home, { recursive: true, force: true })
}
