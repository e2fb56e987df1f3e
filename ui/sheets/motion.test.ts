/*
 * Checks the drag geometry without a browser: a drag and a distance go through draggedPose, and
 * the resulting pose with a speed through releaseTarget.
 */
import { expect, test } from 'vitest'
import { draggedPose, releaseTarget, rubberBand, settleDuration, type SheetDrag } from './motion.ts'

/** A sheet of 400 pixels at the foot of a screen of 800. */
const resting: SheetDrag = {
  bottom: 800,
  restingHeight: 400,
  windowHeight: 800,
  fromExpanded: false,
  expandable: true,
  dismissible: true,
}

// The resting top is at 400. Going away takes offset + 200 * speed above 0.35 * 400 = 140, so 141
// leaves and 139 stays; expanding takes a top above 400 / 2, so -201 (top 199) expands. From
// expanded the limit is 0.6 * 400 = 240, and 700 gives an offset of 300.
test.each<[string, Partial<SheetDrag>, number, number, string]>([
  ['over a third of its height down', {}, 141, 0, 'gone'],
  ['less than that', {}, 139, 0, 'rest'],
  ['a flick down', {}, 10, 0.7, 'gone'],
  ['a flick that may not dismiss', { dismissible: false }, 300, 2, 'rest'],
  ['more than halfway up', {}, -201, 0, 'expanded'],
  ['less than halfway up', {}, -199, 0, 'rest'],
  ['up, but with nothing more to show', { expandable: false }, -390, -1, 'rest'],
  ['from the top to the resting place', { fromExpanded: true }, 400, 0, 'rest'],
  ['from the top to the foot', { fromExpanded: true }, 700, 0, 'gone'],
])('%s', (_, change, distance, speed, target) => {
  const drag = { ...resting, ...change }
  expect(releaseTarget(drag, draggedPose(drag, distance), speed)).toBe(target)
})

test('what may not move follows a little, and never further than its limit', () => {
  const { offset } = draggedPose({ ...resting, dismissible: false }, 10_000)
  const { height } = draggedPose({ ...resting, expandable: false }, -10_000)
  expect([offset, height - 400].every((stretch) => stretch > 40 && stretch < 48)).toBe(true)
  expect([rubberBand(0), rubberBand(-5)]).toEqual([0, 0])
  expect(rubberBand(20)).toBeGreaterThan(rubberBand(10))
})

// By 2.25 * 100 / speed, 1 gives 225, 20 gives 11.25 raised to 160, and 0.3 gives 750 cut to 360;
// 0.1 is too slow and takes the fixed 300.
test('a slow release takes its time, a fast one is carried on within limits', () => {
  expect([0.1, 1, 20, 0.3].map((speed) => settleDuration(100, speed))).toEqual([300, 225, 160, 360])
})
