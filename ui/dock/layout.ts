/**
 * How the groups of a dock divide its area: plain data, and functions that answer a new layout and
 * leave the given one as it is. Whatever a change does not touch stays the very same object.
 */

export interface DockGroup {
  readonly id: string
  /** Never empty. */
  readonly tabs: readonly string[]
  /** The tab in front. */
  readonly active: string
}

export interface DockSplit {
  readonly id: string
  /** A row's parts stand beside each other, a column's below each other. */
  readonly direction: 'row' | 'column'
  readonly parts: readonly DockPart[]
}

export interface DockPart {
  /** In proportion to those of the other parts. */
  readonly share: number
  readonly node: DockNode
}

export type DockNode = DockGroup | DockSplit

export type DockSide = 'left' | 'right' | 'top' | 'bottom'

/** Where a tab goes. */
export interface DockPlace {
  /** The whole dock when none is named. */
  group?: string
  /** A new group on this side; otherwise the tab joins the group. */
  side?: DockSide
  /** The tab of the group that it is put before; otherwise it becomes the last. */
  before?: string
  /** A new group takes its part from all its neighbours, not half of one. */
  even?: boolean
}

export function isGroup(node: DockNode): node is DockGroup {
  return 'tabs' in node
}

/** The groups as they are read: from the left to the right, and from the top to the bottom. */
export function groupsOf(node: DockNode | undefined): DockGroup[] {
  if (!node) return []
  return isGroup(node) ? [node] : node.parts.flatMap((part) => groupsOf(part.node))
}

/** Changes one group, or takes it away when the change answers nothing. */
export function changeGroup(
  node: DockNode,
  id: string,
  change: (group: DockGroup) => DockGroup | undefined,
): DockNode | undefined {
  if (isGroup(node)) return node.id === id ? change(node) : node
  let isChanged = false
  const parts = node.parts.flatMap((part): readonly DockPart[] => {
    const next = changeGroup(part.node, id, change)
    if (next === part.node) return [part]
    isChanged = true
    return next ? absorbed(node, { ...part, node: next }) : []
  })
  if (!isChanged) return node
  return parts.length > 1 ? { ...node, parts } : parts[0]?.node
}

/** A split within one of the same direction is no split of its own: its parts take their places. */
function absorbed({ direction }: DockSplit, part: DockPart): readonly DockPart[] {
  const { share, node } = part
  if (isGroup(node) || node.direction !== direction) return [part]
  const whole = sum(node.parts.map((inner) => inner.share))
  return node.parts.map((inner) => ({ ...inner, share: (inner.share / whole) * share }))
}

/** The layout with a tab more, which is in front of its group. */
export function insertTab(root: DockNode | undefined, tab: string, place: DockPlace): DockNode {
  if (root && !place.side) {
    const id = place.group ?? groupsOf(root)[0]!.id
    const joined = changeGroup(root, id, (group) => {
      const at = place.before === undefined ? -1 : group.tabs.indexOf(place.before)
      const tabs = group.tabs.toSpliced(at < 0 ? group.tabs.length : at, 0, tab)
      return { ...group, tabs, active: tab }
    })
    return joined!
  }
  const added: DockGroup = { id: crypto.randomUUID(), tabs: [tab], active: tab }
  return root ? insertGroup(root, added, place) : added
}

function insertGroup(node: DockNode, added: DockGroup, place: DockPlace): DockNode {
  const { group, side, even } = place
  const direction = side === 'left' || side === 'right' ? 'row' : 'column'
  const isFirst = side === 'left' || side === 'top'
  const split = (beside: DockNode): DockSplit => {
    const nodes = isFirst ? [added, beside] : [beside, added]
    const parts = nodes.map((part) => ({ share: 1, node: part }))
    return { id: crypto.randomUUID(), direction, parts }
  }
  if (isGroup(node)) return group === undefined || node.id === group ? split(node) : node

  const average = sum(node.parts.map(({ share }) => share)) / node.parts.length
  if (group === undefined) {
    if (node.direction !== direction) return split(node)
    const part = { share: average, node: added }
    return { ...node, parts: isFirst ? [part, ...node.parts] : [...node.parts, part] }
  }
  const at = node.parts.findIndex((part) => isGroup(part.node) && part.node.id === group)
  const beside = node.parts[at]
  if (beside && node.direction === direction) {
    const halved = even ? beside : { ...beside, share: beside.share / 2 }
    const part = { share: even ? average : halved.share, node: added }
    return {
      ...node,
      parts: node.parts.toSpliced(at, 1, ...(isFirst ? [part, halved] : [halved, part])),
    }
  }
  const parts = node.parts.map((part) => {
    const next = insertGroup(part.node, added, place)
    return next === part.node ? part : { ...part, node: next }
  })
  return { ...node, parts }
}

