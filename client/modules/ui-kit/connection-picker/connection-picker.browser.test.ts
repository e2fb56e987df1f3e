/*
 * Opens the connection dialog from the gallery, works it by keyboard and reads the outcome from
 * the log on the page. Both tests also look for accessibility findings while the dialog is open,
 * the second one in the dark theme.
 */
import { accessibilityFindings, openGroup } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'

test('a connection is chosen by keyboard, whatever its state', async () => {
  const page = await openGroup('connections')
  await page.getByRole('button', { name: 'For a Desk' }).click()
  const dialog = page.getByRole('dialog', { name: 'Choose a GitHub connection' })
  expect(await dialog.locator('p').first().innerText()).toBe(
    'Issues asks which GitHub connection Spring garden uses. Every plugin in this Desk will use it.',
  )
  // The focus starts on Cancel, so an early Enter chooses no connection; it may arrive a moment
  // after the dialog.
  await expect
    .poll(() => page.evaluate(() => document.activeElement?.textContent?.trim()))
    .toBe('Cancel')
  await page.getByRole('radio', { name: 'My account' }).focus()
  await page.keyboard.press('ArrowDown')
  expect(await accessibilityFindings(page)).toEqual([])
  await page.keyboard.press('Enter')
  expect(await page.getByTestId('log').innerText()).toBe('team')
})

test('closing the question chooses nothing', async () => {
  const page = await openGroup('connections', { theme: 'dark' })
  await page.getByRole('button', { name: 'For personal use' }).click()
  // Marking a connection is not yet choosing it: Escape afterwards logs only the closing.
  await page.getByRole('radio', { name: 'Old account' }).check()
  expect(await accessibilityFindings(page)).toEqual([])
  await page.keyboard.press('Escape')
  expect(await page.getByTestId('log').innerText()).toBe('closed')
})
