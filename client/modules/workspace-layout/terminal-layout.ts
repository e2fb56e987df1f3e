/**
 * How the panes of one view are tiled: splits divide their area among their children, and the leaves
 * name panes. Every operation leaves the tree that it was given as it is.
 */
import { isOneOf } from '@zarvo/basics/values'

export interface TerminalLayoutPane {
  pane: string
}

/**
 * `weights` and `children` belong together by index and must stay equally long. A split has at
 * least two children: the functions here replace a smaller one by what is left of it, and the
 * parser refuses it.
 */
export interface TerminalLayoutSplit {
  id: string
  /** In a row children stand side by side, in a column one above the other. */
  direction: 'row' | 'column'
  children: TerminalLayoutNode[]
  /** Each child's share of the area, relative to the others. */
  weights: number[]
}

export type TerminalLayoutNode = TerminalLayoutPane | TerminalLayoutSplit
/** Nothing for a view without panes. */
export type TerminalLayout = TerminalLayoutNode | undefined

export type LayoutSide = 'left' | 'right' | 'top' | 'bottom'

export const MAX_VIEW_PANES = 16
const MAX_DEPTH = 16
/**
 * Sixteen panes in splits of two or more need at most 15 splits, so 31 nodes, with the deepest
 * leaf at depth 15. Both limits therefore leave room for any tree of a full view.
 */
const MAX_NODES = 32
const MAX_WEIGHT = 100

/**
 * A random UUID has 36 of these characters and fits. The parser applies this to split ids only;
 * pane names are compared with the expected list, so they may have other forms.
 */
export function isPaneKey(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9-]{16,80}$/.test(value)
}

export function isWeight(value: unknown): value is number {
  // `Number.isFinite` converts nothing, so the string '5' is refused, as are NaN and infinity.
  return Number.isFinite(value) && Number(value) > 0 && Number(value) <= MAX_WEIGHT
}

const isPane = (node: TerminalLayoutNode): node is TerminalLayoutPane => 'pane' in node

export function splitLayout(
  direction: TerminalLayoutSplit['direction'],
  children: readonly TerminalLayoutNode[],
  weights: readonly number[] = children.map(() => 1),
): TerminalLayout {
  // One child is returned as it is and no children give undefined, so callers need no special case
  // for short lists.
  if (children.length < 2) return children[0]
  return {
    id: crypto.randomUUID(),
    direction,
    children: [...children],
    weights: [...weights],
  }
}

/** Rows of at most so many panes. */
export function gridLayout(ids: readonly string[], columns: number): TerminalLayout {
  const rows: TerminalLayoutNode[] = []
  // `columns` has to be at least 1, because a step of zero would never move `start` on.
  for (let start = 0; start < ids.length; start += columns) {
    const panes = ids.slice(start, start + columns).map((pane) => ({ pane }))
    const row = splitLayout('row', panes)
    if (row) rows.push(row)
  }
  return splitLayout('column', rows)
}

/**
 * Leaves come depth first, in the order of the children. `members` sorts a view's panes by this
 * order.
 */
export function layoutPanes(layout: TerminalLayout): string[] {
  if (!layout) return []
  return isPane(layout) ? [layout.pane] : layout.children.flatMap(layoutPanes)
}

export function removeLayoutPane(layout: TerminalLayout, paneId: string): TerminalLayout {
  if (!layout) return undefined
  if (isPane(layout)) return layout.pane === paneId ? undefined : layout
  const kept = layout.children.flatMap((child, place) => {
    // A child that vanishes takes its weight with it, and the others keep theirs. Weights 1, 0.5
    // and 0.5 without the first become 0.5 and 0.5, so each now gets half.
    const rest = removeLayoutPane(child, paneId)
    return rest ? [{ rest, weight: layout.weights[place] ?? 1 }] : []
  })
  // A lone survivor moves up into the split's place. Its own weight is dropped, because the parent
  // still holds the weight of that place.
  if (kept.length < 2) return kept[0]?.rest
  return {
    ...layout,
    children: kept.map(({ rest }) => rest),
    weights: kept.map(({ weight }) => weight),
  }
}

