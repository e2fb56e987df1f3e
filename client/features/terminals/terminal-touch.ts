/** Fingers on a terminal: a drag scrolls and glides on, a swipe is a key, a long press selects. */

/** Travel before a touch is more than a tap. */
const SLOP = 10
const SWIPE = 40
const HOLD = 450
/** What a glide keeps of its speed each millisecond, and below what it stops, in pixels for each. */
const FRICTION = 0.996
const STOP = 0.05
/** A finger that rested so long before it lifted wants no glide. */
const REST = 100

export interface TouchHooks {
  rowHeight(): number
  /** So many lines towards the newer ones, at the finger. */
  scroll(lines: number, x: number, y: number): void
  tap(x: number, y: number): void
  swipe(side: 'left' | 'right'): void
  /** Whether a swipe means something now. */
  swipes(): boolean
  /** Answers whether a selection has begun. */
  hold?(x: number, y: number): boolean
  select?(x: number, y: number): void
  selected?(): void
}

/** Turns the travel of a finger into whole lines, and keeps what is left over. */
export class TouchScroller {
  readonly #rowHeight: () => number
  #travel = 0
  #speed = 0

  constructor(rowHeight: () => number) {
    this.#rowHeight = rowHeight
  }

  reset(): void {
    this.#travel = 0
    this.#speed = 0
  }

  move(dy: number, ms: number): number {
    if (ms > 0) this.#speed = 0.8 * (dy / ms) + 0.2 * this.#speed
    return this.#lines(dy)
  }

  /** Nothing once the glide has stopped. */
  glide(ms: number): number | undefined {
    this.#speed *= FRICTION ** ms
    if (Math.abs(this.#speed) >= STOP) return this.#lines(this.#speed * ms)
    this.#speed = 0
    return undefined
  }

  #lines(travel: number): number {
    const height = Math.max(1, this.#rowHeight())
    this.#travel += travel
    const lines = Math.trunc(this.#travel / height)
    this.#travel -= lines * height
    return lines
  }
}

interface Point {
  x: number
  y: number
  time: number
}

/** What the touch has turned out to be. */
type Meaning = 'undecided' | 'scroll' | 'swipe' | 'swiped' | 'hold' | 'ignored'

export function touchGestures(surface: HTMLElement, hooks: TouchHooks): () => void {
  const scroller = new TouchScroller(() => hooks.rowHeight())
  let meaning: Meaning = 'ignored'
  let isDown = false
  let start: Point = { x: 0, y: 0, time: 0 }
  let last = start
  let holdTimer: ReturnType<typeof setTimeout> | undefined
  let frame = 0

  function scroll(lines: number, { x, y }: Point): void {
    if (lines !== 0) hooks.scroll(lines, x, y)
  }

  function onStart(event: TouchEvent): void {
    cancelAnimationFrame(frame)
    clearTimeout(holdTimer)
    scroller.reset()
    isDown = true
    const [touch, ...others] = event.touches
    meaning = touch && others.length === 0 ? 'undecided' : 'ignored'
    if (!touch || meaning === 'ignored') return
    start = pointOf(touch, event)
    last = start
    if (!hooks.hold) return
    holdTimer = setTimeout(() => {
      if (meaning === 'undecided' && hooks.hold?.(start.x, start.y)) meaning = 'hold'
    }, HOLD)
  }

  function onMove(event: TouchEvent): void {
    const [touch, ...others] = event.touches
    if (!touch || others.length > 0 || meaning === 'ignored') return
    const point = pointOf(touch, event)
    if (meaning === 'hold') {
      event.preventDefault()
      event.stopPropagation()
      hooks.select?.(point.x, point.y)
      return
    }
    const across = point.x - start.x
    const up = start.y - point.y
    if (Math.hypot(across, up) >= SLOP) clearTimeout(holdTimer)
    if (meaning === 'undecided') meaning = meaningOf(Math.abs(across), Math.abs(up))
    if (meaning === 'undecided') return
    if (meaning === 'swipe' && !hooks.swipes()) {
      meaning = 'ignored'
      return
    }
    event.preventDefault()
    if (meaning === 'scroll') {
      scroll(scroller.move(last.y - point.y, point.time - last.time), point)
      last = point
    } else if (meaning === 'swipe' && Math.abs(across) >= SWIPE) {
      meaning = 'swiped'
      hooks.swipe(across > 0 ? 'right' : 'left')
    }
  }

  function onEnd(event: TouchEvent): void {
    clearTimeout(holdTimer)
    const was = meaning
    isDown = event.touches.length > 0
    meaning = 'ignored'
    if (was === 'hold') {
      event.preventDefault()
      hooks.selected?.()
    } else if (event.type === 'touchcancel') {
      return
    } else if (was === 'undecided') {
      hooks.tap(last.x, last.y)
    } else if (was === 'scroll' && event.timeStamp - last.time <= REST) {
      glide()
    }
  }

  function glide(): void {
    let before = performance.now()
    const step = (now: number) => {
      const lines = scroller.glide(now - before)
      before = now
      if (lines === undefined) return
      scroll(lines, last)
      frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
  }

  /** A long press selects here, and opens no menu of the browser. */
  function onContextMenu(event: Event): void {
    if (!hooks.hold || !isDown) return
    event.preventDefault()
    event.stopPropagation()
  }

  const ended = new AbortController()
  const options = { capture: true, passive: false, signal: ended.signal }
  surface.addEventListener('touchstart', onStart, options)
  surface.addEventListener('touchmove', onMove, options)
  surface.addEventListener('touchend', onEnd, options)
  surface.addEventListener('touchcancel', onEnd, options)
  surface.addEventListener('contextmenu', onContextMenu, { capture: true, signal: ended.signal })
  return () => {
    ended.abort()
    clearTimeout(holdTimer)
    cancelAnimationFrame(frame)
  }
}

const pointOf = ({ clientX, clientY }: Touch, { timeStamp }: TouchEvent): Point => ({
  x: clientX,
  y: clientY,
  time: timeStamp,
})

function meaningOf(across: number, up: number): Meaning {
  if (up >= SLOP && up >= across) return 'scroll'
  return across >= SLOP && across > 2 * up ? 'swipe' : 'undecided'
}

interface Cells {
  getCell(column: number): { getWidth(): number; getChars(): string } | undefined
}

/** The first and last column of the word that a cell belongs to. */
export function wordAt(line: Cells, column: number, columns: number): [number, number] {
  const isBlank = (at: number) => {
    const cell = line.getCell(at)
    // The right half of a wide character has no text of its own.
    return !cell || (cell.getWidth() > 0 && cell.getChars().trim() === '')
  }
  let first = column
  let last = column
  if (isBlank(column)) return [first, last]
  while (first > 0 && !isBlank(first - 1)) first -= 1
  while (last < columns - 1 && !isBlank(last + 1)) last += 1
  return [first, last]
}

/** From the pressed word to where the finger is now; the word always stays selected. */
export function selectionRange([first, last]: [number, number], at: number): [number, number] {
  return at < first ? [at, last] : [first, Math.max(last, at)]
}
