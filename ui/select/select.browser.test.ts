/*
 * Operates the gallery's selects by keyboard, pointer and touch, and checks focus, chosen values
 * and which layers are open. Triggers, the list and the log are found through small helpers shared
 * by the tests. Focus moves some time after a list opens, so tests poll for it before they press
 * the next key; a key sent too early could reach the trigger instead of the list.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup, untilStill } from '../gallery/browser.ts'

const select = (page: Page, name: string) => page.getByRole('combobox', { name, exact: true })
const list = (page: Page) => page.getByRole('listbox')
const log = (page: Page) => page.getByTestId('log').innerText()
/**
 * Names the focused element: an option by its data-label, a trigger, which has none, by its
 * aria-label.
 */
const focused = (page: Page) =>
  page.evaluate(
    () => document.activeElement?.getAttribute('data-label') ?? document.activeElement?.ariaLabel,
  )

test('keys open the list on the choice, walk it and choose; the focus comes back', async () => {
  const page = await openGroup('selects')
  await select(page, 'Fruit').focus()
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => focused(page)).toBe('Apple')
  // The walk stops at both ends and does not wrap: ArrowUp stays on Apple, ArrowDown on Banana.
  for (const [key, expected] of [
    ['ArrowUp', 'Apple'],
    ['End', 'Banana'],
    ['ArrowDown', 'Banana'],
    ['Home', 'Apple'],
    ['ArrowDown', 'Avocado'],
  ] as const) {
    await page.keyboard.press(key)
    // The key is part of the comparison so that a failure tells which step went wrong.
    expect([key, await focused(page)]).toEqual([key, expected])
  }
  await page.keyboard.press('Enter')
  expect([await select(page, 'Fruit').innerText(), await log(page)]).toEqual([
    'Avocado',
    'change Avocado',
  ])
  expect(await focused(page)).toBe('Fruit')

  // The same choice again is no change, and Tab goes on from the trigger.
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => focused(page)).toBe('Avocado')
  await page.keyboard.press(' ')
  expect(await log(page)).toBe('change Avocado')
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => focused(page)).toBe('Avocado')
  await page.keyboard.press('Tab')
  expect([await list(page).count(), await focused(page)]).toEqual([0, 'City'])
})

test('typing finds options, around the list and by any word, but none that is disabled', async () => {
  const page = await openGroup('selects')
  await select(page, 'Fruit').click()
  await expect.poll(() => focused(page)).toBe('Apple')
  // The same letter again moves on to the next match instead of searching for "aa": from Apple to
  // Avocado and round to Apple.
  for (const expected of ['Avocado', 'Apple']) {
    await page.keyboard.press('a')
    expect(await focused(page)).toBe(expected)
  }
  // The pause lets the typed letters expire; otherwise "ba" would be added to the earlier ones.
  await page.waitForTimeout(1050)
  await page.keyboard.type('ba')
  expect(await focused(page)).toBe('Banana')
  await page.keyboard.press('Escape')

  await select(page, 'City').click()
  await expect.poll(() => focused(page)).toBe('São Paulo')
  await page.keyboard.type('york')
  expect(await focused(page)).toBe('New York')
  await page.waitForTimeout(1050)
  // Oslo is disabled, so its letter leaves the focus on New York.
  await page.keyboard.press('o')
  expect(await focused(page)).toBe('New York')
  // Forced, since Playwright would otherwise wait for the option to become enabled. The press must
  // neither choose it nor close the list.
  await list(page).getByText('Oslo').click({ force: true })
  expect(await list(page).isVisible()).toBe(true)
  expect(await list(page).getByRole('group').count()).toBe(3)
})

test('a press outside closes the list; the trigger opens and closes it', async () => {
  const page = await openGroup('selects')
  expect(await select(page, 'City').getAttribute('title')).toBe('Where it is')
  await select(page, 'City').click()
  await list(page).waitFor()
  await select(page, 'City').click()
  expect([await list(page).count(), await focused(page)]).toEqual([0, 'City'])
  await select(page, 'City').click()
  await list(page).waitFor()
  await page.locator('h1').click()
  expect(await list(page).count()).toBe(0)
  await select(page, 'Off').click({ force: true })
  expect(await list(page).count()).toBe(0)
})

test('a form that needs a choice is not submitted without one', async () => {
  const page = await openGroup('selects')
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  // The refused submission moves the focus to the empty select, which is why the next ArrowDown
  // opens it without a click.
  expect([await log(page), await focused(page)]).toEqual(['', 'Required stage'])
  await page.keyboard.press('ArrowDown')
  // With nothing chosen there is no option to start on, so the list itself takes the focus and the
  // next ArrowDown enters it.
  await expect.poll(() => page.evaluate(() => document.activeElement?.role)).toBe('listbox')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await save.click()
  expect(await log(page)).toBe('submit')
})

test('in a dialog the list is reachable, and Escape closes one layer at a time', async () => {
  const page = await openGroup('selects')
  await page.getByRole('button', { name: 'Open dialog' }).click()
  await select(page, 'Fruit inside').click()
  await list(page).getByText('Banana').click()
  expect(await select(page, 'Fruit inside').innerText()).toBe('Banana')
  // This works only if choosing Banana gave the focus back to the trigger inside the dialog.
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => focused(page)).toBe('Banana')
  await page.keyboard.press('Escape')
  // The first Escape takes the list alone; the dialog is still there for the second.
  expect([await list(page).count(), await page.getByRole('dialog').count()]).toEqual([0, 1])
  await page.keyboard.press('Escape')
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('on a phone the list is a sheet as wide as the screen', async () => {
  const page = await openGroup('selects', { sheets: true, height: 800 })
  await select(page, 'Hour').tap()
  await list(page).waitFor()
  // The sheet's box is measured only once it has stopped moving.
  await untilStill(page)
  expect(await list(page).boundingBox()).toMatchObject({ x: 0, width: 390 })
  await list(page).getByText('10:00').tap()
  await expect.poll(() => select(page, 'Hour').innerText()).toBe('10:00')
})

test.each(['light', 'dark'] as const)(
  'an open list has no serious finding in %s',
  async (theme) => {
    const page = await openGroup('selects', { theme })
    await select(page, 'City').click()
    await list(page).waitFor()
    expect(await accessibilityFindings(page)).toEqual([])
  },
)
