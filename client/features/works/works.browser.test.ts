/*
 * Drives the Desks interface in a real page and compares what it shows with the content store
 * behind it. Each test opens its own window through `openWindow`, which puts the Desks into the
 * store and returns once the page has started. From there the tests act by role, label and
 * keyboard, as a person would. Results that arrive after an action are mostly polled or waited
 * for, because the page updates on its own time.
 */
import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import type { AccountAnswer, AccountCommand } from '@zarvo/contracts/daemon/account'
import type { ContentList } from '@zarvo/content-domain/answers'
import { accessibilityFindings } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { deskRow, mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/** The main window of someone with these Desks beside General, over a cloud that can be searched. */
async function openWindow(desks: string[] = []) {
  // Reads `opened`, which is assigned only further down. That works because the store is touched
  // only for a search, and no search is made before the window is open; any other command gets a
  // plain sync status.
  const answer = ({ type, sync }: AccountCommand & { sync?: { type: string } }): AccountAnswer => {
    const isSearch = type === 'sync' && sync?.type === 'search'
    const hits = isSearch ? opened.content.store.search(sync as never, {}) : undefined
    return { account: person, sync: syncStatus(hits && { searched: { hits } }) }
  }
  const opened = await openInterface(answer as Parameters<typeof openInterface>[0])
  const { page, content } = opened
  // Saves at most 250 commands at a time, so five hundred Desks go in as two batches.
  for (let from = 0; from < desks.length; from += 250) {
    const some = desks.slice(from, from + 250)
    save(
      content.store,
      some.map((title) => ({ type: 'create-work', id: randomUUID(), title })),
    )
  }
  // The Desks went straight into the store after the page had opened, so the page is loaded again
  // to start out with them.
  if (desks.length > 0) await page.reload()
  await mainWindow(page).waitFor()
  // The main window can be there while the boot screen still is, so both are waited for before a
  // test may click or type.
  await page.locator('#boot').waitFor({ state: 'detached' })
  return opened
}

/**
 * Names are matched exactly, since Playwright otherwise accepts any name that contains the text,
 * in either case.
 */
const menuItem = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const home = (page: Page) => page.getByRole('region', { name: 'Home' })

/**
 * Goes through the context menu of the Desk's row, so the row has to be drawn.
 */
async function choose(page: Page, desk: string, item: string) {
  await deskRow(page, desk).click({ button: 'right' })
  await menuItem(page, item).click()
}

/**
 * Leaves the settings closed again, so that a test can go on in the main window.
 */
async function placeSidebar(page: Page, placement: string) {
  await page.keyboard.press('Control+,')
  await button(page, 'Interface').click()
  await page.getByLabel('Desk sidebar').click()
  await page.getByRole('option', { name: placement }).click()
  await page.keyboard.press('Escape')
}

test('from Home a new person comes to a first Desk and a first note, and finds both again', async () => {
  const { page } = await openWindow()
  await home(page)
    .getByRole('heading', { name: /^Good \w+, Ada$/ })
    .waitFor()
  // Nothing is clicked before this, so it works only while Home puts the focus in the field for a
  // new Desk by itself.
  await page.keyboard.type('Garden')
  await page.keyboard.press('Enter')
  const overview = page.getByLabel('Overview content')
  // Enter has to make the Desk and also move the focus into its Overview.
  await expect.poll(() => overview.evaluate((text) => text === document.activeElement)).toBe(true)
  await button(page, 'New note').click()
  await page.getByRole('tab', { name: 'Untitled', selected: true }).waitFor()
  // The new note takes the typing as its title without a click, and the tree then lists it by that
  // title.
  await page.keyboard.type('Beds')
  await page.keyboard.press('Enter')
  await mainWindow(page).getByRole('treeitem', { name: 'Beds' }).waitFor()

  await page.getByLabel('Activity Bar').getByRole('button', { name: 'Desks & Agents' }).click()
  const recent = home(page).getByRole('tree', { name: 'Recent' })
  await recent.getByRole('treeitem', { name: 'Beds' }).waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
  await home(page).getByRole('tree', { name: 'Desks & Agents' }).getByText('Garden').click()
  await page.getByRole('tab', { name: 'Garden · Overview', selected: true }).waitFor()
})

test('a Desk is pinned, named and put away, and comes back from the archive and the trash', async () => {
  const { page } = await openWindow(['Garden', 'Kitchen', 'Cellar'])
  // The labels of the rows in document order, so comparing them checks the sorting as well as the
  // presence of Desks.
  const names = () =>
    mainWindow(page)
      .locator('[data-work-id]')
      .evaluateAll((rows) => rows.map(({ ariaLabel }) => ariaLabel))
  /** Rows keep it where they move to. */
  const focused = () => page.evaluate(() => document.activeElement?.ariaLabel)
  // A pinned Desk goes to the front; the others stay in alphabetical order, with General last.
  await choose(page, 'Kitchen', 'Pin')
  await expect.poll(names).toEqual(['Kitchen', 'Cellar', 'Garden', 'General'])
  await expect.poll(focused).toBe('Kitchen')
  await deskRow(page, 'Garden').focus()
  await page.keyboard.press('F2')
  // F2 selects the whole name, so what is typed next replaces it instead of being added to it.
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('Garden')
  await page.keyboard.type('Allotment')
  await page.keyboard.press('Enter')
  // The new name sorts before Cellar, so the row moves up, and the focus has to move with it.
  await expect.poll(names).toEqual(['Kitchen', 'Allotment', 'Cellar', 'General'])
  await expect.poll(focused).toBe('Allotment')
  // The chosen Desk stays in sight, so another one is put away.
  await choose(page, 'Cellar', 'Archive')
  await expect.poll(names).toEqual(['Kitchen', 'Allotment', 'General'])
  // The focused row is gone, so the focus passes to the one that followed it.
  await expect.poll(focused).toBe('General')
  const tabs = () => page.getByRole('tab').allInnerTexts()
  await deskRow(page, 'Kitchen').click()
  await button(page, 'New in Kitchen').click()
  await menuItem(page, 'New note').click()
  await expect.poll(tabs).toEqual(['Kitchen · Overview', 'Untitled'])
  await choose(page, 'Kitchen', 'Delete Desk')
  // The menu entry and the confirming button share a name, so the button is looked up inside the
  // dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete Desk' }).click()
  await expect.poll(names).toEqual(['Allotment', 'General'])
  // Both tabs belonged to the deleted Desk and close with it.
  await expect.poll(tabs).toEqual([])

  await page.keyboard.press('Control+,')
  await button(page, 'Archive & trash').click()
  // Unarchive brings back Cellar and Restore brings back Kitchen.
  await button(page, 'Unarchive').click()
  await button(page, 'Restore').click()
  await page.getByText('Trash is empty').waitFor()
  await page.keyboard.press('Escape')
  // Kitchen is first again, so its pin has outlasted the time in the trash.
  await expect.poll(names).toEqual(['Kitchen', 'Allotment', 'Cellar', 'General'])
  // What it holds is listed again, since it was open there before.
  await mainWindow(page).getByRole('treeitem', { name: 'Untitled' }).click()
  await expect.poll(tabs).toEqual(['Untitled'])
})

test('what is made from Home gets its name where the person sees it', async () => {
  const { page } = await openWindow(['Garden', 'Kitchen'])
  await deskRow(page, 'Garden').click()
  await button(page, 'New note').click()
  await page.getByRole('tab', { name: 'Untitled', selected: true }).waitFor()
  // Makes a canvas in Garden from Home and waits until a focused name field holds the expected
  // name; Enter then accepts it.
  async function makeCanvas(name: string) {
    await page.getByLabel('Activity Bar').getByRole('button', { name: 'Desks & Agents' }).click()
    await home(page).getByRole('button', { name: 'Recent' }).hover()
    await home(page).getByRole('button', { name: 'New in Garden' }).click()
    await menuItem(page, 'New canvas page').click()
    await page.locator('[aria-label="Name"]:focus').getByText(name).waitFor()
    await page.keyboard.press('Enter')
  }
  // Garden does not match this search, yet the name field of a canvas made in it must still
  // appear.
  await page.getByLabel('Search agents and Desks').fill('kitchen')
  await makeCanvas('Page 1')

  // Now the Desk's sidebar and the list share one place, so the name has to appear after coming
  // from the list. The second canvas in Garden is counted on to Page 2.
  await placeSidebar(page, 'In place of the Desks list')
  await button(page, 'Back to Desks').click()
  await makeCanvas('Page 2')
})

test('a new Desk comes with its Overview and its files, or says why it does not', async () => {
  const { page, content } = await openWindow(['Garden'])
  await button(page, 'New Desk').first().click()
  const dialog = page.getByRole('dialog', { name: 'New Desk' })
  await dialog.getByLabel('Desk title').fill('Kitchen')
  await dialog.getByLabel('Overview content').fill('Oven first')
  // A file in memory whose content is its own name.
  const file = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(name) })
  await dialog.locator('input[type=file]').setInputFiles(['a.txt', 'b.txt', 'c.txt'].map(file))
  // Taken out before the Desk is made, so only a.txt and c.txt may be in the tree at the end.
  await dialog.getByRole('button', { name: 'Remove b.txt' }).click()
  await page.keyboard.press('Control+Enter')
  await dialog.waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: 'Kitchen · Overview', selected: true }).waitFor()
  await page.getByText('Oven first').waitFor()
  // The person goes on writing there.
  await page.locator('[aria-label="Overview content"]:focus').waitFor()
  const tree = mainWindow(page).getByRole('tree', { name: 'Notes & Files' })
  expect(await tree.getByRole('treeitem').allInnerTexts()).toEqual(['a.txt', 'c.txt'])
  expect(content.store.sequence).toBeGreaterThan(0)
})

