/*
 * Checks whole routes between two fixed cards down to their exact corners, path data and label
 * place, then the corner and rounding helpers alone. A route needs a field built from the cards
 * first, because its padding and obstacles come from there. The expected numbers follow from the
 * routing constants and move with them.
 */
import { expect, test } from 'vitest'
import { routeConnection, routeField } from './connection-routing.ts'
import { roundedPath, simplify } from './lines.ts'

const cards = [
  { id: 'a', x: 0, y: 0, width: 240, height: 240 },
  { id: 'b', x: 400, y: 100, width: 240, height: 240 },
]
const aRight = { x: 240, y: 120, side: 'right', nodeId: 'a' } as const
const aLeft = { x: 0, y: 120, side: 'left', nodeId: 'a' } as const
const bLeft = { x: 400, y: 220, side: 'left', nodeId: 'b' } as const
const bRight = { x: 640, y: 220, side: 'right', nodeId: 'b' } as const

// In lane 1 the stub is 18 + 14 = 32 long and ends at x 272, and the guide lies 36 + 24 = 60 above
// the higher tip, at y 60.
test.each([
  ['between two cards', aRight, bLeft, 0, '240,120 382,120 382,220 400,220'],
  ['beside another one', aRight, bLeft, 1, '240,120 272,120 272,60 272,220 400,220'],
  ['back into its port', aRight, aRight, 0, '240,120 258,120 258,84 294,84 294,120 240,120'],
  ['over both cards', bRight, aLeft, 0, '640,220 658,220 658,-18 -18,-18 -18,120 0,120'],
])('a connection leads %s', (_, from, to, lane, corners) => {
  const { points, blocked } = routeConnection(from, to, routeField(cards), { lane })
  expect(points.map(({ x, y }) => `${x},${y}`).join(' ')).toBe(corners)
  expect(blocked).toBe(false)
})

test('a free line has rounded corners, a label and pieces to grab', () => {
  const route = routeConnection(
    { x: 0, y: 0, side: 'right' },
    { x: 100, y: 50, side: 'left' },
    routeField([]),
  )
  expect(route.path).toBe('M 0 0 L 74 0 Q 82 0 82 8 L 82 42 Q 82 50 90 50 L 100 50')
  expect(route.label).toEqual({ x: 50, y: -22 })
  // The stubs of 18 at both ends are missing here, since only the legs between their tips yield
  // segments.
  expect(route.segments.map(({ from, to }) => [from.x, from.y, to.x, to.y])).toEqual([
    [18, 0, 82, 0],
    [82, 0, 82, 50],
  ])
})

test('cards that stand close leave the line a third of their gap', () => {
  const close = routeField([cards[0]!, { ...cards[1]!, x: 270 }])
  expect(close.padding).toBe(10)
  const { path } = routeConnection(aRight, { ...bLeft, x: 270 }, close)
  expect(path).toContain('Q')
})

test('a routing point inside a card is reached, and the line is marked as blocked', () => {
  const { points, blocked } = routeConnection(aRight, bLeft, routeField(cards), {
    waypoints: [{ x: 500, y: 200 }],
  })
  expect(blocked).toBe(true)
  // The search gives up on a stop inside a box, so the fallback goes across to x 500 first, then
  // down.
  expect(points).toContainEqual({ x: 500, y: 120 })
})

test('a line keeps the corner of a way back, and short sides round less', () => {
  const line = (...xs: number[]) => xs.map((x) => ({ x, y: 0 }))
  expect(simplify(line(0, 10, 10, 20))).toEqual(line(0, 20))
  expect(simplify(line(0, 10, 5))).toEqual(line(0, 10, 5))
  // The first side is 6 long, so half of it, 3, replaces the radius of 8.
  expect(roundedPath([...line(0, 6), { x: 6, y: 50 }], 8)).toBe('M 0 0 L 3 0 Q 6 0 6 3 L 6 50')
})
