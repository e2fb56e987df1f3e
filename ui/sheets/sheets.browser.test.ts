/*
 * Drives bottom sheets in a real page with raw touch events and checks where they end up. Each
 * test opens a gallery page in sheet mode and a sheet by its button, then compares the sheet's
 * box, its drag attribute or its presence before and after a gesture. Positions are viewport
 * pixels, so a sheet has to be at rest before its box can serve as a baseline.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup, untilStill } from '../gallery/browser.ts'

interface Point {
  x: number
  y: number
}

/** Fingers on the screen, by where each of them is. */
async function fingers(page: Page) {
  // Playwright's own tap cannot hold or move a finger, so touches go through the DevTools
  // protocol, which ties these tests to Chromium.
  const client = await page.context().newCDPSession(page)
  // Each event lists the fingers that are down at that moment, so a second finger has to be
  // repeated in each move, and the end of a touch carries an empty list.
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: Point[]) =>
    client.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    down: (...points: Point[]) => send('touchStart', points),
    move: (...points: Point[]) => send('touchMove', points),
    up: () => send('touchEnd', []),
  }
}

async function openSheet(page: Page, name: string) {
  await page.getByRole('button', { name, exact: true }).tap()
  const sheet = page.locator('.editor-sheet')
  await sheet.waitFor()
  await untilStill(page)
  return sheet
}

/**
 * The text has to match one visible element: several make the locator throw, and a hidden one has
 * no box.
 */
const middleOf = async (page: Page, text: string): Promise<Point> => {
  const { x, y, width, height } = (await page.getByText(text).boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

test('a drag moves and dims the sheet, and a short one leaves it where it was', async () => {
  const page = await openGroup('sheets', { sheets: true })
  const sheet = await openSheet(page, 'Sound')
  const rest = await sheet.boundingBox()
  const finger = await fingers(page)
  const { x, y } = await middleOf(page, 'Drags the sheet')
  await finger.down({ x, y })
  // The browser tells of a finger only once it has clearly moved; the drag is measured from there.
  await finger.move({ x, y: y + 20 })
  await finger.move({ x, y: y + 50 })
  // A release is judged by speed as well as distance, so the pause and the one-pixel move after it
  // let the finger lift slowly rather than as a flick.
  await page.waitForTimeout(150)
  await finger.move({ x, y: y + 51 })
  // The finger is 51 below its start, but the first 20 are not counted, which leaves 31.
  expect((await sheet.boundingBox())!.y).toBeCloseTo(rest!.y + 31, 0)
  const scrim = () =>
    sheet.evaluate((element) => Number(getComputedStyle(element).getPropertyValue('--sheet-scrim')))
  expect(await scrim()).toBeLessThan(1)
  await finger.up()
  await expect.poll(() => sheet.getAttribute('data-sheet-dragging')).toBe(null)
  await untilStill(page)
  expect([await sheet.boundingBox(), await scrim()]).toEqual([rest, 1])
})

test('what wants the finger for itself never drags the sheet', async () => {
  const page = await openGroup('sheets', { sheets: true })
  const sheet = await openSheet(page, 'Sound')
  const rest = await sheet.boundingBox()
  const finger = await fingers(page)
  const slider = (await page.getByRole('slider').boundingBox())!
  const starts = [
    await middleOf(page, 'Draws with the finger'),
    { x: slider.x + slider.width / 2, y: slider.y + slider.height / 2 },
  ]
  for (const { x, y } of starts) {
    await finger.down({ x, y })
    await finger.move({ x, y: y + 20 })
    await finger.move({ x, y: y + 120 })
    // Read while the finger is still down, so a sheet that moved and then sprang back would fail
    // too.
    expect(await sheet.boundingBox()).toEqual(rest)
    await finger.up()
  }

  // A second finger means something else than a drag.
  const { x, y } = await middleOf(page, 'Drags the sheet')
  await finger.down({ x, y }, { x: x + 60, y })
  await finger.move({ x, y: y + 20 }, { x: x + 60, y: y + 20 })
  await finger.move({ x, y: y + 120 }, { x: x + 60, y: y + 120 })
  expect(await sheet.boundingBox()).toEqual(rest)
  await finger.up()
})

test('a long list scrolls first, and drags the sheet only from its top', async () => {
  const page = await openGroup('sheets', { sheets: true })
  const sheet = await openSheet(page, 'Long')
  const finger = await fingers(page)
  // The pull below covers 700 - 400 = 300 pixels, less than the 400 scrolled here, so the list
  // does not reach its top within it.
  await sheet.evaluate((element) => (element.scrollTop = 400))
  await finger.down({ x: 195, y: 400 })
  for (const y of [410, 500, 600, 700]) await finger.move({ x: 195, y })
  await finger.up()
  expect(await sheet.getAttribute('data-sheet-dragging')).toBe(null)
  expect(await sheet.count()).toBe(1)
  // With nothing left to scroll back, nearly the same pull now moves the sheet, far enough to
  // dismiss it.
  await sheet.evaluate((element) => (element.scrollTop = 0))
  await finger.down({ x: 195, y: 400 })
  for (const y of [410, 500, 600, 760]) await finger.move({ x: 195, y })
  await finger.up()
  await expect.poll(() => sheet.count()).toBe(0)
})

test('a lowered sheet shows a strip and leaves the page alive', async () => {
  const page = await openGroup('sheets', { sheets: true, height: 800 })
  const sheet = await openSheet(page, 'Player')
  // The strip is 44 pixels high, so the sheet's top settles at 756 on this screen of 800.
  await expect.poll(async () => (await sheet.boundingBox())!.y).toBeCloseTo(800 - 44, 0)
  const heading = page.getByRole('heading', { name: 'sheets', exact: true })
  // The mark proves that the tap reached the page: a layer lying over the heading would keep it
  // from being set.
  await heading.evaluate((element) => (element.onclick = () => (element.dataset.tapped = '')))
  await heading.tap()
  await page.locator('[data-tapped]').waitFor()
  expect(await sheet.count()).toBe(1)
})
