/**
 * Carries a card with the mouse or a pen: a copy of it follows the pointer, the lane under the pointer
 * is aimed at, and the board scrolls near its edges. A finger scrolls the board instead.
 */
import { nextTick, onScopeDispose, shallowRef, type ShallowRef } from 'vue'
import { floatingParent, raise } from '../floating/index.ts'
import { followPointer } from '../pointer/index.ts'
import type { KanbanMove, KanbanPlace } from './lanes.ts'

/** The copy of the carried card that follows the pointer. */
export interface KanbanGhost {
  id: string
  /** Where it is mounted. */
  parent: HTMLElement
  width: number
  height: number
}

export interface PointerMoveOwner {
  board: Readonly<ShallowRef<HTMLElement | null>>
  /** The element of the copy while there is one. */
  ghostElement: Readonly<ShallowRef<HTMLElement | null>>
  /** Starts the move; answers no when the card is gone. */
  begin: (id: string) => boolean
  move: () => KanbanMove | undefined
  aim: (place: KanbanPlace) => void
  drop: () => void
  cancel: () => void
  /** A card's place among those that the carried one can be put between. */
  placeOf: (lane: string, id: string) => number
}

export interface PointerMove {
  ghost: Readonly<ShallowRef<KanbanGhost | undefined>>
  press: (event: PointerEvent, card: HTMLElement) => void
  stop: () => void
  /** Whether a click that comes now only ends a move. */
  endsMove: () => boolean
}

interface Press {
  card: HTMLElement
  id: string
  x: number
  y: number
  stop: () => void
}

const SLOP = 4
const SCROLL_EDGE = 48
const TOP_SPEED = 18
const OWN_PRESSES =
  'a, button, input, textarea, select, [contenteditable]:not([contenteditable="false"])'

export function usePointerMove(owner: PointerMoveOwner): PointerMove {
  const ghost = shallowRef<KanbanGhost>()
  let pressed: Press | undefined
  let pointer = { x: 0, y: 0 }
  /** From the copy's corner to the pointer. */
  let grip = { x: 0, y: 0 }
  let frame = 0
  let justMoved = false

  function press(event: PointerEvent, card: HTMLElement) {
    justMoved = false
    if (event.button !== 0 || event.pointerType === 'touch') return
    const control = event.target instanceof Element ? event.target.closest(OWN_PRESSES) : null
    if (control && control !== card && card.contains(control)) return
    stop()
    const stopFollowing = followPointer(event, { move: onMove, release, cancel: owner.cancel })
    window.addEventListener('keydown', onKeydown, { capture: true })
    pressed = {
      card,
      id: card.dataset['kanbanCard'] ?? '',
      x: event.clientX,
      y: event.clientY,
      stop: () => {
        stopFollowing()
        window.removeEventListener('keydown', onKeydown, { capture: true })
      },
    }
  }

  function onMove(event: PointerEvent) {
    if (!pressed) return
    pointer = { x: event.clientX, y: event.clientY }
    if (!ghost.value) {
      if (Math.hypot(pointer.x - pressed.x, pointer.y - pressed.y) < SLOP) return
      if (!begin(pressed)) return stop()
    }
    placeGhost()
    aim()
  }

  function begin({ card, id, x, y }: Press): boolean {
    const { left, top, width, height } = card.getBoundingClientRect()
    if (!owner.begin(id)) return false
    grip = { x: x - left, y: y - top }
    ghost.value = { id, parent: floatingParent(card), width, height }
    void nextTick(() => {
      if (!owner.ghostElement.value) return
      raise(owner.ghostElement.value)
      placeGhost()
    })
    getSelection()?.removeAllRanges()
    frame = requestAnimationFrame(scroll)
    return true
  }

  /** Written to the element itself: drawing the board anew for every step would be wasteful. */
  function placeGhost() {
    const element = owner.ghostElement.value
    if (!element) return
    element.style.translate = `${pointer.x - grip.x}px ${pointer.y - grip.y}px`
  }

  function aim() {
    const move = owner.move()
    const board = owner.board.value
    if (!move || !board) return
    const lane = laneUnderPointer(board, move)
    owner.aim({ lane, index: lane === move.from ? move.origin : placeInLane(board, lane, move.id) })
  }

  function laneUnderPointer(board: HTMLElement, { from, to }: KanbanMove): string {
    const { left, right, top, bottom } = board.getBoundingClientRect()
    const { x, y } = pointer
    if (x < left || x > right || y < top || y > bottom) return from
    const under = [...board.querySelectorAll<HTMLElement>('[data-kanban-lane]')].find((lane) => {
      const box = lane.getBoundingClientRect()
      return x >= box.left && x <= box.right
    })
    // Over the gap between two lanes the aim stays.
    return under?.dataset['kanbanLane'] ?? to
  }

  function placeInLane(board: HTMLElement, lane: string, carried: string): number {
    const cards = [
      ...(laneList(board, lane)?.querySelectorAll<HTMLElement>('[data-kanban-card]') ?? []),
    ].filter((card) => card.dataset['kanbanCard'] !== carried)
    const below = cards.find((card) => {
      const { top, height } = card.getBoundingClientRect()
      return top + height / 2 > pointer.y
    })
    const place = (card: HTMLElement) => owner.placeOf(lane, card.dataset['kanbanCard'] ?? '')
    if (below) return place(below)
    const last = cards.at(-1)
    return last ? place(last) + 1 : 0
  }

  function scroll() {
    const board = owner.board.value
    const move = owner.move()
    if (!board || !move) return
    const list = laneList(board, move.to)
    const area = board.getBoundingClientRect()
    const listArea = list?.getBoundingClientRect()
    const { x, y } = pointer
    const before = [board.scrollLeft, list?.scrollTop]
    if (y >= area.top && y <= area.bottom) board.scrollLeft += speedAt(x, area.left, area.right)
    if (list && listArea && x >= listArea.left && x <= listArea.right) {
      list.scrollTop += speedAt(y, listArea.top, listArea.bottom)
    }
    if (board.scrollLeft !== before[0] || list?.scrollTop !== before[1]) aim()
    frame = requestAnimationFrame(scroll)
  }

  function release() {
    const moved = ghost.value !== undefined
    if (moved) {
      justMoved = true
      setTimeout(() => (justMoved = false))
      owner.drop()
    }
    stop()
  }

  function onKeydown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || !ghost.value) return
    event.preventDefault()
    event.stopImmediatePropagation()
    owner.cancel()
  }

  function stop() {
    pressed?.stop()
    pressed = undefined
    ghost.value = undefined
    cancelAnimationFrame(frame)
  }
  onScopeDispose(stop)

  return { ghost, press, stop, endsMove: () => justMoved }
}

/** The part of a lane that scrolls; a collapsed lane has none. */
function laneList(board: HTMLElement, lane: string): HTMLElement | null {
  return board.querySelector(`[data-kanban-list="${CSS.escape(lane)}"]`)
}

/** Pixels to scroll in this frame: the deeper in the edge, the faster. */
function speedAt(position: number, start: number, end: number): number {
  const speed = (depth: number) => (depth > 0 ? Math.min(TOP_SPEED, Math.ceil(depth / 3)) : 0)
  return speed(SCROLL_EDGE - (end - position)) - speed(SCROLL_EDGE - (position - start))
}
