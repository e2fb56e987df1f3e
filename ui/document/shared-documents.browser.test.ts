/*
 * Drives a real browser through a gallery page on which Paula and Rui have an editor each for one
 * document. The steps build on one another: each starts from the text and the undo history that
 * the ones before it left. Keys go to the editor that was clicked last, so a click comes before a
 * change of person.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

const paula = (page: Page) => page.getByRole('textbox', { name: 'Paula' })
const rui = (page: Page) => page.getByRole('textbox', { name: 'Rui' })
/**
 * The cursors of others are looked for from the parent of the text box, beside the text and not in
 * it.
 */
const cursorIn = (text: Locator) => text.locator('xpath=..').locator('.zarvo-document-cursor')

test('two windows show one document, each with its own undo and the other’s cursor', async () => {
  const page = await openGroup('shared-documents')
  // A change may take a moment to reach the other window. Within `expect.poll` a difference
  // between the two is tried again and does not fail at once.
  const both = async () => {
    const texts = [await paula(page).innerText(), await rui(page).innerText()]
    expect(texts[1]).toBe(texts[0])
    return texts[0]?.split('\n\n')
  }
  // Letters that come one by one may be undone one by one where they come slowly.
  const write = (text: string) => page.keyboard.insertText(text)
  await paula(page).locator('p').first().click()
  await page.keyboard.press('End')
  await write(' Hello.')
  await rui(page).locator('p').nth(1).click()
  await page.keyboard.press('Home')
  await write('True: ')
  await expect
    .poll(both)
    .toEqual(['Everybody writes here. Hello.', 'True: Nobody waits for anybody.'])

  const cursor = cursorIn(paula(page))
  expect(await cursor.textContent()).toBe('Rui')
  const [line, caret] = [
    await paula(page).locator('p').nth(1).boundingBox(),
    await cursor.boundingBox(),
  ]
  // Rui wrote in the second paragraph, so his cursor must be drawn at the height of that line in
  // Paula's window.
  expect(Math.abs((line?.y ?? 0) - (caret?.y ?? 0))).toBeLessThan(10)

  await paula(page).click({ position: { x: 100, y: 10 } })
  // Rui wrote last, but Paula's undo takes back her own " Hello." and leaves his "True: ".
  await page.keyboard.press('Control+z')
  await expect.poll(both).toEqual(['Everybody writes here.', 'True: Nobody waits for anybody.'])
  await page.keyboard.press('Control+Shift+z')
  await rui(page).click({ position: { x: 100, y: 10 } })
  await page.keyboard.press('Control+z')
  await expect.poll(both).toEqual(['Everybody writes here. Hello.', 'Nobody waits for anybody.'])

  // The caret has followed the change.
  await page.keyboard.type('And: [[so]]')
  // The first undo takes no letter away: the brackets are there again as they were typed.
  await page.keyboard.press('Control+z')
  await expect.poll(both).toContain('And: [[so]]Nobody waits for anybody.')

  // Letters that follow a pause are undone alone, and what is typed then takes their place.
  await page.keyboard.press('Control+End')
  await page.keyboard.press('Enter')
  // Longer than the 500 ms within which Yjs by default joins changes into one step.
  await page.waitForTimeout(600)
  await write('mine')
  await page.keyboard.press('Control+z')
  await page.keyboard.type('hello')
  await expect.poll(async () => (await both())?.at(-1)).toBe('hello')
  expect(await page.getByTestId('errors').textContent()).toBe('')
})
