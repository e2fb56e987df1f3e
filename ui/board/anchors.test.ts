/*
 * Checks by worked numbers how placeHandles spreads crowded points along one axis and how long the
 * leaders become.
 */
import { expect, test } from 'vitest'
import { placeHandles, type AnchorHandle } from './anchors.ts'

const at = (x: number, y = 0): AnchorHandle => ({
  key: `${x} ${y}`,
  point: { x, y },
  label: 'Point',
})

// With a hit size of 6 the gap is 8 / scale. In the last row three points need 16 but span 2, so
// 14 is missing: the outer ones move by 7 and the middle one stays.
test.each([
  { points: [at(0), at(4)], scale: 1, places: [-2, 6], leaders: [2, 2] },
  { points: [at(0), at(4)], scale: 2, places: [0, 4], leaders: [0, 0] },
  { points: [at(3), at(3), at(3)], scale: 0.1, places: [3, 3, 3], leaders: [0, 0, 0] },
  { points: [at(0), at(1), at(2)], scale: 1, places: [-7, 1, 9], leaders: [7, 0, 7] },
])('handles at $places for a scale of $scale', ({ points, scale, places, leaders }) => {
  const placed = placeHandles(points, scale, 6)
  expect(placed.map(({ place }) => place.x)).toEqual(places)
  expect(placed.map(({ leader }) => leader.length)).toEqual(leaders)
})
