/*
 * Drives the gallery's connection form in a real browser, in one long walk where each step starts
 * from the state that the last one left. Buttons of the gallery move the canvas or ask for focus,
 * and the form's answers are read from a log on the page.
 */
import { accessibilityFindings, openGroup } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'

test('a node’s connection point is named beside it, wherever the canvas moves', async () => {
  const page = await openGroup('board-connections', { height: 1200 })
  // Only the newest entry, which is the last after a comma and a space.
  const log = async () => (await page.getByTestId('log').innerText()).split(', ').at(-1)
  const node = page.getByRole('button', { name: 'Water the beds' })
  const form = page.getByRole('dialog', { name: 'Mermaid connection point' })
  const field = form.getByRole('textbox', { name: 'Connection point name' })
  // Clicks in the page itself, without moving a pointer or waiting for the button to be reachable.
  const move = (name: string) =>
    page
      .getByRole('button', { name, exact: true })
      .evaluate((button) => (button as HTMLButtonElement).click())

  await node.click()
  // The free space between the node's lower edge and the form's top, which is `GAP` in
  // `placement.ts`.
  const gap = async () =>
    Math.round((await form.boundingBox())!.y - (await node.boundingBox())!.y) -
    Math.round((await node.boundingBox())!.height)
  await expect.poll(gap).toBe(8)
  expect(await accessibilityFindings(page)).toEqual([])
  await move('Focus')
  expect(await log()).toBe('focus true')
  expect(await field.evaluate((input) => input === document.activeElement)).toBe(true)

  // Near the lower edge there is no room below, so the form changes to the node's upper side.
  await move('Down')
  await expect
    .poll(async () => (await form.boundingBox())!.y)
    .toBeLessThan((await node.boundingBox())!.y)
  await move('Away')
  await form.waitFor({ state: 'hidden' })
  // A hidden form can't take the focus, and says so.
  await move('Focus')
  expect(await log()).toBe('focus false')
  await move('Back')
  await form.waitFor()

  await node.click()
  expect(await log()).toBe('focus false')
  await page.getByRole('heading', { name: 'Connections', exact: true }).click()
  expect(await log()).toBe('dismiss')

  // Spaces alone are no name, and those around a name are cut off, as ` beds ` shows below.
  await field.fill('   ')
  expect(await form.getByRole('button', { name: 'Create from node' }).isDisabled()).toBe(true)
  await field.press('Escape')
  expect(await log()).toBe('cancel')
  await node.click()
  await field.fill(' beds ')
  await field.press('Enter')
  expect(await log()).toBe('create “beds”')
})
