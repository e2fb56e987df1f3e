/*
 * Drives the gallery's icon and emoji pickers in a browser page by keys and clicks, then checks
 * what a user could perceive: the focused label, the options on show and the picks written to the
 * log. Picker data arrive asynchronously, so the tests wait for options before they rely on them.
 * A bare count or focus check reads the page once, without retrying.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

const trigger = (page: Page, name: RegExp) => page.getByRole('button', { name })
const panel = (page: Page) => page.getByRole('dialog')
const log = (page: Page) => page.locator('[data-log]').innerText()
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.getAttribute('aria-label'))

test('finds an icon by typing and gives the focus back with the pick', async () => {
  const page = await openGroup('icon-pickers')
  await trigger(page, /^Desk icon: home/).click()
  await panel(page).getByRole('option').first().waitFor()
  expect(await focused(page)).toBe('Search icons')
  await page.keyboard.type('umbrel')
  // The search answers asynchronously, so Enter must wait for the results; pressed sooner, it
  // could meet the options of the blank query.
  await panel(page).getByRole('group', { name: 'Results' }).waitFor()
  await page.keyboard.press('Enter')
  expect(await panel(page).count()).toBe(0)
  expect(await log(page)).toBe('change umbrella')
  expect(await focused(page)).toBe('Desk icon: umbrella')

  // The same icon again is no change.
  await page.keyboard.press('ArrowDown')
  await panel(page).getByRole('option', { name: 'umbrella' }).first().click()
  expect(await log(page)).toBe('change umbrella')
  await trigger(page, /^Desk icon/).click()
  await panel(page).getByRole('button', { name: 'Remove' }).click()
  expect(await trigger(page, /^Desk icon/).innerText()).toBe('No icon')
})

test('arrow keys cross the sections of the grid, and more icons come as the end nears', async () => {
  const page = await openGroup('icon-pickers')
  const picker = page.locator('[data-state="icons"]')
  await picker.getByRole('option').first().waitFor()
  await picker.getByRole('textbox').focus()
  // Down from `tag` in the second column enters the next section at `briefcase`, and up leads
  // back. Up from the first row returns to the search field, and the last step shows that the grid
  // remembers its cell: it lands on `tag`, not on the first icon.
  const steps = [
    ['ArrowDown', 'label important'],
    ['ArrowRight', 'tag'],
    ['ArrowDown', 'briefcase'],
    ['ArrowUp', 'tag'],
    ['ArrowUp', 'Search icons'],
    ['ArrowDown', 'tag'],
  ] as const
  for (const [key, name] of steps) {
    await page.keyboard.press(key)
    // The key is compared along with the name so that a failure tells which step went wrong.
    expect([key, await focused(page)]).toEqual([key, name])
  }
  expect(await picker.getByRole('option').count()).toBe(180)
  await page.keyboard.press('End')
  // End brings the focus near the end of the 180 options, and the next 180 are added some time
  // later, hence the poll.
  await expect.poll(() => picker.getByRole('option').count()).toBe(360)
  // One option alone stays in the Tab order, even after the grid has grown.
  expect(await picker.locator('[tabindex="0"][role=option]').count()).toBe(1)
})

test('the emoji tab follows the value and shows its categories', async () => {
  const page = await openGroup('icon-pickers', { locale: 'pt-BR' })
  await trigger(page, /^Note icon: /).click()
  // Emoji keep their English names here, while tabs and messages follow the locale.
  await panel(page).getByRole('option', { name: 'herb' }).waitFor()
  await panel(page).getByRole('tab', { name: 'Pesquisar' }).focus()
  await page.keyboard.press('ArrowLeft')
  expect(await focused(page)).toBe('Bandeiras')
  // No Enter was pressed: moving the focus to a tab is enough to show its category, and that one
  // alone.
  expect(await panel(page).getByRole('group').count()).toBe(1)
  await page.keyboard.press('ArrowRight')
  expect(await focused(page)).toBe('Pesquisar')

  await panel(page).getByRole('textbox').fill('no such thing')
  expect(await panel(page).getByRole('status').innerText()).toBe('Nenhum emoji encontrado')
  await panel(page).getByRole('tab', { name: 'Ícones' }).click()
  expect(await focused(page)).toBe('Pesquisar ícones')
  await page.keyboard.press('Escape')
  expect(await focused(page)).toMatch(/^Note icon/)
})

test('picking a marked emoji sends it back in the form that the owner holds', async () => {
  const page = await openGroup('icon-pickers')
  const picker = page.locator('[data-state="emoji picker"]')
  const heart = picker.getByRole('option', { name: 'red heart', exact: true })
  await heart.waitFor()
  expect(await heart.getAttribute('aria-selected')).toBe('true')
  await heart.click()
  // The owner holds the heart without its variation selector. The option is marked all the same,
  // and the pick returns the owner's form, by which the owner can find and remove it.
  expect(await log(page)).toBe('❤')
  expect(await heart.getAttribute('aria-selected')).toBe('false')
  // Nothing is held any more, so this pick sends the picker's own form, with the selector.
  await heart.click()
  expect(await log(page)).toBe('❤, ❤️')
})

test.each(['light', 'dark'] as const)('pickers have no serious finding in %s', async (theme) => {
  const page = await openGroup('icon-pickers', { theme })
  // A few emoji say as much as two thousand, and take a fraction of the time to look through.
  await page.getByRole('textbox', { name: 'Search emoji' }).fill('herb')
  // Waits until the filter has taken effect, or the check would still walk the full list.
  await expect
    .poll(() => page.locator('[data-state="emoji picker"] [role=option]').count())
    .toBeLessThan(20)
  await page.locator('[data-state="icons"] [role=option]').first().waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
  await trigger(page, /^Desk icon/).click()
  await panel(page).getByRole('option').first().waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
})
