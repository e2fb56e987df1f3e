/*
 * Tests the dock's model without drawing it: tabs are added, moved, closed and resized on a
 * `createDock` object, and its groups, frame and saved layout are checked. A property test runs
 * random sequences of steps and checks the same rules after each, while the tests after it fix
 * exact sizes, the order of return and the refusal of bad layouts. Sizes follow from `area`, so it
 * has to be set before boxes mean anything.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { createDock } from './dock.ts'
import { type DockNode, isGroup } from './layout.ts'
import { dockTabCloseTargets } from './tab-menu.ts'

const AREA = { width: 1200, height: 800 }

/**
 * Without a place each tab joins the active group, so the result is one group with the last id in
 * front.
 */
function opened(...ids: string[]) {
  const dock = createDock()
  dock.area = AREA
  for (const id of ids) dock.add({ id, title: id, content: undefined })
  return dock
}

/** The tabs of every group, and how wide and high each is. */
const shape = (dock: ReturnType<typeof opened>) =>
  dock.groups.map(({ id, tabs }) => {
    const { width, height } = dock.frame.boxes.get(id)!
    return `${tabs.join(' ')}: ${width} × ${height}`
  })

/** A split of one part, or one within another of its direction, could never be resized as it looks. */
function expectSound(node: DockNode, within?: string) {
  // A group must show one of its own tabs. A split needs at least two parts, and its direction
  // must differ from that of the split around it: a row within a row belongs in one flat row.
  if (isGroup(node)) {
    expect(node.tabs).toContain(node.active)
    return
  }
  expect(node.parts.length).toBeGreaterThan(1)
  expect(node.direction).not.toBe(within)
  for (const part of node.parts) expectSound(part.node, node.direction)
}

test('whatever is done, each tab has one place and the groups fill the dock', () => {
  const side = fc.constantFrom('left', 'right', 'top', 'bottom', undefined)
  // Ten tab ids and forty steps make it likely that ids come up again, so tabs are moved and
  // closed as well as added. `group` is a position in the list of groups and may point past its
  // end.
  const step = fc.record({
    act: fc.constantFrom('add', 'move', 'close', 'resize', 'reload'),
    tab: fc.nat(9).map(String),
    group: fc.option(fc.nat(5), { nil: undefined }),
    side,
    even: fc.boolean(),
    size: fc.nat(1200),
  })
  fc.assert(
    fc.property(fc.array(step, { maxLength: 40 }), (steps) => {
      const dock = opened()
      const ids = new Set<string>()
      for (const { act, tab, group: place, side: to, even, size } of steps) {
        // A position past the end gives undefined, which is the same as naming no group.
        const group = place === undefined ? undefined : dock.groups[place]?.id
        if (act === 'close') {
          dock.close(tab)
          ids.delete(tab)
        } else if (act === 'resize') {
          const sash = dock.frame.sashes[0]
          // The random size is brought within the sash's own limits first, so what is tested here
          // is resizing within them.
          if (sash) dock.resize(sash, Math.min(sash.max, Math.max(sash.min, size)))
        } else if (act === 'reload') {
          // The trip through JSON shows that a layout survives being stored as text. Loading it
          // must then bring back the same active tab.
          const saved = JSON.parse(JSON.stringify(dock.save()))
          const { active } = dock
          dock.load(saved, [...dock.tabs.values()])
          expect(dock.active).toBe(active)
        } else if (ids.has(tab)) dock.move(tab, { group, side: to, even })
        else {
          dock.add({ id: tab, title: tab, content: undefined }, { group, side: to, even })
          ids.add(tab)
          expect(dock.active).toBe(tab)
        }

        // Sorted lists are compared, so a tab that is lost and a tab that stands in two groups
        // both show up.
        expect(dock.groups.flatMap(({ tabs }) => tabs).toSorted()).toEqual([...ids].toSorted())
        expect(ids.size === 0 ? dock.active : ids.has(dock.active!)).toBe(
          ids.size === 0 ? undefined : true,
        )
        const { root } = dock.save()
        // With no tabs left the root is null, and there is no area to add up.
        if (!root) continue
        expectSound(root)
        // The lines between the groups take the rest.
        const covered = [...dock.frame.boxes.values()].map(({ width, height }) => width * height)
        // A line is one pixel thick, so its length is also its area: the height between parts of a
        // row, the width between parts of a column.
        const lines = dock.frame.sashes.map(({ direction, box }) =>
          direction === 'row' ? box.height : box.width,
        )
        const all = [...covered, ...lines].reduce((sum, area) => sum + area, 0)
        // Exact equality works because boxes have whole pixels. Two columns of 1200 × 800, for
        // instance, share 1199 pixels of width, and the line takes the last.
        expect(all).toBe(AREA.width * AREA.height)
      }
    }),
  )
})

