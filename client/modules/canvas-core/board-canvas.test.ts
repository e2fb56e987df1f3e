/*
 * Checks the geometry of cards and camera with plain numbers, without a page.
 */
import { expect, test } from 'vitest'
import {
  changeCard,
  fitCards,
  placeCard,
  presentationBounds,
  presentationLayout,
} from './board-canvas.ts'
import { edgePanVelocity, screenToCanvas, zoomAt } from './camera.ts'

const box = (x: number, y = 0, width = 240, height = 240) => ({ x, y, width, height })

// 15 pixels at scale 2 are 7.5 units: 17.5 becomes 18, and -17.5 becomes -17.
test.each([
  ['rounds halves up', box(10), 'move', 15, 2, { x: 18 }],
  ['rounds halves up below zero', box(-10), 'move', -15, 2, { x: -17 }],
  ['stays on the canvas', box(99_990), 'move', 50, 1, { x: 100_000 }],
  ['never gets too small', box(0), 'resize', -100, 1, { width: 240, height: 240 }],
  ['never gets too large', box(0, 0, 1900), 'resize', 500, 1, { width: 2000 }],
] as const)('a card %s', (_, before, kind, by, scale, after) => {
  expect(changeCard(before, kind, { x: by, y: 0 }, scale)).toMatchObject(after)
})

test('a compact card is a small square at its own place and keeps its full box', () => {
  // Only the position changes in the layout; the bounds alone shrink to 112.
  const card = { layout: box(0, 0, 560, 420), compact: true, compactPosition: { x: 500, y: 500 } }
  expect(presentationLayout(card)).toEqual(box(500, 500, 560, 420))
  expect(presentationBounds(card, presentationLayout(card))).toEqual(box(500, 500, 112, 112))
})

test('a new card takes the nearest place with room around it', () => {
  expect(placeCard(box(0), [])).toEqual(box(0))
  // 240 plus the clear band of 24 is 264, just free. At 263.9 the card moves to 240 + 64 = 304.
  expect(placeCard(box(264), [box(0)])).toEqual(box(264))
  expect(placeCard(box(263.9), [box(0)])).toEqual(box(304))
  // Every place beside this box is off the canvas, so the preferred one is kept.
  expect(placeCard(box(0), [box(-99_999, -99_999, 400_000, 400_000)])).toEqual(box(0))
})

test('the camera shows all cards, and zooming keeps the point under the pointer', () => {
  // The cards would fit at about 1.61, which is capped at 1.25; 560 units then take 700 pixels,
  // leaving 150 on each side.
  expect(fitCards({ width: 1000, height: 800 }, [box(0, 0, 560, 420)])).toEqual({
    x: 150,
    y: 137.5,
    scale: 1.25,
  })
  const point = { x: 300, y: 200 }
  const zoomed = zoomAt({ x: 40, y: 40, scale: 1 }, point, 10)
  expect(zoomed.scale).toBe(3)
  expect(screenToCanvas(zoomed, point)).toEqual({ x: 260, y: 160 })
})

test('a drag at the edge moves the camera, in a narrow stage too', () => {
  // The margin shrinks from 64 to half the width, 50, so 25 gives half of 720.
  expect(edgePanVelocity({ x: 25, y: 0 }, { width: 100, height: 0 })).toEqual({ x: 360, y: 0 })
  expect(edgePanVelocity({ x: 75, y: 400 }, { width: 100, height: 800 })).toEqual({ x: -360, y: 0 })
})