test('a new Desk whose answer was lost is made once, and opens when that is known', async () => {
  const { page, content } = await openWindow(['Garden'])
  const before = content.store.sequence
  await button(page, 'New Desk').first().click()
  const dialog = page.getByRole('dialog', { name: 'New Desk' })
  await dialog.getByLabel('Desk title').fill('Kitchen')
  // The first attempt reaches the store but its answer is lost; the hold then keeps the repeated
  // attempt open until `release` is called.
  content.lose('apply', 'The service is away.')
  const release = content.hold('apply')
  await page.keyboard.press('Control+Enter')
  await dialog.getByRole('form').getByText('Your change is kept on this device').waitFor()
  await page.keyboard.press('Control+Enter')
  // While the repeat is under way it cannot be sent again, but the dialog can still be closed.
  expect(await dialog.getByRole('button', { name: 'Create Desk' }).isDisabled()).toBe(true)
  expect(await dialog.getByRole('button', { name: 'Close' }).isEnabled()).toBe(true)
  // One step only: the lost attempt did make the Desk.
  expect(content.store.sequence).toBe(before + 1)
  // Typed after the Desk was stored as Kitchen, so the new title needs a change of its own, which
  // is the second step counted at the end.
  await dialog.getByLabel('Desk title').fill('Pantry')
  release()
  await dialog.waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: 'Pantry · Overview', selected: true }).waitFor()
  await expect.poll(() => content.store.sequence).toBe(before + 2)
})

