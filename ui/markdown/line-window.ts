/**
 * Which blocks of a long document are drawn: those around the view and around what is being edited. The
 * others only leave their room, so that a letter or a scroll costs the browser no more than in a short text.
 */
import type { LineRange } from './line-display.ts'

/** Up to so many lines everything is drawn. */
const MOST_LINES = 400
/** How far around the view blocks are drawn, in heights of the view, and how far it moves before others are. */
const AROUND = 2
const MOVE = 1

/** A document's lines as they stand in the page, and its blocks, the line after each one's last in `to`. */
export interface ShownDocument {
  blocks: readonly LineRange[]
  /** A line that was just written has no element yet. */
  elements: readonly (HTMLElement | null)[]
  lengthOf(line: number): number
}

export interface LineWindow {
  /** Answers which blocks to draw. Those that hold the `used` lines are always among them. */
  choose(document: ShownDocument, used: readonly number[]): (block: number) => boolean
  /** Leaves the room of all that is not drawn. */
  keepRoom(): void
  destroy(): void
}

interface Choice extends ShownDocument {
  drawn: Uint8Array
}

/** `redraw` is called when other blocks have come near the view. */
export function lineWindow(
  root: HTMLElement,
  view: HTMLElement,
  /** Of a text that is only read the browser copies what is drawn, which has to be all of it. */
  isReadOnly: () => boolean,
  redraw: () => void,
): LineWindow {
  /** How high each block was when it was last seen, by its first line. */
  let heights = new WeakMap<HTMLElement, number>()
  let rows = { width: -1, height: 0, length: 1 }
  let choice: Choice | undefined
  /** What was last drawn around the view, and where that was. */
  let near: { first: HTMLElement; last: HTMLElement; top: number; height: number } | undefined
  let rooms = new Map<HTMLElement, number>()
  /** The text that the person has the browser search, all of which is drawn until it changes. */
  let searched: ShownDocument['blocks'] | undefined

  const viewHeight = () => view.clientHeight || innerHeight

  function measureRows(): void {
    const width = root.clientWidth
    if (width === rows.width) return
    const { fontSize, lineHeight, paddingLeft, paddingRight } = getComputedStyle(root)
    const letter = (parseFloat(fontSize) || 14) / 2
    const room = width - (parseFloat(paddingLeft) || 0) - (parseFloat(paddingRight) || 0)
    rows = {
      width,
      height: parseFloat(lineHeight) || letter * 3,
      length: Math.max(20, room / letter),
    }
    heights = new WeakMap()
  }

  function heightOf({ blocks, elements, lengthOf }: ShownDocument, block: number): number {
    const { from, to } = blocks[block]!
    const element = elements[from]
    const known = element && heights.get(element)
    if (known !== undefined && known !== null) return known
    let count = 0
    for (let line = from; line < to; line += 1) {
      count += Math.max(1, Math.ceil(lengthOf(line) / rows.length))
    }
    const height = count * rows.height
    if (element) heights.set(element, height)
    return height
  }

  function measure({ blocks, elements, drawn }: Choice): void {
    for (const [block, { from, to }] of blocks.entries()) {
      const first = elements[from]
      if (!drawn[block] || !first) continue
      let height = 0
      for (let line = from; line < to; line += 1) {
        height += elements[line]?.getBoundingClientRect().height ?? 0
      }
      heights.set(first, height)
    }
  }

  /** Marks the blocks from one up to a distance before and behind another. */
  function markAround(shown: Choice, from: number, to: number, distance: number): LineRange {
    let [first, last] = [from, to]
    for (let left = distance; first > 0 && left > 0; left -= heightOf(shown, first)) first -= 1
    for (let left = distance; last < shown.blocks.length - 1 && left > 0;) {
      last += 1
      left -= heightOf(shown, last)
    }
    shown.drawn.fill(1, first, last + 1)
    return { from: first, to: last }
  }

  function markView(shown: Choice): void {
    const { blocks, elements } = shown
    const blockOf = (line: HTMLElement) => {
      const index = elements.indexOf(line)
      return index < 0 ? -1 : blocks.findIndex(({ to }) => index < to)
    }
    if (near) {
      const [first, last] = [blockOf(near.first), blockOf(near.last)]
      if (first >= 0 && last >= first) {
        shown.drawn.fill(1, first, last + 1)
        return
      }
    }
    const top = view.scrollTop
    let at = 0
    let y = heightOf(shown, 0)
    while (at < blocks.length - 1 && y < top) y += heightOf(shown, (at += 1))
    const range = markAround(shown, at, at, viewHeight() * AROUND)
    let last = range.to
    for (let left = viewHeight(); last < blocks.length - 1 && left > 0;) {
      last += 1
      left -= heightOf(shown, last)
    }
    shown.drawn.fill(1, range.from, last + 1)
    const [start, end] = [elements[blocks[range.from]!.from], elements[blocks[last]!.from]]
    near = start && end ? { first: start, last: end, top, height: root.offsetHeight } : undefined
  }

  /** Draws other blocks once the view has moved far enough, or much was written or deleted in it. */
  function look(): void {
    if (!choice || root.getClientRects().length === 0) return
    const most = viewHeight() * MOVE
    const isSame =
      near &&
      root.clientWidth === rows.width &&
      Math.abs(view.scrollTop - near.top) < most &&
      Math.abs(root.offsetHeight - near.height) < most
    if (isSame) return
    measureRows()
    measure(choice)
    near = undefined
    redraw()
  }

  /** The browser finds only what is drawn. */
  function onKey({ key, ctrlKey, metaKey, defaultPrevented }: KeyboardEvent): void {
    const isSearch = key === 'F3' || ((ctrlKey || metaKey) && key.toLowerCase() === 'f')
    if (!isSearch || defaultPrevented || !choice || root.getClientRects().length === 0) return
    searched = choice.blocks
    redraw()
  }

  const events = new AbortController()
  addEventListener('keydown', onKey, { signal: events.signal })
  view.addEventListener('scroll', look, { passive: true, signal: events.signal })
  const resizes = new ResizeObserver(look)
  resizes.observe(root)
  resizes.observe(view)

  return {
    choose(document, used) {
      const { blocks, elements } = document
      if (elements.length <= MOST_LINES || blocks === searched || isReadOnly()) {
        choice = near = undefined
        return () => true
      }
      measureRows()
      const shown: Choice = { ...document, drawn: new Uint8Array(blocks.length) }
      markView(shown)
      // From a place that is hidden the browser looks for the next one that shows, also from outside.
      const ends = [0, elements.length - 1]
      for (const line of [...ends, ...used, ...selectedLines(root, elements)]) {
        const block = blocks.findIndex(({ to }) => line < to)
        if (block >= 0) markAround(shown, block, block, viewHeight())
      }
      choice = shown
      return (block) => shown.drawn[block] === 1
    },

    keepRoom() {
      const next = new Map<HTMLElement, number>()
      let room = 0
      if (choice) {
        const { blocks, elements, drawn } = choice
        for (let block = 0; block < blocks.length; block += 1) {
          if (!drawn[block]) room += heightOf(choice, block)
          else if (room > 0) {
            const element = elements[blocks[block]!.from]
            if (element) {
              next.set(element, room)
              room = 0
            }
          }
        }
      }
      for (const element of rooms.keys()) if (!next.has(element)) element.style.marginTop = ''
      for (const [element, height] of next) {
        if (rooms.get(element) !== height) element.style.marginTop = `${height}px`
      }
      rooms = next
      root.style.borderBottomWidth = `${room}px`
    },

    destroy() {
      events.abort()
      resizes.disconnect()
    },
  }
}

/** Where the page's selection ends: the browser would look very long for another place if that went. */
function selectedLines(root: HTMLElement, elements: ShownDocument['elements']): number[] {
  const selection = getSelection()
  const ends = [
    [selection?.anchorNode, selection?.anchorOffset],
    [selection?.focusNode, selection?.focusOffset],
  ] as const
  return ends.flatMap(([node, offset = 0]) => {
    if (!node || !root.contains(node)) return []
    let line: Node | null = node === root ? (root.children[offset] ?? root.lastElementChild) : node
    while (line && line.parentNode !== root) line = line.parentNode
    const index = elements.indexOf(line as HTMLElement | null)
    return index < 0 ? [] : [index]
  })
}
