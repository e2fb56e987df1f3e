/*
 * Drives the gallery's `docks` group in a real browser, for what needs real layout, focus, frames
 * and pointer input. Each test opens the page anew and acts by mouse and keyboard, finding things
 * by role and label. Results are read from the page: the titles in each strip, the text of the
 * log, the focused element and the values of fields.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

const tab = (page: Page, name: string) => page.getByRole('tab', { name })
const log = (page: Page) => page.locator('[data-log]').innerText()
/**
 * One string for each group in page order, its titles joined by commas, so a single comparison
 * shows both the grouping and the order.
 */
const strips = (page: Page) =>
  page
    .locator('.editor-dock-strip')
    .evaluateAll((all) =>
      all.map((strip) =>
        [...strip.querySelectorAll('.editor-tab-title')]
          .map((title) => title.textContent)
          .join(', '),
      ),
    )

/** Carries a tab to a place in the page, as a hand does. */
async function carry(page: Page, name: string, to: { x: number; y: number }) {
  // The mouse button is still down when this returns. The caller ends the carry with `mouse.up()`,
  // or presses Escape first to call it off.
  const { x, y } = (await tab(page, name).boundingBox())!
  await page.mouse.move(x + 10, y + 10)
  await page.mouse.down()
  // A short move comes before the long one, and both go in steps so that the page gets several
  // move events, as from a hand.
  await page.mouse.move(x + 18, y + 12, { steps: 3 })
  await page.mouse.move(to.x, to.y, { steps: 4 })
}

const dockBox = async (page: Page) =>
  (await page.getByRole('region', { name: 'Open tabs' }).boundingBox())!

// Text in a field, a scroll position and text inside a frame are all state that lives in the
// page's elements. A frame that is taken out and put in elsewhere loads again and loses what was
// typed, so these values survive just when contents keep their place in the page while the tabs
// are moved around them.
test('contents stay as they are while their tabs move, hide and fill the dock', async () => {
  const page = await openGroup('docks')
  const { x, y, width, height } = await dockBox(page)
  const field = page.getByLabel('Text of Plans and prices')
  await field.fill('written')
  const scroller = page.locator('.gallery-dock-page', { has: field })
  await scroller.evaluate((element) => (element.scrollTop = 300))
  const frame = page.frameLocator('iframe').getByLabel('In the frame')
  await frame.fill('in the frame')

  // To the lower right group, then below it, and away from the front by turns.
  await carry(page, 'Plans and prices', { x: x + width - 60, y: y + height - 90 })
  await page.mouse.up()
  expect(await strips(page)).toHaveLength(4)
  await carry(page, 'A page of its own', { x: x + 120, y: y + 120 })
  await page.mouse.up()
  await tab(page, 'Home').click()
  await page.getByRole('button', { name: 'Maximize group' }).first().click()
  // While one group is maximized, the strips of the others are gone from the page and not merely
  // covered.
  expect(await strips(page)).toHaveLength(1)
  await page.getByRole('button', { name: 'Restore layout' }).click()
  await tab(page, 'A page of its own').click()

  expect(await field.inputValue()).toBe('written')
  expect(await scroller.evaluate((element) => element.scrollTop)).toBe(300)
  expect(await frame.inputValue()).toBe('in the frame')
})

// The dock is made narrower than what it holds and then scrolled by script. A browser limits
// `scrollLeft` to the room there is to scroll, so reading 0 instead of 40 shows there is none.
test('contents in the back that are larger than the dock let nothing scroll it', async () => {
  const page = await openGroup('docks')
  const dock = page.getByRole('region', { name: 'Open tabs' })
  await tab(page, 'A page of its own').click()
  await dock.evaluate((element) => {
    element.style.width = '300px'
    element.scrollLeft = 40
  })
  expect(await dock.evaluate((element) => element.scrollLeft)).toBe(0)
})

test('a tab is put between others, and Escape leaves it where it is', async () => {
  const page = await openGroup('docks')
  const { x, y } = (await tab(page, 'deploy logs').boundingBox())!
  // Two pixels inside the left edge of a tab means before that tab.
  await carry(page, 'Launch map', { x: x + 2, y: y + 5 })
  // Escape comes while the button is down, so the release after it must not drop anything.
  await page.keyboard.press('Escape')
  await page.mouse.up()
  expect((await strips(page))[1]).toBe('deploy logs')
  await carry(page, 'Launch map', { x: x + 2, y: y + 5 })
  await page.mouse.up()
  expect((await strips(page))[1]).toBe('Launch map, deploy logs')
  // Covers both carries: had the cancelled one arranged anything, there would be a second
  // `arrange`.
  expect(await log(page)).toBe('activate map, arrange')
})

