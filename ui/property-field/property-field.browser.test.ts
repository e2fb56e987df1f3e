/*
 * Drives the gallery's property fields in a real browser and checks what they send and what they
 * show. Each test opens the group anew, finds fields by their label, acts as a user would, and
 * then compares the page's log or an input's value. After edits to text, numbers and dates the
 * heading is clicked, which takes the focus away, before the log is read.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

const filled = (page: Page) => page.locator('[data-state="filled"]')
/**
 * Exact, because "Size" would otherwise match "Sizes" as well.
 */
const field = (page: Page, name: string) => filled(page).getByLabel(name, { exact: true })
/**
 * Splitting an empty log gives [''], so that is the expected value when nothing was sent.
 */
const log = async (page: Page) => (await page.locator('[data-log]').innerText()).split(' | ')

test('sends normalized values when a field is left, and none for an emptied one', async () => {
  const page = await openGroup('property-fields')
  await field(page, 'Rooms').fill('5.25')
  await field(page, 'Supplier').fill('')
  await field(page, 'Paid').uncheck()
  await field(page, 'Visit').fill('2027-03-02T10:00')
  await field(page, 'Delivery').fill('')
  await page.locator('h1').click()
  expect(await log(page)).toEqual([
    'Rooms: 5.25',
    'Supplier: none',
    'Paid: false',
    'Visit: {"dateTime":"2027-03-02T10:00","timeZone":"America/Sao_Paulo"}',
    'Delivery: none',
  ])
})

test('half-typed numbers and dates neither erase nor replace the stored value', async () => {
  const page = await openGroup('property-fields')
  await field(page, 'Rooms').focus()
  await page.keyboard.press('Control+A')
  // "12e" is the start of an exponent and not yet a number, so leaving the field has to bring the
  // stored 4 back.
  await page.keyboard.type('12e')
  await page.keyboard.press('Tab')
  expect(await field(page, 'Rooms').inputValue()).toBe('4')
  await field(page, 'Delivery').focus()
  await page.keyboard.press('Delete')
  await page.keyboard.press('Tab')
  await page.locator('h1').click()
  expect(await field(page, 'Delivery').inputValue()).toBe('2027-03-12')
  expect(await log(page)).toEqual([''])
})

test('a date that is typed is sent once, when it is whole', async () => {
  const page = await openGroup('property-fields')
  await field(page, 'Delivery').focus()
  await page.keyboard.type('12252028')
  expect(await log(page)).toEqual([''])
  await page.keyboard.press('Enter')
  // Enter has already sent the date; losing the focus afterwards must not add a second entry.
  await page.locator('h1').click()
  expect(await log(page)).toEqual(['Delivery: "2028-12-25"'])
})

test('offers retired options only to those who have them', async () => {
  const page = await openGroup('property-fields')
  await field(page, 'Size').click()
  expect(await page.getByRole('option').allInnerTexts()).toEqual([
    'None',
    'Small',
    'Large',
    'Old size',
  ])
  await page.getByRole('option', { name: 'None' }).click()
  // Each pick toggles one option: Large goes and leaves "old", Small comes, Small goes, and
  // without "old" the empty choice is sent as none, not as [].
  for (const name of ['Large', 'Small', 'Small', 'Old size']) {
    await filled(page)
      .getByRole('button', { name: /^Sizes: / })
      .click()
    await page.getByRole('menuitemcheckbox', { name }).click()
  }
  expect(await log(page)).toEqual([
    'Size: none',
    'Sizes: ["old"]',
    'Sizes: ["old","small"]',
    'Sizes: ["old"]',
    'Sizes: none',
  ])
})

test.each(['light', 'dark'] as const)(
  'property fields have no serious finding in %s',
  async (theme) => {
    const page = await openGroup('property-fields', { theme })
    expect(await accessibilityFindings(page)).toEqual([])
  },
)