test('the Desk’s sidebar switches to another Desk that is typed, and makes things in it', async () => {
  const { page } = await openWindow(['Garden', 'Kitchen'])
  await placeSidebar(page, 'Beside the Desks list')

  await button(page, 'Choose a Desk').click()
  // The chooser takes the typing at once, and Enter picks the Desk that matches.
  await page.keyboard.type('kit')
  await page.keyboard.press('Enter')
  const sidebar = page.getByRole('complementary', { name: 'Desk', exact: true })
  await sidebar.getByRole('button', { name: 'Kitchen', exact: true }).waitFor()
  await sidebar.getByRole('button', { name: 'New in Kitchen' }).click()
  await menuItem(page, 'New folder').click()
  await sidebar.getByRole('treeitem', { name: 'Untitled' }).waitFor()
  // A choice in the list has to carry the sidebar along to that Desk.
  await deskRow(page, 'Garden').click()
  await sidebar.getByRole('button', { name: 'Garden', exact: true }).waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
})

test('the list of Desks is as long at its end, where all are open, as at its beginning', async () => {
  const { page, content } = await openWindow(Array.from({ length: 90 }, (_, n) => `Desk ${n}`))
  const { storeId } = content.store.identity
  const listed = await content.bridge.request({ method: 'list', storeId, parentId: null })
  // Leaves out Desk 0 to Desk 29. General has no number, so the comparison is with NaN and false,
  // and the negation keeps it; writing `>= 30` instead would drop it.
  const later = (listed as ContentList).resources.filter(
    ({ title }) => !(Number(title.slice('Desk '.length)) < 30),
  )
  // The key and value under which the page remembers open cards, written before the reload so that
  // it starts with them open.
  const open = [`work-cards-open:${storeId}`, JSON.stringify(later.map(({ id }) => id))]
  // The value is JSON already; the outer stringify quotes it again, so that it arrives in
  // localStorage as a string.
  await page.evaluate(`localStorage.setItem(...${JSON.stringify(open)})`)
  await page.reload()
  // Each open card adds its button, so this many show that the stored list was taken up.
  await expect.poll(() => button(page, 'New note').count()).toBeGreaterThan(30)
  /** The list's length once it has followed a scroll. */
  const heightAfter = (distance: number) =>
    page.locator('.work-cards-area').evaluate(async (area, top) => {
      area.scrollTop += top
      // Two frames give the list time to react to the scroll and lay itself out again.
      for (const _ of [1, 2]) await new Promise(requestAnimationFrame)
      return area.scrollHeight
    }, distance)
  const before = await heightAfter(0)
  // General is last, so clicking it scrolls to the end, and Desk 0 then leaves the document.
  await deskRow(page, 'General').click()
  await expect.poll(() => deskRow(page, 'Desk 0').count()).toBe(0)
  // Scrolling up from the end draws open cards that were out of sight; the total height must not
  // shift as they come in.
  expect(await heightAfter(-300)).toBe(before)
})

test('of five hundred Desks those in sight are drawn, and any is found by its name', async () => {
  const { page } = await openWindow(Array.from({ length: 500 }, (_, n) => `Desk ${n}`))
  const rows = mainWindow(page).locator('[data-work-id]')
  // Only part of the 501 rows may be in the document at once.
  expect(await rows.count()).toBeLessThan(120)
  await deskRow(page, 'Desk 0').focus()
  // General is not drawn yet, so End has to scroll there as well as move the focus.
  await page.keyboard.press('End')
  await expect.poll(() => deskRow(page, 'General').isVisible()).toBe(true)
  await page.getByLabel('Search agents and Desks').fill('desk 499')
  await expect.poll(() => rows.count()).toBe(1)
  await deskRow(page, 'Desk 499').click()
  await page.getByRole('tab', { name: 'Desk 499 · Overview', selected: true }).waitFor()
  await page.getByLabel('Search agents and Desks').fill('')
  // With the search cleared, the chosen Desk has to be drawn and open, though it lies far down the
  // list.
  await expect.poll(() => deskRow(page, 'Desk 499').getAttribute('aria-expanded')).toBe('true')
})