/** Puts a pane beside another one, with which it shares that one's room. */
export function insertLayoutPane(
  layout: TerminalLayout,
  paneId: string,
  targetId: string,
  side: LayoutSide,
): TerminalLayoutNode {
  return layout ? insertInto(layout, paneId, targetId, side) : { pane: paneId }
}

/**
 * If no leaf names the target, the result is a tree without the new pane, so the caller has to
 * pass a target that is in it.
 */
function insertInto(
  node: TerminalLayoutNode,
  pane: string,
  target: string,
  side: LayoutSide,
): TerminalLayoutNode {
  const direction = side === 'left' || side === 'right' ? 'row' : 'column'
  const isBefore = side === 'left' || side === 'top'
  if (isPane(node)) {
    if (node.pane !== target) return node
    const pair = isBefore ? [{ pane }, node] : [node, { pane }]
    return splitLayout(direction, pair) ?? node
  }
  // A target directly inside a split of the wanted direction gets a sibling instead of a nested
  // split, which keeps the tree flat. Otherwise the search goes down until it reaches the target's
  // leaf, which turns into a split of two.
  const place = node.children.findIndex((child) => isPane(child) && child.pane === target)
  if (place < 0 || node.direction !== direction) {
    const children = node.children.map((child) => insertInto(child, pane, target, side))
    return { ...node, children }
  }
  // Halving keeps the sum, so the other children's shares don't change: 1 and 1 become 1, 0.5 and
  // 0.5.
  const half = (node.weights[place] ?? 1) / 2
  return {
    ...node,
    children: node.children.toSpliced(isBefore ? place : place + 1, 0, { pane }),
    weights: node.weights.toSpliced(place, 1, half, half),
  }
}

/** A clean copy of a tree from outside, which must name each of these panes once. */
export function parseTerminalLayout(value: unknown, paneIds: readonly string[]): TerminalLayout {
  if (paneIds.length === 0) {
    if (value === undefined || value === null) return undefined
    throw new Error('Invalid empty terminal layout')
  }
  const panes = new Set<string>()
  const splits = new Set<string>()
  let nodes = 0

  function parse(node: unknown, depth: number): TerminalLayoutNode {
    // Nodes are counted before their children are visited, so an oversized tree is given up at
    // node 33 rather than walked to its end.
    nodes += 1
    if (typeof node !== 'object' || node === null || depth > MAX_DEPTH || nodes > MAX_NODES) {
      throw new Error('Invalid terminal layout')
    }
    if ('pane' in node) {
      const { pane } = node
      if (typeof pane !== 'string' || !paneIds.includes(pane) || panes.has(pane)) {
        throw new Error('Invalid terminal layout pane')
      }
      panes.add(pane)
      return { pane }
    }
    const { id, direction, children, weights } = node as Partial<Record<string, unknown>>
    if (
      !isPaneKey(id) ||
      splits.has(id) ||
      !isOneOf(['row', 'column'] as const, direction) ||
      !Array.isArray(children) ||
      children.length < 2 ||
      children.length > MAX_VIEW_PANES ||
      !Array.isArray(weights) ||
      weights.length !== children.length ||
      !weights.every(isWeight)
    ) {
      throw new Error('Invalid terminal split')
    }
    // The id is noted before the children are parsed, so a nested split can't repeat the id of one
    // that contains it.
    splits.add(id)
    // Only the known fields are copied, and anything else in the input is dropped.
    return {
      id,
      direction,
      weights: [...weights],
      children: children.map((child) => parse(child, depth + 1)),
    }
  }

  const layout = parse(value, 0)
  // Each noted pane is expected and occurs once, so comparing the sizes is enough to find a
  // missing one. This relies on `paneIds` having no duplicates; a repeated id ends here as well.
  if (panes.size < paneIds.length) throw new Error('Missing terminal layout pane')
  return layout
}
