/*
 * Drives the canvas parts of the gallery in a real browser, where sizes, hit areas and focus are
 * real. Each test opens the page anew, acts by pointer and keyboard, and reads the page's log,
 * which lists the reported events in order.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

const log = (page: Page) => page.getByTestId('log').innerText()

test('handles keep their size on the screen, and report presses, clicks and keys', async () => {
  const page = await openGroup('canvases')
  const handle = page.getByRole('button', { name: 'Connect Sketch · right 0.5' })
  // The box is measured in pixels of the viewport, so it shows the size after any scaling of the
  // canvas.
  expect(await handle.boundingBox()).toMatchObject({
    width: expect.closeTo(6, 1),
    height: expect.closeTo(6, 1),
  })
  await handle.click()
  // Relies on the click before it having left the focus on the handle. Enter is reported as a key
  // and then as a click, hence four entries.
  await page.keyboard.press('Enter')
  expect(await log(page)).toBe(
    'press sketch 1 0.5, click sketch 1 0.5, Enter sketch 1 0.5, click sketch 1 0.5',
  )
  // Out of sight and yet there: a connection can start from any card.
  const hidden = page.getByRole('button', { name: 'Connect Budget · right 1' })
  const opacity = () => hidden.evaluate((element) => getComputedStyle(element).opacity)
  expect(await opacity()).toBe('0')
  await hidden.hover()
  expect(await opacity()).toBe('1')
})

test('a connection is chosen beside its line and by key, unless it is disabled', async () => {
  const page = await openGroup('canvases')
  const edge = page.getByRole('button', { name: 'Brief to Budget' })
  expect(await edge.locator('title').textContent()).toContain('Route obstructed.')
  const [x, y] = await edge.locator('.board-edge-line').evaluate((line) => {
    const path = line as SVGPathElement
    const middle = path.getPointAtLength(path.getTotalLength() / 2)
    // The middle of the line is found in the path's own units, while the mouse needs pixels of the
    // viewport; the screen matrix converts one into the other.
    const { x: left, y: top } = middle.matrixTransform(path.getScreenCTM()!)
    return [left, top]
  })
  // Seven pixels off the line must still hit the connection, because a thin line alone is hard to
  // press.
  await page.mouse.click(x + 7, y)
  expect(await edge.getAttribute('aria-pressed')).toBe('true')
  await page.getByRole('button', { name: 'Brief to Sketch' }).focus()
  await page.keyboard.press(' ')
  await page.getByRole('button', { name: 'Disabled' }).focus()
  // The disabled connection must add nothing, so the log below ends after two entries.
  await page.keyboard.press('Enter')
  expect(await log(page)).toBe('edge two, edge one')
})

test('a zoom is typed as a percentage within the limits', async () => {
  const page = await openGroup('canvases')
  const field = page.getByRole('spinbutton', { name: 'Canvas zoom' })
  expect(await field.inputValue()).toBe('84')
  await field.focus()
  await page.keyboard.press('Escape')
  await field.fill('500')
  await page.keyboard.press('Enter')
  // 500 is held to the upper limit of 200 percent, reported as 2.
  expect(await field.inputValue()).toBe('200')
  // An empty field is no zoom: leaving it brings back 200 and reports nothing.
  await field.fill('')
  await page.keyboard.press('Tab')
  expect(await field.inputValue()).toBe('200')
  // 3 is raised to the lower limit, reported as 0.05; the step of the button then multiplies by
  // 1.25 and gives 0.0625.
  await field.fill('3')
  await field.blur()
  await page.getByRole('button', { name: 'Zoom canvas in' }).click()
  // Pressing Fit in the disabled control must leave no entry in the log.
  await page.locator('[data-state="zoom, disabled"]').getByRole('button', { name: 'Fit' }).click()
  expect(await log(page)).toBe('zoom 0.84, zoom 2, zoom 0.05, zoom 0.0625')
})
