/*
 * Exercises the resize sash, tab titles, the secret field and accessibility in gallery pages. The
 * gallery writes what the components report into a log element, joined by commas, and the tests
 * read that text to tell a reported event from a mere change on screen. The log grows within a
 * test, so later checks build on earlier steps.
 */
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

test('a sash is moved by keys and by dragging, and saves only what changed', async () => {
  const page = await openGroup('sidebars')
  const sash = page.getByRole('separator', { name: 'Resize sidebar' })
  const log = () => page.locator('[data-log]').innerText()
  const size = async () => Number(await sash.getAttribute('aria-valuenow'))
  await sash.focus()
  // The sash starts at 240 and an arrow moves it by 16. End and Home go to the limits, 480 and
  // 200, and Enter returns to 240. The second End changes no size but is still logged.
  const steps = [
    ['ArrowRight', 256],
    ['ArrowLeft', 240],
    ['End', 480],
    ['End', 480],
    ['Home', 200],
    ['Enter', 240],
  ] as const
  for (const [key, expected] of steps) {
    await page.keyboard.press(key)
    expect([key, await size()]).toEqual([key, expected])
  }
  expect(await log()).toBe(steps.map(([, expected]) => `commit ${expected}`).join(', '))

  const { x, y, height } = (await sash.boundingBox())!
  const [startX, startY] = [x + 3, y + height / 2]
  await page.mouse.move(startX, startY)
  await page.mouse.down()
  // 900 pixels would lead far past the limit, so the size stops at 480. Coming back to the start
  // before release adds no commit.
  await page.mouse.move(startX + 900, startY)
  expect(await size()).toBe(480)
  await page.mouse.move(startX, startY)
  await page.mouse.up()
  expect((await log()).split(', ')).toHaveLength(steps.length)

  // The pointer still rests on the sash. Only the sideways part of the move counts: 240 + 50 =
  // 290, whatever the 300 downwards.
  await page.mouse.down()
  await page.mouse.move(startX + 50, startY + 300, { steps: 3 })
  await page.mouse.up()
  expect(await log()).toContain('commit 290')
  await sash.dblclick()
  expect(await size()).toBe(240)
})

test('a tab’s title closes by its button or a middle click, if it may', async () => {
  const page = await openGroup('sidebars')
  const log = () => page.locator('[data-log]').innerText()
  await page.getByText('Measurements of every wall').click({ button: 'middle' })
  // This title may not be closed, so the log keeps its single entry.
  await page.getByText('Home', { exact: true }).click({ button: 'middle' })
  expect(await log()).toBe('close')
  await page.getByText('Measurements of every wall').hover()
  await page.getByRole('button', { name: 'Close Measurements of every wall' }).click()
  expect(await log()).toBe('close, close')
})

test('a secret is shown and hidden without losing the caret', async () => {
  const page = await openGroup('settings', { locale: 'pt-BR' })
  const field = page.getByLabel('Sign-in key')
  await field.click()
  await page.keyboard.press('Home')
  await page.getByRole('button', { name: 'Mostrar senha' }).click()
  expect(await field.getAttribute('type')).toBe('text')
  // Typed without focusing the field again: the text lands in front only if both the focus and the
  // caret set by Home survived the button. A caret at the end would give a different value.
  await page.keyboard.type('A ')
  expect(await field.inputValue()).toBe('A correct horse')
  await page.getByRole('button', { name: 'Ocultar senha' }).click()
  expect(await field.getAttribute('type')).toBe('password')
})

test.each([
  { group: 'sidebars', theme: 'light' },
  { group: 'sidebars', theme: 'dark' },
  { group: 'settings', theme: 'light' },
  { group: 'settings', theme: 'dark' },
] as const)('$group have no serious finding in $theme', async ({ group, theme }) => {
  const page = await openGroup(group, { theme })
  expect(await accessibilityFindings(page)).toEqual([])
})
