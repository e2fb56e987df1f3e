/*
 * Checks tab strips by keyboard and by scrolling, and the states of the mascot, all on one gallery
 * page. Selection is read from the accessibility roles, and whatever settles after a key or click
 * is polled.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

/**
 * Fails as well when more than one tab of the list is selected, since the locator must match a
 * single element.
 */
const chosen = (page: Page, list: string) =>
  page.getByRole('tablist', { name: list }).getByRole('tab', { selected: true }).innerText()

test('keys choose tabs and stop at the ends', async () => {
  const page = await openGroup('tabs-and-states', { locale: 'pt-BR' })
  const tabs = page.getByRole('tablist', { name: 'Tasks' }).getByRole('tab')
  expect(await tabs.allInnerTexts()).toEqual(['All\n1.200', 'Open\n8', 'Done'])
  await page.getByRole('tab', { name: 'Open' }).focus()
  // The repeated ArrowRight and the ArrowLeft after Home show that the choice does not wrap
  // around. Names are matched in part because the text of a tab may include its count.
  for (const [key, name] of [
    ['ArrowRight', 'Done'],
    ['ArrowRight', 'Done'],
    ['Home', 'All'],
    ['ArrowLeft', 'All'],
    ['End', 'Done'],
  ] as const) {
    await page.keyboard.press(key)
    expect(await chosen(page, 'Tasks')).toContain(name)
    // Focus has to follow the choice, or the next key would go to another tab.
    await expect
      .poll(() => page.evaluate(() => document.activeElement?.textContent))
      .toContain(name)
  }
})

test('a strip that does not fit scrolls, and shows the chosen tab clear of its edge', async () => {
  const page = await openGroup('tabs-and-states')
  const previous = page.getByRole('button', { name: 'Scroll tabs left' })
  const next = page.getByRole('button', { name: 'Scroll tabs right' })
  const list = page.getByRole('tablist', { name: 'Weeks' })
  expect([await previous.isDisabled(), await next.isDisabled()]).toEqual([true, false])
  await next.click()
  await expect.poll(() => previous.isDisabled()).toBe(false)
  // Without an exact name, "Week 1" would also match "Week 11".
  await page.getByRole('tab', { name: 'Week 1', exact: true }).focus()
  await page.keyboard.press('End')
  await expect.poll(() => next.isDisabled()).toBe(true)
  await page.keyboard.press('ArrowLeft')
  expect(await chosen(page, 'Weeks')).toBe('Week 11')

  // The first resize makes the strip fit, which removes the scroll buttons; the second brings them
  // back.
  await page.getByRole('button', { name: 'Resize' }).click()
  await expect.poll(() => previous.count()).toBe(0)
  await page.getByRole('button', { name: 'Resize' }).click()
  await expect.poll(() => previous.count()).toBe(1)
  // Scrolling the element directly shows that the buttons follow its position and not only their
  // own clicks.
  await list.evaluate((element) => (element.scrollLeft = 0))
  await expect.poll(() => previous.isDisabled()).toBe(true)
})

test('the mascot shakes once when told to, and looks around only while it waits', async () => {
  const page = await openGroup('tabs-and-states')
  const mascot = page.locator('[data-state="waiting"]')
  expect(await mascot.locator('.waiting').count()).toBe(1)
  await page.getByRole('button', { name: 'Wait' }).click()
  // Only the looking around ends here: the shake below is found through the same locator, so the
  // state attribute still says waiting.
  expect(await mascot.locator('.waiting').count()).toBe(0)
  await page.getByRole('button', { name: 'Shake' }).click()
  expect(await mascot.locator('.shaking').count()).toBe(1)
  await expect.poll(() => mascot.locator('.shaking').count()).toBe(0)
})
