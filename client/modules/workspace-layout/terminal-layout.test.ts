/*
 * Builds small layout trees, runs one tiling operation on them and compares the outcome as a
 * single line of text. `pane` and `split` make the input, `drawn` turns a tree into that line,
 * with each child's weight written after it. The last table feeds `parseTerminalLayout` raw values
 * and expects either the pane order or an error message.
 */
import { expect, test } from 'vitest'
import {
  gridLayout,
  insertLayoutPane,
  layoutPanes,
  parseTerminalLayout,
  removeLayoutPane,
  type TerminalLayout,
} from './index.ts'

/**
 * Sixteen characters is the shortest key that `isPaneKey` accepts, so 'a' becomes an a and fifteen
 * hyphens.
 */
const pane = (name: string) => name.padEnd(16, '-')
const [a, b, c, d, e] = ['a', 'b', 'c', 'd', 'e'].map(pane) as [
  string,
  string,
  string,
  string,
  string,
]
/**
 * Children that are not strings pass through unchanged, which lets a test nest splits or hand over
 * odd values. The id is the same each time, so nested splits need another one to get through the
 * parser.
 */
const split = (direction: 'row' | 'column', ...children: (readonly [unknown, number])[]) => ({
  id: pane('split'),
  direction,
  children: children.map(([child]) => (typeof child === 'string' ? { pane: child } : child)),
  weights: children.map(([, weight]) => weight),
})
const ab = () => parseTerminalLayout(split('row', [a, 1], [b, 1]), [a, b])

/** A tree in one line: `a1 | (b1 / c1)0.5`. */
function drawn(layout: TerminalLayout): string {
  if (!layout) return ''
  if ('pane' in layout) return layout.pane.replaceAll('-', '')
  const parts = layout.children.map((child, place) => {
    const text = 'pane' in child ? drawn(child) : `(${drawn(child)})`
    return text + layout.weights[place]
  })
  return parts.join(layout.direction === 'row' ? ' | ' : ' / ')
}

test('a grid has rows of so many panes', () => {
  // Five panes in twos give slices of 2, 2 and 1. The last row has a single pane and stays a bare
  // leaf, hence no brackets around e.
  expect(drawn(gridLayout([a, b, c, d, e], 2))).toBe('(a1 | b1)1 / (c1 | d1)1 / e1')
  expect([drawn(gridLayout([a], 3)), drawn(gridLayout([], 3))]).toEqual(['a', ''])
})

test.each([
  ['right', 'a1 | b0.5 | c0.5'],
  ['left', 'a1 | c0.5 | b0.5'],
  ['bottom', 'a1 | (b1 / c1)1'],
  ['top', 'a1 | (c1 / b1)1'],
] as const)('a pane on the %s of another one shares its room', (side, expected) => {
  const before = ab()
  expect(drawn(insertLayoutPane(before, c, b, side))).toBe(expected)
  expect(drawn(before)).toBe('a1 | b1')
})

test('what is left of a split of two takes its place', () => {
  const layout = insertLayoutPane(insertLayoutPane(ab(), c, b, 'right'), d, a, 'top')
  // c lies in the direction of the row, so it joins it and halves b's weight. d goes across it, so
  // a's place becomes a column that keeps the weight 1.
  expect(drawn(layout)).toBe('(d1 / a1)1 | b0.5 | c0.5')
  expect(drawn(removeLayoutPane(layout, a))).toBe('d1 | b0.5 | c0.5')
  expect(drawn(removeLayoutPane(removeLayoutPane(layout, b), c))).toBe('d1 / a1')
  expect(removeLayoutPane({ pane: a }, a)).toBeUndefined()
})

const many = Array.from({ length: 17 }, (_, index) => pane(`many${index}`))
/** Pairs within pairs. */
const deep = many.reduceRight<unknown>((inner, id, place) => {
  // Seventeen splits and eighteen leaves make 35 nodes. The innermost split is visited as node 33
  // at depth 16, so the node limit stops the parser before the depth limit does.
  const own = { ...split('row', [id, 1], [inner ?? { pane: pane('last') }, 1]) }
  return { ...own, id: pane(`split${place}`) }
}, undefined)

test.each<[string, unknown, string[], string | undefined]>([
  ['the most weight', split('row', [a, 100], [b, 1]), [a, b], undefined],
  ['too much weight', split('row', [a, 100.5], [b, 1]), [a, b], 'Invalid terminal split'],
  ['no weight', split('row', [a, 0], [b, 1]), [a, b], 'Invalid terminal split'],
  ['one child', split('row', [a, 1]), [a], 'Invalid terminal split'],
  ['a pane twice', split('row', [a, 1], [a, 1]), [a, b], 'Invalid terminal layout pane'],
  ['a pane too few', { pane: a }, [a, b], 'Missing terminal layout pane'],
  ['too many nodes', deep, [...many, pane('last')], 'Invalid terminal layout'],
  ['nothing for no panes', null, [], undefined],
  ['something for no panes', { pane: a }, [], 'Invalid empty terminal layout'],
  ['nothing for a pane', null, [a], 'Invalid terminal layout'],
])('%s', (_case, value, panes, failure) => {
  const parse = () => parseTerminalLayout(value, panes)
  if (failure) expect(parse).toThrow(failure)
  else expect(layoutPanes(parse())).toEqual(panes)
})
