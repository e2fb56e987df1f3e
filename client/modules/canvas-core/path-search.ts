/**
 * The cheapest way between two points around boxes, over the lines through the boxes' edges and both
 * points. Which of equally good ways is drawn depends on the order of everything here: of the grid's
 * lines, of the neighbours, and of equal priorities in the heap.
 */
import type { CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import { type Axis, distance, EPSILON, isInside, isSame, simplify } from './lines.ts'

/** What a corner costs, in units of length. */
const BEND_COST = 32

/** Boxes to get around, with what every search among them needs. */
export interface Obstacles {
  boxes: readonly CardLayout[]
  xs: readonly number[]
  ys: readonly number[]
}

export function obstaclesOf(boxes: readonly CardLayout[]): Obstacles {
  return {
    boxes,
    xs: boxes.flatMap(({ x, width }) => [x, x + width]),
    ys: boxes.flatMap(({ y, height }) => [y, y + height]),
  }
}

/** A heap of states, least priority first, in arrays of numbers: a search passes hundreds of thousands. */
class MinHeap {
  private readonly priorities: number[] = []
  private readonly costs: number[] = []
  private readonly states: number[] = []

  get size(): number {
    return this.states.length
  }

  /** The least priority; there must be one. */
  get least(): number {
    return this.priorities[0]!
  }

  get cost(): number {
    return this.costs[0]!
  }

  push(priority: number, cost: number, state: number): void {
    let index = this.states.length
    while (index > 0) {
      const parent = (index - 1) >> 1
      if (this.priorities[parent]! <= priority) break
      this.copy(parent, index)
      index = parent
    }
    this.set(index, priority, cost, state)
  }

  pop(): number {
    const first = this.states[0]!
    const priority = this.priorities.pop()!
    const cost = this.costs.pop()!
    const state = this.states.pop()!
    const { length } = this.states
    if (length === 0) return first
    let index = 0
    for (;;) {
      let child = 2 * index + 1
      if (child >= length) break
      if (child + 1 < length && this.priorities[child + 1]! < this.priorities[child]!) child++
      if (priority <= this.priorities[child]!) break
      this.copy(child, index)
      index = child
    }
    this.set(index, priority, cost, state)
    return first
  }

  private copy(from: number, to: number): void {
    this.set(to, this.priorities[from]!, this.costs[from]!, this.states[from]!)
  }

  private set(index: number, priority: number, cost: number, state: number): void {
    this.priorities[index] = priority
    this.costs[index] = cost
    this.states[index] = state
  }
}

/**
 * Room for the largest search so far. Searches run one after the other, and each puts back what it
 * touched.
 */
let costs = new Float64Array()
let parents = new Int32Array()

function reserve(states: number): void {
  if (costs.length >= states) return
  costs = new Float64Array(states).fill(Infinity)
  parents = new Int32Array(states)
}

const distinct = (values: readonly number[], ...more: number[]) =>
  Float64Array.from(new Set([...values, ...more])).sort()

/**
 * Which steps between neighbouring lines pass through a box. A line's answers are worked out when the
 * search first comes to it.
 */
function blockedSteps(
  lines: Float64Array,
  across: Float64Array,
  boxes: readonly CardLayout[],
  axis: Axis,
): (line: number, step: number) => boolean {
  const known: (Uint8Array | undefined)[] = []
  const measure = (line: number) => {
    const at = lines[line]!
    const blocked = new Uint8Array(across.length)
    for (const { x, y, width, height } of boxes) {
      const [low, high, from, to] =
        axis === 0 ? [y, y + height, x, x + width] : [x, x + width, y, y + height]
      if (at <= low + EPSILON || at >= high - EPSILON) continue
      let step = firstAbove(across, from + EPSILON) - 1
      if (step < 0) step = 0
      for (; step < across.length - 1 && across[step]! < to - EPSILON; step++) blocked[step] = 1
    }
    known[line] = blocked
    return blocked
  }
  return (line, step) => (known[line] ?? measure(line))[step] === 1
}

function firstAbove(values: Float64Array, limit: number): number {
  let low = 0
  let high = values.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (values[middle]! > limit) high = middle
    else low = middle + 1
  }
  return low
}

/** Nothing when an end lies inside an obstacle or there is no way. */
export function findPath(
  from: CanvasPoint,
  to: CanvasPoint,
  obstacles: Obstacles,
  startAxis: Axis,
  endAxis: Axis,
): CanvasPoint[] | undefined {
  const { boxes } = obstacles
  if (boxes.some((box) => isInside(from, box) || isInside(to, box))) return undefined
  if (isSame(from, to)) return [from]

  const xs = distinct(obstacles.xs, from.x, to.x)
  const ys = distinct(obstacles.ys, from.y, to.y)
  const columns = xs.length
  // A state is a point of the grid and the axis by which the line arrives there.
  reserve(columns * ys.length * 2)
  const isBlockedAcross = blockedSteps(ys, xs, boxes, 0)
  const isBlockedDown = blockedSteps(xs, ys, boxes, 1)
  const numberOf = ({ x, y }: CanvasPoint) => ys.indexOf(y) * columns + xs.indexOf(x)

  const goal = numberOf(to)
  const start = numberOf(from) * 2 + startAxis
  const heap = new MinHeap()
  const touched = [start]
  let best = Infinity
  let winner = -1
  costs[start] = 0
  parents[start] = -1
  heap.push(distance(from, to), 0, start)

  while (heap.size > 0 && heap.least < best) {
    const { cost } = heap
    const state = heap.pop()
    if (cost !== costs[state]) continue
    const arrival = state & 1
    const point = state >> 1
    if (point === goal) {
      const total = cost + (arrival === endAxis ? 0 : BEND_COST)
      if (total < best) {
        best = total
        winner = state
      }
      continue
    }
    const column = point % columns
    const row = (point - column) / columns
    for (let side = 0; side < 4; side++) {
      const forward = side & 1
      const isDown = side >= 2
      const along = isDown ? row : column
      const next = forward ? along + 1 : along - 1
      const lines = isDown ? ys : xs
      if (next < 0 || next >= lines.length) continue
      const length = Math.abs(lines[next]! - lines[along]!)
      // Lines that lie as good as on each other make no step down.
      const axis = isDown && length >= EPSILON ? 1 : 0
      const reached = cost + length + (axis === arrival ? 0 : BEND_COST)
      const neighbour = isDown ? next * columns + column : row * columns + next
      const arriving = neighbour * 2 + axis
      if (reached >= costs[arriving]!) continue
      const step = forward ? along : next
      if (isDown ? isBlockedDown(column, step) : isBlockedAcross(row, step)) continue
      if (costs[arriving] === Infinity) touched.push(arriving)
      costs[arriving] = reached
      parents[arriving] = state
      const x = xs[isDown ? column : next]!
      const y = ys[isDown ? next : row]!
      heap.push(reached + Math.abs(x - to.x) + Math.abs(y - to.y), reached, arriving)
    }
  }

  const path: CanvasPoint[] = []
  for (let state = winner; state >= 0; state = parents[state]!) {
    const point = state >> 1
    path.push({ x: xs[point % columns]!, y: ys[Math.floor(point / columns)]! })
  }
  for (const state of touched) costs[state] = Infinity
  return winner < 0 ? undefined : simplify(path.reverse())
}
