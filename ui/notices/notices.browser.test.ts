/*
 * Presses the gallery's buttons to raise notices and questions, then reads which of them show and
 * what the page logged for each answer. The numbers in the log tell the notices apart in the order
 * they were raised.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const stack = (page: Page) => page.getByRole('region', { name: 'Notifications' })
const log = (page: Page) => page.locator('[data-log]').innerText()

test('the last three notices show, with a count of the others and of repetitions', async () => {
  const page = await openGroup('notices', { locale: 'pt-BR' })
  const notices = page.getByRole('region', { name: 'Notificações' })
  expect(await notices.count()).toBe(0)
  for (let notice = 0; notice < 5; notice += 1) await press(page, 'Fail')
  await press(page, 'Repeat')
  // Six presses make five notices, three shown and two counted, because the repeated one raises
  // the count of the last instead of adding a sixth.
  expect(await notices.getByRole('alert').count()).toBe(3)
  expect(await notices.getByText('Mais 2').isVisible()).toBe(true)
  expect(await notices.getByRole('alert').last().innerText()).toContain('Sync stopped ×2')
  await notices
    .getByRole('button', { name: /^Dispensar: / })
    .last()
    .click()
  // Notice 5 has just been dismissed, so the last button now belongs to notice 4.
  await notices.getByRole('button', { name: 'Try again' }).last().click()
  expect(await log(page)).toBe('dismiss 5, action 4')
})

test('a question shows whole at the top and leaves with its answer', async () => {
  const page = await openGroup('notices')
  await press(page, 'Ask')
  const request = page.getByRole('region', { name: 'Requests' })
  expect((await request.boundingBox())!.y).toBe(0)
  // A question can't be dismissed; it goes away by being answered.
  expect(await request.getByRole('button', { name: /Dismiss/ }).count()).toBe(0)
  await press(page, 'Always allow')
  expect(await log(page)).toBe('request always')
  expect(await request.count()).toBe(0)
})

test('a notice that comes while a dialog is open can be pressed, and outlives the dialog', async () => {
  const page = await openGroup('notices')
  await press(page, 'Open dialog')
  await press(page, 'Fail inside')
  await press(page, 'Fail inside')
  await stack(page)
    .getByRole('button', { name: /^Dismiss/ })
    .first()
    .click()
  // Pressing the notice must leave the dialog open and modal. Once Escape has removed the dialog,
  // notice 2 must still answer.
  expect(await page.locator('dialog:modal').isVisible()).toBe(true)
  expect(await log(page)).toBe('dismiss 1')
  await page.keyboard.press('Escape')
  await page.locator('dialog').waitFor({ state: 'detached' })
  await stack(page).getByRole('button', { name: 'Try again' }).click()
  expect(await log(page)).toBe('dismiss 1, action 2')
})

test.each(['light', 'dark'] as const)('notices have no serious finding in %s', async (theme) => {
  const page = await openGroup('notices', { theme })
  for (const name of ['Fail', 'Report', 'Ask']) await press(page, name)
  await page.getByRole('region', { name: 'Requests' }).waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
})
