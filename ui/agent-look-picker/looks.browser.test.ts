/*
 * Checks the colour swatches and the look picker in a browser, using the `looks` group of the
 * gallery. Each example on that page is found by its `data-state`, and a log on the page tells
 * what the components reported.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

const state = (page: Page, name: string) => page.locator(`[data-state="${name}"]`)
/**
 * Gives the labels of all pressed buttons, so a second pressed one would show up, and an empty
 * list means that none is.
 */
const pressed = (page: Page, name: string) =>
  state(page, name)
    .locator('[aria-pressed="true"]')
    .evaluateAll((all) => all.map((each) => each.ariaLabel))

test('a colour is chosen by its name, or left to the default', async () => {
  const page = await openGroup('looks', { locale: 'pt-BR' })
  const swatches = page.getByRole('group', { name: 'Tag color' })
  expect(await pressed(page, 'chosen')).toEqual(['azul-petróleo'])
  expect(await pressed(page, 'without the default')).toEqual([])
  // Choosing red twice reports red twice: a second click does not take the choice back. Only the
  // default reports `null`.
  for (const name of ['vermelho', 'vermelho', 'Padrão']) {
    await swatches.getByRole('button', { name, exact: true }).click()
  }
  expect(await page.getByTestId('log').innerText()).toBe('color red color red color null')
})

test('every choice of a look takes effect at once and leaves the panel open', async () => {
  const page = await openGroup('looks')
  const picker = state(page, 'picker').getByRole('button')
  expect(await picker.getAttribute('aria-label')).toBe('Look: Pebble, purple')
  await picker.click()
  const panel = page.getByRole('dialog', { name: 'Look', exact: true })
  // Read anew on each call, to show that the picture changes while the panel is open.
  const picture = () => picker.locator('img').getAttribute('src')
  const before = await picture()
  await panel.getByRole('button', { name: 'Plush' }).click()
  expect(await picture()).not.toBe(before)
  await panel.getByRole('button', { name: 'green' }).click()
  await panel.getByRole('button', { name: 'Mochi' }).click()
  expect(await picker.getAttribute('aria-label')).toBe('Look: Mochi, green')
  expect(await panel.isVisible()).toBe(true)
  await page.keyboard.press('Escape')
  // A single opening and closing: none of the three choices closed the panel on the way.
  expect(await page.getByTestId('log').innerText()).toBe('open true open false')
  expect(await state(page, 'picture alone').getByRole('button').innerText()).toBe('')
  expect(await state(page, 'disabled').getByRole('button').last().isDisabled()).toBe(true)
})
