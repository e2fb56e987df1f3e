/*
 * Drives the gallery's connections with keyboard and pointer, and reads what they report from a
 * text log on the page. Each test opens the gallery anew. The tests cover the handles that shape a
 * route, the editing of labels, what remains when the canvas is locked or hidden, and the size of
 * the handles when zoomed.
 */
import { openGroup } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

const canvas = (page: Page) => page.locator('[data-state="a canvas"]')
const focused = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel)

/** What was reported since the last look. */
function reader(page: Page) {
  // The log only grows, so the length read last marks where the news begins; the comma that joins
  // it to the older text is cut off. Each call uses up what it returns.
  let seen = 0
  return async () => {
    const text = await page.getByTestId('log').innerText()
    const news = text.slice(seen).replace(/^, /, '')
    seen = text.length
    return news
  }
}

test('a connection is bent, straightened and reconnected by its handles', async () => {
  const page = await openGroup('board-connections')
  const news = reader(page)
  const handle = (name: string) => canvas(page).getByRole('button', { name, exact: true })

  await handle('Routing point 1').focus()
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Shift+ArrowDown')
  // With Shift the point goes 40 down, from 250 to 290; a plain arrow key further on moves it by
  // 8, from 262 to 254.
  expect(await news()).toBe('move 292 250 0 false, move 292 290 0 false')

  // Further keys move the new point instead of making more.
  await handle('Add routing point 2').focus()
  await page.keyboard.press('ArrowUp')
  // The focus passes from the adding handle to the point it made, and the next key has to wait for
  // that.
  await expect.poll(() => focused(page)).toBe('Routing point 2')
  await page.keyboard.press('ArrowUp')
  expect(await news()).toBe('move 366 262 1 true, move 366 254 1 false')

  await page.keyboard.press('Backspace')
  await expect.poll(() => focused(page)).toBe('Routing point 1')
  await handle('Routing point 1').dblclick()
  // Both presses of the double click report a grab before the point is removed.
  expect(await news()).toBe('remove 1, grab two 0 false, grab two 0 false, remove 0')
  expect(await handle('Reset connection route').count()).toBe(0)

  await handle('Reconnect connection target').dispatchEvent('pointerdown')
  await handle('Add routing point 1').dispatchEvent('pointerdown')
  // The last value tells a point that is yet to be made (`true`) from an existing one (`false`, as
  // above).
  expect(await news()).toBe('reconnect two to, grab two 0 true')

  await handle('Add routing point 1').focus()
  // Each round inserts a point at the front and the focus moves to it. With sixteen points no
  // handle for adding is left, until the reset takes them all away.
  for (let count = 0; count < 16; count++) {
    await handle('Add routing point 1').press('ArrowRight')
    await expect.poll(() => focused(page)).toBe('Routing point 1')
  }
  expect(await canvas(page).getByRole('button', { name: 'Add routing' }).count()).toBe(0)
  await handle('Reset connection route').click()
  expect(await handle('Add routing point 1').count()).toBe(1)
})

test('labels are edited in place and nothing is edited on a locked canvas', async () => {
  const page = await openGroup('board-connections')
  const news = reader(page)
  // Locators are looked up anew at each use, so this one finds the label only while the connection
  // has no name of its own.
  const label = canvas(page).getByRole('button', { name: 'Edit Connection' })
  const field = canvas(page).getByRole('textbox', { name: 'Edit connection label' })

  await label.press('F2')
  await page.keyboard.type('  costs ')
  await page.keyboard.press('Enter')
  // The spaces typed around the name are dropped.
  expect(await news()).toBe('select two, edit two, rename two “costs”')
  await canvas(page).getByRole('button', { name: 'Edit costs' }).dblclick()
  await page.keyboard.type('nothing')
  await page.keyboard.press('Escape')
  expect(await field.count()).toBe(0)
  // Escape leaves the field without a rename in the log.
  expect(await news()).toBe('select two, select two, select two, edit two')
  await canvas(page).getByRole('button', { name: 'Edit costs' }).press('F2')
  await page.keyboard.press('Delete')
  // Moving the focus elsewhere also commits; the emptied label then shows the general word again.
  await canvas(page).getByRole('button', { name: 'Lock' }).focus()
  expect(await news()).toBe('select two, edit two, rename two “”')
  expect(await label.innerText()).toBe('Connection')

  await page.getByRole('button', { name: 'Lock' }).click()
  // The pattern leaves out the first letter to match both “Routing point” and “Add routing point”.
  expect(
    await canvas(page)
      .getByRole('button', { name: /outing point/ })
      .count(),
  ).toBe(0)
  expect(await canvas(page).getByRole('button', { name: 'Delete connection' }).isDisabled()).toBe(
    true,
  )
  await canvas(page)
    .getByRole('button', { name: /^becomes/ })
    .press('Enter')
  await canvas(page)
    .getByRole('button', { name: /^Edit becomes/ })
    .press('F2')
  // A locked connection can still be selected, but F2 starts no editing.
  expect(await news()).toBe('select one')

  await page.getByRole('button', { name: 'Hide' }).click()
  const layer = canvas(page).getByRole('group', { name: 'Screen flow connections' })
  expect(await layer.getByRole('button').count()).toBe(0)
  expect(await layer.locator('.connection-preview').isVisible()).toBe(true)
})

test('handles keep their size on the screen', async () => {
  const page = await openGroup('board-connections')
  const sizes = () =>
    canvas(page)
      .locator('.connection-handle, .connection-actions')
      .evaluateAll((all) => all.map((each) => Math.round(each.getBoundingClientRect().width)))
  const before = await sizes()
  expect(before).toContain(16)
  await page.getByRole('button', { name: 'Zoom' }).click()
  expect(await sizes()).toEqual(before)
})