/** The layout without a tab. Where that was in front, `next` follows it, a tab of the same group. */
export function removeTab(root: DockNode, tab: string, next?: string): DockNode | undefined {
  const holder = groupsOf(root).find(({ tabs }) => tabs.includes(tab))
  if (!holder) return root
  return changeGroup(root, holder.id, (group) => {
    const tabs = group.tabs.filter((id) => id !== tab)
    const front = group.active === tab ? (next ?? tabs[0]) : group.active
    return front === undefined ? undefined : { ...group, tabs, active: front }
  })
}

export interface Size {
  width: number
  height: number
}

export interface Box extends Size {
  left: number
  top: number
}

/** The edge between two neighbouring parts, which can be moved. */
export interface DockSash {
  split: string
  /** The place of the part before it. */
  index: number
  direction: DockSplit['direction']
  /** The part before it. */
  box: Box
  /** That part's size along the split, and how far it can go. */
  size: number
  min: number
  max: number
  /** What all parts measure along the split. */
  sizes: readonly number[]
}

export interface DockFrame {
  /** By group. */
  boxes: ReadonlyMap<string, Box>
  sashes: readonly DockSash[]
}

/** The line between two parts. */
const LINE = 1

/** Every group's box within an area, in whole pixels, and the sashes between them. */
export function measure(
  root: DockNode | undefined,
  area: Box,
  minimum: (group: DockGroup) => Size,
): DockFrame {
  const boxes = new Map<string, Box>()
  const sashes: DockSash[] = []

  const smallest = (node: DockNode): Size => {
    if (isGroup(node)) return minimum(node)
    const sizes = node.parts.map((part) => smallest(part.node))
    const lines = (sizes.length - 1) * LINE
    const widths = sizes.map(({ width }) => width)
    const heights = sizes.map(({ height }) => height)
    return node.direction === 'row'
      ? { width: sum(widths) + lines, height: Math.max(...heights) }
      : { width: Math.max(...widths), height: sum(heights) + lines }
  }

  const place = (node: DockNode, box: Box): void => {
    if (isGroup(node)) {
      boxes.set(node.id, box)
      return
    }
    const { id, direction, parts } = node
    const [start, extent] =
      direction === 'row' ? (['left', 'width'] as const) : (['top', 'height'] as const)
    const minimums = parts.map((part) => smallest(part.node)[extent])
    const room = Math.max(0, box[extent] - (parts.length - 1) * LINE)
    const sizes = divide(
      room,
      parts.map(({ share }) => share),
      minimums,
    )
    let from = box[start]
    for (const [index, part] of parts.entries()) {
      const size = sizes[index]!
      const partBox = { ...box, [start]: from, [extent]: size }
      place(part.node, partBox)
      const next = sizes[index + 1]
      if (next !== undefined) {
        const min = Math.min(size, minimums[index]!)
        const max = Math.max(size, size + next - minimums[index + 1]!)
        sashes.push({ split: id, index, direction, box: partBox, size, min, max, sizes })
      }
      from += size + LINE
    }
  }
  if (root) place(root, area)
  return { boxes, sashes }
}

/**
 * Divides a length by the parts' shares, none below its minimum. Where even the minimums don't fit, all
 * parts give way in proportion to them.
 */
function divide(room: number, shares: readonly number[], minimums: readonly number[]): number[] {
  const needed = sum(minimums)
  const sizes =
    needed < room
      ? grow(room, shares, minimums)
      : minimums.map((minimum) => (minimum / needed) * room)
  // Rounding the edges, not the sizes, keeps the whole as long as it is.
  let exact = 0
  let edge = 0
  return sizes.map((size) => {
    const before = edge
    exact += size
    edge = Math.round(exact)
    return edge - before
  })
}

function grow(room: number, shares: readonly number[], minimums: readonly number[]): number[] {
  /** Parts whose share is too small for them; the others divide what these leave. */
  const short = new Set<number>()
  for (;;) {
    const left = room - sum(minimums.filter((_, place) => short.has(place)))
    const unit = left / sum(shares.filter((_, place) => !short.has(place)))
    const sizes = shares.map((share, place) => (short.has(place) ? minimums[place]! : share * unit))
    const next = sizes.findIndex((size, place) => size < minimums[place]! && !short.has(place))
    if (next < 0) return sizes
    short.add(next)
  }
}

/** Moves a sash so that the part before it measures `size`. */
export function moveSash(node: DockNode, sash: DockSash, size: number): DockNode {
  if (isGroup(node)) return node
  if (node.id !== sash.split) {
    const parts = node.parts.map((part) => ({ ...part, node: moveSash(part.node, sash, size) }))
    return { ...node, parts }
  }
  const { index, sizes } = sash
  const grown = size - sash.size
  const parts = node.parts.map((part, place) => {
    const change = place === index ? grown : place === index + 1 ? -grown : 0
    return { ...part, share: (sizes[place] ?? part.share) + change }
  })
  return { ...node, parts }
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, number) => total + number, 0)
}
