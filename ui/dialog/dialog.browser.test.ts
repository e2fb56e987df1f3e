/*
 * Exercises the gallery's dialogs in a real page through Playwright. Each test opens the dialogs
 * group, presses the button of a named state, and then checks which dialogs are modal, where the
 * focus is and what the page has written into `[data-answers]`. The locator helpers look at the
 * page afresh on every call, so the same helper serves before and after a dialog closes. The phone
 * tests ask for sheets, move them with `swipe`, and wait for `untilStill` before they measure.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup, untilStill } from '../gallery/browser.ts'

/**
 * Playwright refuses to click a locator that matches several elements, hence `first()` for a box
 * with more than one button.
 */
const open = (page: Page, state: string) =>
  page.locator(`[data-state="${state}"] button`).first().click()
/**
 * `:modal` matches only what was opened with `showModal()`, so a non-modal panel has to be found
 * by its role instead.
 */
const dialogs = (page: Page) => page.locator('dialog:modal')
const answers = (page: Page) => page.locator('[data-answers]').innerText()
/**
 * With nothing focused this is the text of the whole body, which equals no button's label, so a
 * lost focus fails the comparison.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent?.trim())

test('Escape, the backdrop and the owner close a dialog, and focus goes back', async () => {
  const page = await openGroup('dialogs')
  await open(page, 'form')
  expect(await dialogs(page).getAttribute('aria-label')).toBe('New Desk')
  await page.keyboard.press('Escape')
  expect(await dialogs(page).count()).toBe(0)
  expect(await focused(page)).toBe('Open form')

  // A selection dragged out of the dialog is not a press on the backdrop.
  await open(page, 'form')
  // The press begins on the heading and ends on the backdrop. The browser then sends the click to
  // their common ancestor, the dialog itself, just as for a real press on the backdrop, so the
  // click's target alone cannot tell the two apart.
  await page.getByRole('heading', { name: 'New Desk' }).hover()
  await page.mouse.down()
  await page.mouse.move(20, 500)
  await page.mouse.up()
  expect(await dialogs(page).count()).toBe(1)
  await page.mouse.click(20, 500)
  expect(await dialogs(page).count()).toBe(0)
  expect(await focused(page)).toBe('Open form')

  // Somebody who deletes the row that they stand on goes on beside it.
  await open(page, 'form')
  // The opener disappears while the dialog is still open, so there is no element left to give the
  // focus back to, and the next state's button has to take it.
  await page.locator('[data-state="form"]').evaluate((box) => box.remove())
  await page.keyboard.press('Escape')
  expect(await focused(page)).toBe('Open long form')
})

test('a question inside a dialog closes alone and gives the focus back to it', async () => {
  const page = await openGroup('dialogs')
  await open(page, 'form')
  const question = page.getByRole('dialog', { name: 'Discard what you typed?' })
  const discard = page.getByRole('button', { name: 'Discard…' })
  await discard.click()
  await page.keyboard.press('Escape')
  expect(await question.count()).toBe(0)
  expect(await focused(page)).toBe('Discard…')
  await discard.click()
  // This point lies outside both dialogs, yet one press may close only the topmost.
  await page.mouse.click(20, 500)
  expect(await question.count()).toBe(0)
  expect(await dialogs(page).count()).toBe(1)
  await page.keyboard.press('Escape')
  expect(await dialogs(page).count()).toBe(0)
  expect(await focused(page)).toBe('Open form')
})

test('a large dialog starts in its search, and the edge of its side gives both panes room', async () => {
  const page = await openGroup('dialogs', { width: 1280 })
  await open(page, 'large')
  // An input has no text content, so the focused element is recognised by its label here.
  expect(await page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe(
    'Search settings',
  )
  const frame = () => dialogs(page).boundingBox()
  await expect.poll(frame).toMatchObject({ width: 880, height: 640 })
  const edge = page.getByRole('separator', { name: 'Settings navigation' })
  // End moves the separator as far as it goes: 300 of the dialog's 880 pixels, which leaves 580.
  await edge.press('End')
  expect((await page.locator('.large-dialog-side').boundingBox())!.width).toBe(300)
  await page.setViewportSize({ width: 500, height: 400 })
  // In a small window a margin of 24 pixels stays on each side: 500 − 48 = 452 and 400 − 48 = 352.
  expect(await frame()).toEqual({ x: 24, y: 24, width: 452, height: 352 })
  await page.getByRole('button', { name: 'Close settings' }).click()
  expect(await dialogs(page).count()).toBe(0)
})

test('a dialog that may not be dismissed outlives every Escape and press outside', async () => {
  const page = await openGroup('dialogs')
  await open(page, 'not dismissible')
  // Without a focused element the keys go to the body, so a key listener on the dialog's content
  // would not hear them.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  for (let press = 0; press < 4; press += 1) await page.keyboard.press('Escape')
  await page.mouse.click(20, 500)
  // The platform closes it on the repeated key, and it comes back with the next event.
  await expect.poll(() => dialogs(page).isVisible()).toBe(true)
  // A close that the platform forced must not be reported as an answer.
  expect(await answers(page)).toBe('')
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(await dialogs(page).count()).toBe(0)
})

test('a non-modal dialog leaves the page alive and closes on Escape inside only', async () => {
  const page = await openGroup('dialogs')
  await open(page, 'non-modal')
  const panel = page.getByRole('dialog', { name: 'Find in page' })
  // The click shows that the page is not inert, and it takes the focus out of the panel before
  // Escape is pressed.
  await page.locator('h1').click()
  await page.keyboard.press('Escape')
  expect(await panel.isVisible()).toBe(true)
  // `press` focuses the field first, so this Escape comes from inside the panel.
  await panel.getByRole('textbox').press('Escape')
  expect(await panel.count()).toBe(0)
})

test('a question starts on Cancel and confirms by click or by Enter in a field', async () => {
  const page = await openGroup('dialogs', { locale: 'pt-BR' })
  await open(page, 'question')
  expect(await focused(page)).toBe('Cancelar')
  await page.getByRole('button', { name: 'Confirmar' }).click()
  expect(await answers(page)).toBe('confirm')
  // The question has to be gone before the next state is opened, because a modal dialog blocks the
  // buttons behind it.
  await page.keyboard.press('Escape')

  await open(page, 'with a field')
  const field = page.getByRole('textbox', { name: 'Server name' })
  // Enter must not confirm before anything is typed. The empty answers below also show that the
  // earlier 'confirm' does not carry over to a newly opened question.
  await field.press('Enter')
  expect(await answers(page)).toBe('')
  await field.fill('atlas')
  await field.press('Enter')
  expect(await answers(page)).toBe('confirm')
})

test('nothing answers or closes a question while its action runs', async () => {
  const page = await openGroup('dialogs')
  await open(page, 'busy')
  const confirm = page.getByRole('button', { name: 'Delete Desk' })
  expect(await confirm.getAttribute('aria-busy')).toBe('true')
  expect(await confirm.isDisabled()).toBe(true)
  expect(await page.getByRole('button', { name: 'Cancel' }).isDisabled()).toBe(true)
  for (let press = 0; press < 3; press += 1) await page.keyboard.press('Escape')
  expect(await dialogs(page).isVisible()).toBe(true)
  expect(await answers(page)).toBe('')
})

test('on a phone a dialog is a sheet that a swipe expands and dismisses', async () => {
  const page = await openGroup('dialogs', { sheets: true, height: 800 })
  await open(page, 'long form')
  const sheet = dialogs(page)
  await untilStill(page)
  // Measured only once the opening movement is over, since the swipe starts from this position.
  const resting = await sheet.boundingBox()
  expect(resting).toMatchObject({ x: 0, width: 390 })
  // The sheet stands on the bottom edge of the 800 pixel high screen; zero digits allow a
  // difference of less than half a pixel.
  expect(resting!.y + resting!.height).toBeCloseTo(800, 0)

  await swipe(page, { from: resting!.y + 12, to: 20, steps: 4 })
  await expect.poll(() => sheet.getAttribute('data-sheet-expanded')).toBe('')
  await untilStill(page)
  expect((await sheet.boundingBox())!.height).toBeCloseTo(800, 0)

  // The expanded sheet fills the screen, so 12 is again 12 pixels below its top edge.
  await swipe(page, { from: 12, to: 780, steps: 12 })
  await expect.poll(() => sheet.count()).toBe(0)
  expect(await answers(page)).toBe('close')
})

test('on a phone a sheet that may not be dismissed springs back', async () => {
  const page = await openGroup('dialogs', { sheets: true, height: 800 })
  await open(page, 'not dismissible')
  await untilStill(page)
  const resting = await dialogs(page).boundingBox()
  await swipe(page, { from: resting!.y + 12, to: 780, steps: 6 })
  // The drag has to be over before stillness means anything; otherwise the sheet could be measured
  // where the finger left it.
  await expect.poll(() => dialogs(page).getAttribute('data-sheet-dragging')).toBe(null)
  await untilStill(page)
  expect(await dialogs(page).boundingBox()).toEqual(resting)
  expect(await answers(page)).toBe('')
})

test.each(['light', 'dark'] as const)('dialogs have no serious finding in %s', async (theme) => {
  const page = await openGroup('dialogs', { theme })
  for (const state of ['form', 'large', 'failed', 'with a field']) {
    await open(page, state)
    expect(await accessibilityFindings(page)).toEqual([])
    await page.keyboard.press('Escape')
  }
})

/** One finger going straight up or down at a steady pace, in the middle of the screen. */
async function swipe(page: Page, { from, to, steps }: { from: number; to: number; steps: number }) {
  // Playwright's own touchscreen only taps, so the moves go through the DevTools protocol, which
  // ties this helper to Chromium.
  const client = await page.context().newCDPSession(page)
  // The protocol wants no touch points at the end of a touch, hence the optional `y`. The `x` of
  // 195 is half of the 390 pixel wide screen.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    client.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: y === undefined ? [] : [{ x: 195, y }],
    })
  await touch('touchStart', from)
  for (let step = 1; step <= steps; step += 1) {
    // The pause makes `steps` set the speed: from 12 to 780 in 12 steps is 64 pixels each time,
    // over at least 192 ms, while 4 steps make a quick flick.
    await page.waitForTimeout(16)
    await touch('touchMove', from + ((to - from) * step) / steps)
  }
  await touch('touchEnd')
}
