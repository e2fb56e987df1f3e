/*
 * Drives the comboboxes of the gallery in a real browser by keyboard, mouse and touch. The helpers
 * find a field, its open list and the highlighted option, and read the values that the page prints
 * as JSON. Most tests compare two things that can differ while someone types: the value that the
 * owner holds and the text in the field. Each test opens the page anew and so starts from the same
 * values.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

/**
 * The name must match exactly, or Project would also find Remote project.
 */
const field = (page: Page, name: string) => page.getByRole('combobox', { name, exact: true })
const list = (page: Page) => page.getByRole('listbox')
const status = (page: Page) => page.locator('.editor-combobox-popup [role=status]').innerText()
/**
 * This is the value on the owner's side, which may differ from the text that the field shows.
 */
const value = async (page: Page, key: string) =>
  JSON.parse(await page.locator('[data-values]').innerText())[key]
const highlighted = (page: Page) => page.locator('[data-highlighted]').innerText()

test('typing narrows the list, keys walk around it and Enter picks', async () => {
  const page = await openGroup('comboboxes')
  await field(page, 'Font').focus()
  expect(await highlighted(page)).toBe('Garamond')
  await page.keyboard.type('ar')
  expect(await list(page).getByRole('option').allInnerTexts()).toEqual(['Arial', 'Garamond'])
  // Typing alone empties the owner's value before anything is picked; the next test shows that
  // leaving puts it back.
  expect(await value(page, 'font')).toBe('')
  await page.keyboard.press('Home')
  // Home goes to Arial, the first of the two matches. One step down gives Garamond, and the next
  // wraps around the end to Arial.
  for (const expected of ['Garamond', 'Arial']) {
    await page.keyboard.press('ArrowDown')
    expect(await highlighted(page)).toBe(expected)
  }
  // Upwards it wraps as well, from the first match to the last; one more step up returns to Arial,
  // which Enter then picks.
  await page.keyboard.press('ArrowUp')
  expect(await highlighted(page)).toBe('Garamond')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  expect(await value(page, 'font')).toBe('arial')
  expect(await field(page, 'Font').inputValue()).toBe('Arial')
  expect(await list(page).count()).toBe(0)

  await page.keyboard.press('ArrowDown')
  // Garamond is found by words that its visible label does not contain.
  await page.keyboard.type('old style')
  expect(await list(page).getByRole('option').allInnerTexts()).toEqual(['Garamond'])
  await page.keyboard.type(' nothing')
  expect(await status(page)).toBe('No matching targets.')
})

test('leaving without a pick puts the value back, unless own text is allowed', async () => {
  const page = await openGroup('comboboxes')
  // The text matches Helvetica, yet Tab must not take a match that nobody picked.
  await field(page, 'Font').fill('hel')
  await page.keyboard.press('Tab')
  expect([await value(page, 'font'), await field(page, 'Font').inputValue()]).toEqual([
    'garamond',
    'Garamond',
  ])
  await field(page, 'Style').fill('My own')
  await page.keyboard.press('Enter')
  expect(await value(page, 'custom')).toBe('My own')
  await field(page, 'Style').fill('Another')
  // A click elsewhere accepts own text just as Enter does.
  await page.locator('h1').click()
  expect(await value(page, 'custom')).toBe('Another')
  expect(await value(page, 'gone')).toBe('')
})

test('an owner that searches keeps its value and says how much there is', async () => {
  const page = await openGroup('comboboxes')
  await field(page, 'Remote project').click()
  expect(await status(page)).toBe('Showing 50 of 900. Type to narrow.')
  await field(page, 'Remote project').fill('77')
  // Of the numbers up to 900, nine end in 77 and ten run from 770 to 779; 777 is in both groups,
  // which leaves 18. That is below the limit of 50, so each of them is listed.
  expect(await list(page).getByRole('option').count()).toBe(18)
  await page.keyboard.press('Escape')
  expect(await value(page, 'remote')).toBe('project-7')
  expect(await field(page, 'Remote project').inputValue()).toBe('Remote 7')

  await field(page, 'Remote project').fill('777')
  await page.keyboard.press('Enter')
  // The list opens again without the search text and shows its first 50 entries, which do not
  // include the choice. Leaving now must still keep the text of the choice.
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Tab')
  expect(
    await field(page, 'Remote project').inputValue(),
    'the choice is not among the first 50',
  ).toBe('Remote 777')

  await field(page, 'Project').click()
  expect(await list(page).getByRole('option').count()).toBe(100)
  expect(await status(page)).toBe('Showing 100 of 250. Type to narrow.')
})

