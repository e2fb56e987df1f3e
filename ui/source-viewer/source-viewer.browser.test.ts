/*
 * Checks the line marks and the selection of the source viewer in a page with several named
 * sources.
 */
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

test('marks lines, scrolls to the first focused one and keeps the reader’s selection', async () => {
  const page = await openGroup('sources')
  const source = (name: string) => page.getByRole('textbox', { name })
  // Line numbers count from 1 and nth from 0. CodeMirror draws only lines near the viewport, so
  // the count is right only while the first line is drawn.
  const line = (name: string, number: number) =>
    source(name)
      .locator('.cm-line')
      .nth(number - 1)
  const classes = async (name: string, number: number) =>
    (await line(name, number).getAttribute('class'))!.replace('cm-line', '').trim()

  const focused = source('Focused source').locator('.source-focused')
  expect(await focused.count()).toBe(2)
  expect(await focused.first().isVisible()).toBe(true)
  expect(await source('Focused source').locator('.source-dimmed').count()).toBeGreaterThan(5)
  expect(await source('Plain source').locator('.source-dimmed').count()).toBe(0)
  expect(await classes('Changed source', 5)).toBe('source-focused source-inserted')
  expect(await classes('Changed source', 6)).toBe('source-inserted source-deleted')
  expect(await classes('Changed source', 8)).toBe('')

  await source('Plain source').focus()
  await page.keyboard.press('Control+A')
  // CodeMirror draws the selection in a layer beside the text, not inside the textbox, hence the
  // climb to the editor around it.
  const selection = source('Plain source').locator('../..').locator('.cm-selectionBackground')
  await expect.poll(() => selection.count()).toBeGreaterThan(0)
  await page.getByRole('button', { name: 'Change line breaks' }).click()
  expect(await selection.count()).toBeGreaterThan(0)
  await page.getByRole('button', { name: 'Focus line 2' }).click()
  await expect.poll(() => classes('Focused source', 2)).toBe('source-focused')
})

test.each(['light', 'dark'] as const)('sources have no serious finding in %s', async (theme) => {
  const page = await openGroup('sources', { theme })
  // The check has to see the faded lines, so it waits until the marks are drawn.
  await page.locator('.source-dimmed').first().waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
})
