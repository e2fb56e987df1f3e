/*
 * Sends raw touches to the gallery's list and checks how far the refresh indicator opens, when it
 * arms and how often a refresh follows. A shared helper performs one whole gesture and returns
 * what the indicator showed at its furthest point. The expected heights follow from the slop,
 * resistance and limits in pull.ts, so a change to those constants changes the numbers here.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

type Point = [x: number, y: number]

/** Touches the list’s `from`, goes through `path` relative to it, and reads the indicator there. */
async function pull(page: Page, from: string, path: Point[]) {
  const client = await page.context().newCDPSession(page)
  const box = (await page.getByText(from, { exact: true }).boundingBox())!
  // The finger lands just inside the text's box, and path points are offsets from there.
  const origin: Point = [box.x + 20, box.y + 8]
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', point?: Point) =>
    client.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: point ? [{ x: origin[0] + point[0], y: origin[1] + point[1] }] : [],
    })
  await touch('touchStart', [0, 0])
  for (const point of path) await touch('touchMove', point)
  const indicator = page.locator('.pull-refresh')
  // Read before the finger lifts, because the end of the touch sets the pulled height back to 0.
  const seen = await indicator.evaluate((element) => ({
    height: Number.parseFloat((element as HTMLElement).style.height),
    armed: element.hasAttribute('data-armed'),
  }))
  await touch('touchEnd')
  return seen
}

const refreshed = async (page: Page) => Number(await page.locator('[data-refreshed]').innerText())
/**
 * The first step of 10 is already beyond the slop of 6, so the drag starts there.
 */
const down = (distance: number): Point[] => [
  [0, 10],
  [0, distance / 2],
  [0, distance],
]

test('a pull arms at its distance, refreshes and ends after a failure too', async () => {
  const page = await openGroup('pull-to-refresh', { sheets: true })
  // (100 - 6) * 0.5 = 47, which is short of the 56 that arms.
  expect(await pull(page, 'Note 1', down(100))).toEqual({ height: 47, armed: false })
  expect(await refreshed(page)).toBe(0)
  // (250 - 6) * 0.5 = 122, cut to the largest pull of 96.
  expect(await pull(page, 'Note 1', down(250))).toEqual({ height: 96, armed: true })
  await expect.poll(() => refreshed(page)).toBe(1)
  const status = page.getByRole('status')
  expect(await status.innerText()).toBe('Refreshing…')
  // No second pull while one refreshes.
  expect(await pull(page, 'Note 1', down(200))).toEqual({ height: 40, armed: false })
  // Waiting for the empty status lets the refresh end, so the count would show a second one.
  await expect.poll(() => status.innerText()).toBe('')
  expect(await refreshed(page)).toBe(1)
})

test('other gestures never pull', async () => {
  const page = await openGroup('pull-to-refresh', { sheets: true })
  // The first step is 20 across and 8 down, which drops the gesture; the long way down after it
  // must not revive it.
  const sideways: Point[] = [
    [20, 8],
    [40, 150],
  ]
  expect((await pull(page, 'Note 1', sideways)).height).toBe(0)
  expect((await pull(page, 'Drag me sideways', down(200))).height).toBe(0)
  // A single pixel of scroll is enough to rule a pull out.
  await page.locator('.gallery-list').evaluate((list) => list.scrollTo(0, 1))
  expect((await pull(page, 'Note 1', down(200))).height).toBe(0)
  expect(await refreshed(page)).toBe(0)
})

test('lists and web links have no serious finding', async () => {
  for (const group of ['pull-to-refresh', 'web-links']) {
    for (const theme of ['light', 'dark'] as const) {
      const page = await openGroup(group, { theme })
      expect(await accessibilityFindings(page)).toEqual([])
    }
  }
})
