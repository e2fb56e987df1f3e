/*
 * Checks where a dragged tree item or task would open, by dropping at points of a real dock with
 * known measures. Each case builds its own scene, and describe() turns the target into words such
 * as 'left tabs', because group ids are made by the dock.
 */
import { createDock } from '@zarvo/ui/dock'
import { expect, test } from 'vitest'
import { taskDestination, treeDestination } from './destinations.ts'

/** Two groups beside each other, 400 wide and 400 high: notes on the left, a canvas on the right. */
function scene() {
  const dock = createDock()
  // Two groups of 400 and 1 left over between them.
  dock.area = { width: 801, height: 400 }
  // Both go into one group, and b, added last, is the one in front.
  for (const id of ['a', 'b']) dock.add({ id, title: '', content: undefined })
  dock.add({ id: 'canvas', title: '', content: undefined }, { side: 'right' })
  const [left, right] = dock.groups.map(({ id }) => id)
  const names = new Map([
    [left, 'left'],
    [right, 'right'],
  ])
  const kindOf = (tab: string) => (tab === 'canvas' ? 'canvas' : 'page')
  const describe = (target = undefined as ReturnType<typeof treeDestination>) =>
    target && `${names.get(target.place.group)} ${target.place.side ?? 'tabs'}`
  return { scene: { dock, strip: 28, kindOf }, describe }
}

// A y of 10 lies on the strip, which is 28 high. At 795 the right edge at 801 is 6 away, under the
// 24 of EDGE, so the canvas doesn't take the page. The point 300, 300 is 100 from both the right
// and the bottom edge, and the bottom wins.
test.each([
  ['a', 'page', 100, 10, 'left tabs', 'a tab in the back comes to the front'],
  ['b', 'page', 100, 10, undefined, 'it is in front there'],
  ['b', 'page', 30, 200, 'left left', 'out of its own group'],
  ['c', 'page', 200, 390, 'left bottom', ''],
  ['c', 'page', 300, 300, 'left bottom', 'on the diagonal'],
  ['c', 'page', 600, 200, undefined, 'the canvas takes it as a card'],
  ['c', 'page', 795, 200, 'right right', 'near the edge of a canvas'],
  ['c', 'web-link', 700, 200, 'right right', 'no canvas has cards of it'],
  ['canvas', 'canvas', 700, 200, undefined, 'alone in its group'],
  ['canvas', 'canvas', 30, 200, 'left left', ''],
])('%s, a %s, dropped at %i, %i goes to %s: %s', (id, kind, x, y, expected, _why) => {
  const { scene: given, describe } = scene()
  expect(describe(treeDestination({ x, y }, { id, kind }, given))).toBe(expected)
})

test('a task opens wherever it is dropped', () => {
  const { scene: given, describe } = scene()
  // The point 600, 30 is just below the strip. A task has no card on a canvas, so it opens beside
  // it even far from the edges.
  const at = (x: number, y: number) => describe(taskDestination({ x, y }, given))
  expect([at(100, 10), at(600, 30), at(700, 200)]).toEqual([
    'left tabs',
    'right top',
    'right right',
  ])
})
