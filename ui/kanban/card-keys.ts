/** The keys on a focused card: walking over the board, and carrying the card to another lane. */
import { otherCards, type KanbanLanes, type KanbanMove, type KanbanPlace } from './lanes.ts'
import type { KanbanCard } from './records.ts'

export interface CardKeysOwner {
  lanes: () => KanbanLanes
  /** The cards of each lane as they show now. */
  shown: () => ReadonlyMap<string, readonly KanbanCard[]>
  isCollapsed: (lane: string) => boolean
  move: () => KanbanMove | undefined
  focus: (id: string) => void
  open: (id: string) => void
  menu: (event: MouseEvent, id: string) => void
  pickUp: (id: string) => void
  /** Aims the carried card at another place. */
  aim: (place: KanbanPlace) => void
  drop: () => void
  /** Puts the carried card back; with `keepFocus` the card gets the focus. */
  putBack: (keepFocus: boolean) => void
}

/** Handles a key that was pressed on a card's own element. */
export function createCardKeys(
  owner: CardKeysOwner,
): (event: KeyboardEvent, element: HTMLElement, id: string) => void {
  const expandedLanes = () =>
    owner
      .lanes()
      .columns.map(({ id }) => id)
      .filter((id) => !owner.isCollapsed(id))

  /** The card at the same height in the next lane that has any. */
  function beside(card: KanbanCard, place: number, step: 1 | -1): KanbanCard | undefined {
    const shown = owner.shown()
    const lanes = expandedLanes().filter((id) => shown.get(id)?.length)
    const cards = shown.get(lanes[lanes.indexOf(card.column) + step] ?? '')
    return cards?.[place] ?? cards?.at(-1)
  }

  function neighbor(key: string, card: KanbanCard): KanbanCard | undefined {
    const lane = owner.shown().get(card.column) ?? []
    const place = lane.indexOf(card)
    if (key === 'Home') return lane[0]
    if (key === 'End') return lane.at(-1)
    if (key === 'ArrowDown') return lane[place + 1]
    if (key === 'ArrowUp') return lane[place - 1]
    return beside(card, place, key === 'ArrowRight' ? 1 : -1)
  }

  function carry(key: string, move: KanbanMove) {
    const { to, index } = move
    const roomIn = (lane: string) => otherCards(owner.lanes(), lane, move.id).length
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      if (to === move.from) return
      const next = Math.min(roomIn(to), Math.max(0, index + (key === 'ArrowDown' ? 1 : -1)))
      if (next !== index) owner.aim({ lane: to, index: next })
    } else if (key === 'ArrowRight' || key === 'ArrowLeft') {
      const lanes = expandedLanes().filter((id) => !move.refused.has(id))
      const lane = lanes[lanes.indexOf(to) + (key === 'ArrowRight' ? 1 : -1)]
      if (lane === undefined) return
      owner.aim({ lane, index: lane === move.from ? move.origin : Math.min(index, roomIn(lane)) })
    }
  }

  function onMoveKey(event: KeyboardEvent, move: KanbanMove) {
    // The focus goes on from the card, which is back in its place.
    if (event.key === 'Tab') return owner.putBack(false)
    event.preventDefault()
    if (event.key === 'Escape') owner.putBack(true)
    else if (event.key === ' ' || event.key === 'Enter') owner.drop()
    else carry(event.key, move)
  }

  return (event, element, id) => {
    const move = owner.move()
    if (move) {
      if (move.mode === 'keyboard' && move.id === id) onMoveKey(event, move)
      return
    }
    const card = owner.lanes().cardById.get(id)
    if (!card || event.ctrlKey || event.metaKey || event.altKey) return
    if (event.key === 'Enter') owner.open(id)
    else if (event.key === ' ') owner.pickUp(id)
    else if (event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)) {
      owner.menu(menuRequest(element), id)
    } else if (WALKING_KEYS.has(event.key)) {
      const next = neighbor(event.key, card)
      if (next) owner.focus(next.id)
    } else return
    event.preventDefault()
  }
}

const WALKING_KEYS = new Set(['ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight', 'Home', 'End'])

/** What a right-click on the card would have sent, at a point where its menu leaves the card readable. */
function menuRequest(card: HTMLElement): MouseEvent {
  const { left, top, height } = card.getBoundingClientRect()
  return new MouseEvent('contextmenu', {
    clientX: left + 16,
    clientY: top + height / 2,
    bubbles: true,
    cancelable: true,
  })
}
