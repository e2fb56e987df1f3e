/*
 * Renames labels in a real browser, by keyboard and by mouse, and checks what is selected at the
 * start and which events are logged. The second test reads one growing log, so its steps depend on
 * their order.
 */
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

test.each([
  ['label 1', 'report.final'],
  ['label 2', '.env'],
  ['label 3', 'Garden plan'],
])('%s starts with "%s" selected', async (state, selected) => {
  const page = await openGroup('labels')
  await page.locator(`[data-state="${state}"] [tabindex]`).focus()
  await page.keyboard.press('F2')
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe(selected)
})

test('a rename is told once, and a cancelled one only as such', async () => {
  const page = await openGroup('labels')
  const row = page.locator('[data-state="label 3"] [tabindex]').first()
  const field = page.getByRole('textbox', { name: 'Name' })
  const log = () => page.getByTestId('log').innerText()
  await row.focus()
  await page.keyboard.press('F2')
  await expect.poll(() => page.evaluate(() => getSelection()?.toString())).toBe('Garden plan')
  // Replaces the selected name, hence "input O" first. The wait above makes sure that the
  // selection is there.
  await page.keyboard.type('Ox')
  await page.keyboard.press('Enter')
  expect(await log()).toBe('input O, input Ox, rename Ox')
  expect(await row.evaluate((element) => element === document.activeElement)).toBe(true)

  await page.keyboard.press('F2')
  await expect.poll(() => field.count()).toBe(1)
  await page.keyboard.press('Escape')
  // Leaving after Escape must not add a rename to the cancel.
  await page.locator('h1').click()
  expect(await log()).toBe('input O, input Ox, rename Ox, cancel')

  await row.dblclick()
  await expect.poll(() => field.count()).toBe(1)
  // Nothing was typed this time, yet leaving the field logs a rename with the text it held.
  await page.locator('h1').click()
  expect(await log()).toBe('input O, input Ox, rename Ox, cancel, rename Ox')
})