test('the pointer picks, and the button opens and closes, without taking the focus', async () => {
  const page = await openGroup('comboboxes')
  const toggle = page.getByRole('button', { name: 'Show font options' })
  await toggle.click()
  await list(page).getByText('Helvetica').click()
  expect(await value(page, 'font')).toBe('helvetica')
  // The pick has closed the list, so this press opens it again and the next one closes it.
  await toggle.click()
  expect(await list(page).isVisible()).toBe(true)
  await toggle.click()
  expect(await list(page).count()).toBe(0)
  expect(await field(page, 'Font').evaluate((input) => input === document.activeElement)).toBe(true)
  // The list scrolls under a resting pointer, which must not take the highlight along.
  await field(page, 'Project').click()
  // Puts the pointer to rest on an option, so that the scrolling caused by End moves another one
  // under it.
  await list(page).getByText('Project 3', { exact: true }).hover()
  await page.keyboard.press('End')
  const underPointer = list(page).locator('[role=option]:hover')
  // Waits until the list has really scrolled; checked earlier, the highlight would prove nothing
  // about the pointer.
  await expect.poll(() => underPointer.innerText()).not.toBe('Project 3')
  expect(await highlighted(page)).toBe('Project 100')
})

test('on a phone the list is a sheet with the field in it', async () => {
  const page = await openGroup('comboboxes', { sheets: true })
  await field(page, 'Font').tap()
  const sheet = page.locator('.editor-combobox-popup')
  // Looked up inside the sheet, because the field on the page has the same name.
  const typed = sheet.getByRole('combobox', { name: 'Font' })
  const hasFocus = () => typed.evaluate((input) => input === document.activeElement)
  // Keys go to whatever has the focus, so typing has to wait until the field in the sheet has it.
  await expect.poll(hasFocus).toBe(true)
  await page.keyboard.type('hel')
  await list(page).getByText('Helvetica').tap()
  await sheet.waitFor({ state: 'detached' })
  expect([await value(page, 'font'), await field(page, 'Font').inputValue()]).toEqual([
    'helvetica',
    'Helvetica',
  ])

  // A tap beside the sheet leaves it without a pick.
  await field(page, 'Font').tap()
  await expect.poll(hasFocus).toBe(true)
  await page.keyboard.type('gara')
  await page.touchscreen.tap(200, 20)
  await sheet.waitFor({ state: 'detached' })
  // The typed text matched Garamond, but the earlier pick stays.
  expect(await value(page, 'font')).toBe('helvetica')
})

test.each(['Open dialog', 'Open panel'])(
  '%s: the list shows above it, and Escape closes one layer at a time',
  async (opener) => {
    const page = await openGroup('comboboxes')
    await page.getByRole('button', { name: opener }).click()
    await field(page, 'Typeface').click()
    // The click itself proves the stacking: Playwright waits until the option can receive the
    // pointer, and a list beneath the dialog would never get it.
    await list(page).getByText('Garamond').click()
    expect(await value(page, 'inDialog')).toBe('garamond')
    // Opens the list again after the pick, so that there are two layers to close.
    await page.keyboard.press('ArrowDown')
    expect(await list(page).isVisible()).toBe(true)
    await page.keyboard.press('Escape')
    expect(await list(page).count()).toBe(0)
    // The first Escape must stop at the list; if it reached the dialog too, both would be gone
    // here.
    expect(await page.getByRole('dialog').isVisible()).toBe(true)
    await page.keyboard.press('Escape')
    expect(await page.getByRole('dialog').count()).toBe(0)
  },
)

test.each(['light', 'dark'] as const)('comboboxes have no serious finding in %s', async (theme) => {
  const page = await openGroup('comboboxes', { theme })
  await field(page, 'Font').click()
  // The list has to be open before the check, or its options would not be part of what is
  // examined.
  await list(page).waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
})
