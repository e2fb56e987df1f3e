/** The cards of each lane, as the owner gave them and as they show while one of them is carried. */
import type { KanbanCard, KanbanColumn } from './records.ts'

export interface KanbanLanes {
  columns: readonly KanbanColumn[]
  /** Every lane's cards, in the owner's order. */
  cardsOf: ReadonlyMap<string, readonly KanbanCard[]>
  columnById: ReadonlyMap<string, KanbanColumn>
  cardById: ReadonlyMap<string, KanbanCard>
}

/** A card on its way to another lane. */
export interface KanbanMove {
  id: string
  from: string
  /** The card's place in the lane that it came from. */
  origin: number
  /** The lane aimed at. */
  to: string
  /** The place aimed at, counted among the other cards of that lane. */
  index: number
  mode: 'pointer' | 'keyboard'
  /** The lanes that do not take the card. */
  refused: ReadonlySet<string>
}

export interface KanbanPlace {
  lane: string
  index: number
}

export function groupCards(
  columns: readonly KanbanColumn[],
  cards: readonly KanbanCard[],
): KanbanLanes {
  const cardsOf = new Map<string, KanbanCard[]>(columns.map(({ id }) => [id, []]))
  for (const card of cards) cardsOf.get(card.column)?.push(card)
  return {
    columns,
    cardsOf,
    columnById: new Map(columns.map((column) => [column.id, column])),
    cardById: new Map(cards.map((card) => [card.id, card])),
  }
}

export function beginMove(
  lanes: KanbanLanes,
  card: KanbanCard,
  mode: KanbanMove['mode'],
  accepts: ((card: KanbanCard, column: KanbanColumn) => boolean) | undefined,
): KanbanMove {
  const from = card.column
  const origin = lanes.cardsOf.get(from)?.indexOf(card) ?? 0
  const refused = lanes.columns
    .filter((column) => column.id !== from && accepts && !accepts(card, column))
    .map(({ id }) => id)
  return { id: card.id, from, origin, to: from, index: origin, mode, refused: new Set(refused) }
}

/** Where the card lands if it is let go now: back where it was, unless another lane takes it. */
export function dropPlace({ from, origin, to, index, refused }: KanbanMove): KanbanPlace {
  return to === from || refused.has(to) ? { lane: from, index: origin } : { lane: to, index }
}

/** The cards that a carried card can be placed among. */
export function otherCards(lanes: KanbanLanes, lane: string, id: string): readonly KanbanCard[] {
  const cards = lanes.cardsOf.get(lane) ?? []
  return cards.some((card) => card.id === id) ? cards.filter((card) => card.id !== id) : cards
}

/** What every lane shows: during a move the carried card stands where it would land. */
export function shownCards(
  lanes: KanbanLanes,
  move: KanbanMove | undefined,
): ReadonlyMap<string, readonly KanbanCard[]> {
  const card = move && lanes.cardById.get(move.id)
  if (!card) return lanes.cardsOf
  const { lane, index } = dropPlace(move)
  const shown = new Map(lanes.cardsOf)
  shown.set(move.from, otherCards(lanes, move.from, move.id))
  const others = otherCards(lanes, lane, move.id)
  return shown.set(lane, others.toSpliced(Math.min(index, others.length), 0, card))
}