test('the group with the focus is the active one, frames included', async () => {
  const page = await openGroup('docks')
  const active = () => page.locator('.editor-dock-strip[data-active]').innerText()
  await page.getByLabel('Text of deploy logs').click()
  expect(await active()).toBe('deploy logs')
  await page.frameLocator('iframe').getByLabel('In the frame').click()
  // Polled, since focus that goes into a frame may be noticed a moment after the click.
  await expect.poll(active).toBe('A page of its own')
  // Coming back to a tab goes on where one was.
  await tab(page, 'deploy logs').click()
  await page.keyboard.type('tail')
  const { x, y } = (await tab(page, 'Home').boundingBox())!
  await carry(page, 'deploy logs', { x: x + 2, y: y + 5 })
  await page.mouse.up()
  // Typed without another click: `tailing` comes out just if focus and caret both survive the move
  // to the other group.
  await page.keyboard.type('ing')
  expect(await page.getByLabel('Text of deploy logs').inputValue()).toBe('tailing')
})

test('a text that is put away lets go of the caret, and has it again when it comes back', async () => {
  const page = await openGroup('docks')
  await tab(page, 'Plans and prices').click()
  await page.getByLabel('Text of Plans and prices').click()
  await page.keyboard.type('tail')
  // Puts the caret before `tail`, a place it would hardly be in by chance. Typing `re` after the
  // return gives `retail` if that place was kept, and `tailre` if the caret went to the end.
  await page.keyboard.press('Home')
  await tab(page, 'Home').click()
  expect(await page.evaluate(() => getSelection()?.type)).toBe('None')
  await tab(page, 'Plans and prices').click()
  await page.keyboard.type('re')
  expect(await page.getByLabel('Text of Plans and prices').inputValue()).toBe('retail')
})

test('keys walk through the tabs of a group, and its menu closes them', async () => {
  const page = await openGroup('docks')
  const focused = () => page.evaluate(() => document.activeElement?.textContent?.trim())
  await tab(page, 'Home').click()
  // Home is the first tab, so the left arrow wraps round to the last one and the right arrow wraps
  // back.
  for (const [key, title] of [
    ['ArrowLeft', 'What customers told us in the first interviews of the year'],
    ['ArrowRight', 'Home'],
    ['End', 'What customers told us in the first interviews of the year'],
    ['Home', 'Home'],
  ] as const) {
    await page.keyboard.press(key)
    await expect.poll(focused, { message: key }).toBe(title)
  }
  // Enter goes from the tab into its panel, and Control+F6 further down leads from the content
  // back to the tab.
  await page.keyboard.press('Enter')
  expect(await page.evaluate(() => document.activeElement?.role)).toBe('tabpanel')
  await page.getByLabel('Text of Home').focus()
  await page.keyboard.press('Control+F6')
  expect(await focused()).toBe('Home')
  await tab(page, 'Home').focus()
  await page.keyboard.press('Shift+F10')
  await page.getByRole('menuitem', { name: 'Close to the Right' }).click()
  expect(await log(page)).toContain('close prices map long')
  await tab(page, 'Home').click({ button: 'right' })
  const menu = page.getByRole('menu', { name: 'Tab actions' })
  // Home is now alone in its group, so the entries that need a neighbour are disabled.
  expect(await menu.locator(':disabled').allInnerTexts()).toEqual([
    'Close Others',
    'Close to the Right',
    'Close to the Left',
  ])
  // Without `exact`, `Close` would also match the longer entries that contain it.
  await menu.getByText('Close', { exact: true }).click()
  // Closing its last tab removes the group, so focus has to land on a tab of another one.
  await expect.poll(focused).toBe('A page of its own')
})

test.each(['light', 'dark'] as const)('docks have no serious finding in %s', async (theme) => {
  const page = await openGroup('docks', { theme })
  expect(await accessibilityFindings(page)).toEqual([])
})
