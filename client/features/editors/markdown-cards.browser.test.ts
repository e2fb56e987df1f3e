/*
 * Drives a gallery page in a real browser and checks which places are chosen in a Markdown card
 * and where the end of a connection is said to be. The page shows its log and its anchors as JSON
 * in elements with test ids, and the tests read them back from there. Most of these checks poll,
 * because the card measures in a later animation frame.
 */
import { openGroup } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

const card = (page: Page) => page.locator('[data-card-id=inspected]')
const words = (page: Page, text: string) =>
  card(page).locator('.markdown-reading .md-text-target', { hasText: text })
const log = async (page: Page): Promise<string[]> =>
  JSON.parse((await page.getByTestId('log').textContent()) ?? '')
/**
 * An empty element counts as null too, since JSON.parse would throw on an empty string.
 */
const anchors = async (page: Page) =>
  JSON.parse((await page.getByTestId('anchors').textContent()) || 'null')

test('words are chosen by selecting them, and elements and sections with a click', async () => {
  const page = await openGroup('markdown-cards')
  const chosen = async () => (await log(page)).filter((entry) => entry !== 'none ')
  // A plain click selects no words, so nothing is chosen until the double click selects one.
  await words(page, 'Peas want').click()
  expect(await chosen()).toEqual([])
  await words(page, 'water').dblclick()
  await expect.poll(chosen).toEqual(['range water'])
  await page.locator('[data-has-handles]').waitFor()
  // Neither the words nor the card go.
  await page.keyboard.press('Delete')
  await page.keyboard.press('Tab')
  await expect.poll(chosen).toEqual(['range water', 'handles'])

  // From here a click takes an element even without selected words, and Shift widens it to its
  // section.
  await page.getByRole('button', { name: 'Choose a place' }).click()
  await words(page, 'North: peas').click()
  await words(page, 'North: peas').click({ modifiers: ['Shift'] })
  await expect
    .poll(chosen)
    .toEqual(['range water', 'handles', 'element North: peas', 'section Beds'])
  await page.keyboard.press('Escape')
  await expect.poll(() => card(page).locator('.markdown-picking').count()).toBe(0)
})

test('the end of a connection follows its words, through scrolling and editing', async () => {
  const page = await openGroup('markdown-cards')
  const place = async () => (await anchors(page))?.[0]
  await expect.poll(place).toMatchObject({ marker: 'words', status: 'resolved' })
  const { y } = (await place()).rect
  await words(page, 'Peas want').hover()
  await page.mouse.wheel(0, 400)
  // An end out of sight comes without a rect; toEqual checks that, where toMatchObject would let
  // one pass.
  await expect.poll(place).toEqual({ marker: 'words', status: 'offscreen' })
  await page.getByRole('button', { name: 'Show the connection' }).click()
  await expect.poll(place).toMatchObject({ status: 'resolved' })
  expect(await log(page)).toContain('reveal')

  const used = page.locator('[data-card-id=used]')
  await used.getByRole('heading', { name: 'Garden' }).click()
  await page.keyboard.press('End')
  await page.keyboard.type('\n\nNew')
  // While there is no rect the comparison fails on undefined, and poll tries again.
  await expect.poll(async () => (await place()).rect?.y).toBeGreaterThan(y)
})