test('a drop halves a group, and groups that code adds share evenly', () => {
  const dock = opened('a')
  // Called anew for each tab, because adding one makes its group the active one. Each new group
  // therefore goes to the right of the one before.
  const beside = (even: boolean) => ({ group: dock.activeGroup!.id, side: 'right' as const, even })
  dock.add({ id: 'b', title: '', content: undefined }, beside(true))
  dock.add({ id: 'c', title: '', content: undefined }, beside(true))
  // Two lines leave 1198 pixels for three equal shares. Their edges at 399.33 and 798.67 are
  // rounded to 399 and 799, which makes the middle group one wider.
  expect(shape(dock)).toEqual(['a: 399 × 800', 'b: 400 × 800', 'c: 399 × 800'])
  dock.add({ id: 'd', title: '', content: undefined }, beside(false))
  // Three lines leave 1197, a third of which is 399. Group c gives half of its third to d, and
  // 199.5 each comes out as 200 and 199.
  expect(shape(dock).slice(2)).toEqual(['c: 200 × 800', 'd: 199 × 800'])
})

test('no part is resized below what its tabs need', () => {
  const dock = opened('a')
  const minimum = { width: 500, height: 100 }
  dock.add({ id: 'b', title: '', content: undefined, minimum }, { side: 'right' })
  const [sash] = dock.frame.sashes
  // The lower limit is the default width that a needs. The upper one is 1200 less the line and the
  // 500 that b needs.
  expect([sash!.min, sash!.max]).toEqual([120, 699])
  dock.resize(sash!, 699)
  // Of 700 pixels, 699 remain beside the line. By its share b would get about 291, so its minimum
  // takes over and a is left with 199.
  dock.area = { width: 700, height: 800 }
  expect(shape(dock)).toEqual(['a: 199 × 800', 'b: 500 × 800'])
})

test('closing a tab brings back the one before it', () => {
  const dock = opened('a', 'b', 'c', 'd')
  // The order of use is now a, b, d, c. Moving d puts it last, so closing d, whose group goes with
  // it, leads back to c, and closing c leads to b.
  for (const id of ['b', 'd', 'c']) dock.activate(id)
  dock.move('d', { group: dock.activeGroup!.id, side: 'bottom' })
  dock.close('d')
  expect(dock.active).toBe('c')
  dock.close('c')
  expect(dock.active).toBe('b')
})

test('a layout that does not fit its tabs is refused, and leaves all as it was', () => {
  const dock = opened('a', 'b')
  const tabs = [...dock.tabs.values()]
  const { root } = dock.save()
  // In turn: no layout, no root for two tabs, a tab left out, a tab named twice, and a split with
  // one part of no share.
  const bad: unknown[] = [
    undefined,
    { root: null },
    { root: { ...root, tabs: ['a'] } },
    { root: { ...root, tabs: ['a', 'b', 'a'] } },
    { root: { id: 's', direction: 'row', parts: [{ share: 0, node: root }] } },
  ]
  // The layout is checked before the dock is emptied, so a refusal comes while the old tabs are
  // still in place.
  for (const saved of bad) expect(() => dock.load(saved, tabs), JSON.stringify(saved)).toThrow()
  expect(dock.groups[0]?.tabs).toEqual(['a', 'b'])
})

// `close-saved` spares the unsaved tab, and the other actions take it along. `constructor` is a
// name that plain objects inherit, so looking an action up by name must not find it.
test.each([
  ['close', 'b'],
  ['close-others', 'a c d'],
  ['close-right', 'c d'],
  ['close-left', 'a'],
  ['close-saved', 'a b d'],
  ['close-all', 'a b c d'],
  ['constructor', ''],
])(
  '%s on the second of four tabs, of which the third is unsaved, closes “%s”',
  (action, closed) => {
    const ids = ['a', 'b', 'c', 'd']
    expect(dockTabCloseTargets(ids, 'b', action, (id) => id === 'c').join(' ')).toBe(closed)
    // An id that is not in the list closes nothing, even with `close-all`.
    expect(dockTabCloseTargets(ids, 'gone', action, () => false)).toEqual([])
  },
)
