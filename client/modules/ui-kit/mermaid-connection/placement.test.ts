/*
 * Checks the arithmetic of `placeBeside` with plain boxes and no DOM. Each case gives a node and a
 * canvas, and expects the form's left and top, or nothing.
 */
import { expect, test } from 'vitest'
import { placeBeside } from './placement.ts'

const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})
const window = box(0, 0, 1000, 800)
const canvas = box(200, 100, 600, 500)

// With 8 pixels kept free, the canvas leaves 208 to 792 across and 108 to 592 down. The first form
// is centred at 450 - 130 = 320 and starts at 240 + 8 = 248. In the second it would end at 668, so
// it goes above, at 500 - 8 - 120 = 372.
test.each([
  ['under the node', box(400, 200, 100, 40), canvas, [320, 248]],
  ['over a node near the lower edge', box(400, 500, 100, 40), canvas, [320, 372]],
  ['inside the canvas beside a node at its edge', box(210, 200, 40, 40), canvas, [208, 248]],
  ['about the part of a node that can be seen', box(0, 200, 608, 40), canvas, [278, 248]],
  [
    'inside the window where the canvas goes beyond it',
    box(900, 200, 80, 40),
    box(0, 0, 2000, 2000),
    [732, 248],
  ],
  ['nowhere while the node is out of sight', box(400, 600, 100, 40), canvas, undefined],
  ['nowhere in a canvas without room', box(0, 0, 40, 40), box(0, 0, 12, 400), undefined],
])('%s', (_, node, around, place) => {
  const placement = placeBeside(node, around, window, { width: 260, height: 120 })
  expect(placement && [placement.left, placement.top]).toEqual(place)
})

// The room is 200 - 16 = 184. Centring would give a left of -52, which is held at 8.
test('a form wider than the canvas is as wide as there is room', () => {
  const placement = placeBeside(box(20, 20, 40, 40), box(0, 0, 200, 400), window, {
    width: 260,
    height: 120,
  })
  expect(placement).toEqual({ left: 8, top: 68, maxWidth: 184 })
})
