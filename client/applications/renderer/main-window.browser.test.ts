/*
 * Drives the main window in a real browser as a person would: its columns, Settings, undo, errors,
 * links and readability. Each test opens a window of its own through `openWindow`, which puts
 * Desks straight into the content store and reloads the page to show them. The small locators
 * after it find things by role and accessible name, so a changed label breaks the tests as surely
 * as changed behaviour. Where the window reacts in its own time, the tests wait or poll before
 * they go on.
 */
import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import { accessibilityFindings } from '@zarvo/ui/gallery/browser'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { deskRow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/** The main window of someone with these Desks beside General. */
async function openWindow(desks = ['Garden']) {
  const account = () => ({ account: person, sync: syncStatus() })
  const opened = await openInterface(account)
  // The page is already open when the Desks are written, and nothing is announced to it, hence the
  // reload that follows.
  save(
    opened.content.store,
    desks.map((title) => ({ type: 'create-work', id: randomUUID(), title })),
  )
  await opened.page.reload()
  await list(opened.page).waitFor()
  // Until it has gone, the start's own screen takes what the pointer does.
  await opened.page.locator('#boot').waitFor({ state: 'detached' })
  return opened
}

/**
 * Without `exact`, Playwright matches part of a name, and 'Desk' would also find 'Desks & Agents'.
 */
const column = (page: Page, name: string) => page.getByRole('complementary', { name, exact: true })
const list = (page: Page) => column(page, 'Desks & Agents')
const deskSidebar = (page: Page) => column(page, 'Desk')
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const settings = (page: Page) => page.getByRole('dialog', { name: 'Settings' })
/**
 * Tells the focused element by its aria-label alone; one without that label gives null.
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.getAttribute('aria-label'))

/** Chooses where the Desk's sidebar stands, as a person does. */
async function place(page: Page, placement: string) {
  // Leaves Settings closed again at the end, so that callers can go on using the window behind the
  // dialog.
  await page.keyboard.press('Control+,')
  await settings(page).getByRole('button', { name: 'Interface' }).click()
  await settings(page).getByLabel('Desk sidebar').click()
  await page.getByRole('option', { name: placement }).click()
  await page.keyboard.press('Escape')
}

test('the left side shows the Desks in one column, in two, or one after the other', async () => {
  const { page } = await openWindow(['Garden', 'Kitchen'])
  // A pair: whether the Desks list is visible, then whether the Desk's own sidebar is.
  const shown = async () => [await list(page).isVisible(), await deskSidebar(page).isVisible()]
  const toggle = button(page, 'Sidebar')
  expect(await shown()).toEqual([true, false])
  await toggle.click()
  expect(await shown()).toEqual([false, false])
  await page.getByLabel('Activity Bar').getByRole('button', { name: 'Desks & Agents' }).click()
  expect(await shown()).toEqual([true, false])

  await place(page, 'Beside the Desks list')
  expect(await shown()).toEqual([true, true])
  // With two columns the button takes away only the Desk's sidebar: [true, true] becomes [true,
  // false].
  await toggle.click()
  expect(await shown()).toEqual([true, false])

  await place(page, 'In place of the Desks list')
  await toggle.click()
  expect(await shown()).toEqual([false, true])
  await button(page, 'Back to Desks').press('Enter')
  expect(await shown()).toEqual([true, false])
  await deskRow(page, 'Kitchen').click()
  // Enter goes to whatever has the focus, so the focus must have reached 'Back to Desks' before
  // the key is pressed below.
  await expect.poll(() => focused(page)).toBe('Back to Desks')
  expect(await shown()).toEqual([false, true])
  await deskSidebar(page).getByText('Kitchen').waitFor()
  await page.keyboard.press('Enter')
  // Going back has to return the focus to the row that was opened, not just to the list.
  const hasFocus = (row: Element) => row === document.activeElement
  await expect.poll(() => deskRow(page, 'Kitchen').evaluate(hasFocus)).toBe(true)
})

test('in a narrow window the list lies over the work until something opens', async () => {
  const { page } = await openWindow()
  const width = async () => (await page.getByRole('main').boundingBox())?.width
  await page.setViewportSize({ width: 400, height: 800 })
  // More than 350 of 400 pixels means that the list lies over the work; beside it, the list would
  // take its width away.
  expect(await width()).toBeGreaterThan(350)
  await deskRow(page, 'Garden').click()
  await list(page).waitFor({ state: 'hidden' })
  await button(page, 'Sidebar').click()
  await list(page).waitFor()
  // The position counts from the corner of `main`. It must be a spot that the list leaves free, as
  // Playwright clicks only where the target itself receives the pointer.
  await page.getByRole('main').click({ position: { x: 340, y: 400 } })
  await list(page).waitFor({ state: 'hidden' })
})

test('a width that was dragged is there after a restart', async () => {
  const { page } = await openWindow()
  const edge = page.getByRole('separator', { name: 'Resize Desks' })
  const { x, y } = (await edge.boundingBox())!
  await page.mouse.move(x + 3, y + 200)
  await page.mouse.down()
  // The pointer goes from x + 3 to x + 63, so the column grows by 60 pixels, from 280 to the 340
  // expected below. The 40 pixels downwards must not matter.
  await page.mouse.move(x + 63, y + 240, { steps: 4 })
  await page.mouse.up()
  await page.reload()
  await list(page).waitFor()
  expect((await list(page).boundingBox())?.width).toBe(340)
})

test('Settings open by their keys, follow the search, and give the focus back', async () => {
  const { page } = await openWindow()
  await page.getByLabel('Search agents and Desks').click()
  // The same keys with Shift must not open Settings.
  await page.keyboard.press('Control+Shift+,')
  expect(await settings(page).count()).toBe(0)
  await page.keyboard.press('Control+,')
  const heading = (name: string) => settings(page).getByRole('heading', { name, level: 1 })
  await heading('General').waitFor()
  expect(await focused(page)).toBe('Search settings')

  await page.keyboard.type('language')
  await heading('Appearance').waitFor()
  // Tab leaves the search field, so that pressing the keys again while Settings are open can be
  // seen to bring the focus back to it.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Control+,')
  expect(await focused(page)).toBe('Search settings')
  await page.keyboard.type(' zebra')
  await settings(page).getByRole('status').waitFor()
  await button(page, 'Clear search').click()
  await heading('Account').waitFor()

  await settings(page).getByRole('button', { name: 'General' }).click()
  await button(page, 'Customize').click()
  await settings(page).getByLabel('Interface text size').click()
  await page.getByRole('option', { name: '16 px' }).click()
  // Reads the variable from the root element's inline style, which is where the chosen size has to
  // arrive.
  const size = () =>
    page.evaluate(() => document.documentElement.style.getPropertyValue('--ed-ui-font-size'))
  expect(await size()).toBe('16px')
  await page.keyboard.press('Escape')
  // The search field had the focus before Settings opened, so closing them must return it there.
  expect(await focused(page)).toBe('Search agents and Desks')
})

test('what others save shows by itself, and what fails shows once', async () => {
  const { page, content, announce } = await openWindow()
  const id = randomUUID()
  await announce(content.saveElsewhere([{ type: 'create-work', id, title: 'Cellar' }]))
  await deskRow(page, 'Cellar').waitFor()

  // The trailing `undefined` is what the script evaluates to. Without it `evaluate` would await
  // the promise and throw here, and the page would have no unhandled rejection to show.
  await page.evaluate('Promise.reject(new Error("The disk is full.")), undefined')
  const errors = page.getByRole('region', { name: 'Errors' })
  // Playwright's `waitFor` throws when a locator matches several elements, so a message shown
  // twice fails here.
  await errors.getByText('The disk is full.').waitFor()
})

test('undo keeps to the text that the person is in', async () => {
  const { page } = await openWindow()
  await deskRow(page, 'Garden').click()
  const text = page.getByLabel('Overview content')
  await text.click()
  await page.keyboard.type('Peas')
  await deskRow(page, 'General').click()
  // Garden's text was the last one changed, but the person is in General now, so this undo must
  // leave 'Peas' alone.
  await page.keyboard.press('Control+z')
  await deskRow(page, 'Garden').click()
  // More than one Desk's text may be in the page under the same label; only the visible one
  // counts.
  expect(await text.filter({ visible: true }).innerText()).toBe('Peas')
  // A click beside the text is none on anything else.
  await page.evaluate('document.activeElement.blur()')
  await page.keyboard.press('Control+z')
  // The emptied text still reads as one line break, not as an empty string.
  await expect.poll(() => text.filter({ visible: true }).innerText()).toBe('\n')
})

test('content that cannot be read is not taken for none', async () => {
  const { page, content } = await openWindow()
  // Content fails with this message until the returned function is called.
  const start = content.stop(
    'A file of Zarvo is damaged and can’t be read. Zarvo keeps it as it is.',
  )
  await page.reload()
  await page.getByRole('main').getByText('A file of Zarvo is damaged').waitFor()
  // Neither sentence for an empty window may appear, as the person would believe that their Desks
  // were gone.
  expect(await page.getByText(/first Desk|No agents or Desks/).count()).toBe(0)
  start()
  await button(page, 'Retry loading').click()
  await deskRow(page, 'Garden').waitFor()
})

test.each(['light', 'dark'])(
  'the window and its Settings can be read by everyone in %s',
  async (theme) => {
    const { page } = await openWindow()
    await page.evaluate((name) => document.documentElement.setAttribute('data-theme', name), theme)
    await page.getByRole('treeitem', { name: 'Garden' }).click()
    await page.getByRole('tab', { name: 'Garden · Overview', selected: true }).waitFor()
    expect(await accessibilityFindings(page)).toEqual([])
    await button(page, 'Servers').click()
    await button(page, 'This device Connected').hover()
    await button(page, 'This device: Connected. Show connection details').click()
    await page.getByText('Technical details').click()
    expect(await accessibilityFindings(page)).toEqual([])
    await button(page, 'Close connection details').click()
    await page.keyboard.press('Control+,')
    for (const name of ['Account', 'General', 'Appearance', 'Interface', 'Keyboard shortcuts']) {
      await settings(page).getByRole('button', { name, exact: true }).click()
      await settings(page).getByRole('heading', { name, level: 1 }).waitFor()
      // The name stands in the comparison so that a failure tells which section it came from.
      expect([name, await accessibilityFindings(page)]).toEqual([name, []])
    }
  },
)

test('a link into Zarvo opens its item, and says so when that can’t be read here', async () => {
  const { page, content } = await openWindow()
  const home = await content.bridge.request({ method: 'home' })
  const { storeId, inboxId } = home as ContentHome
  const open = (link: object) => page.evaluate<void>(`openLink(${JSON.stringify(link)})`)
  // The store is the right one and only the resource is unknown, so the message concerns the item
  // itself.
  await open({ storeId, resourceId: randomUUID() })
  await page.getByText(/^Zarvo can’t open this link/).waitFor()
  await open({ storeId, resourceId: inboxId })
  await page.getByRole('tab', { name: 'General · Overview', selected: true }).waitFor()
})
