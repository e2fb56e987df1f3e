/**
 * Pages of sorted items. A cursor holds the place of a page's last item, its sort value and its id,
 * so the next page can be found in any of several stores, even when that item is gone.
 */

import { type ContentRefusal, invalid } from '../refusal.ts'

/** Items in a page when the query doesn't say. */
export const PAGE = 100

/** What an item is sorted by; null for one without the value, which comes last in any direction. */
export type SortValue = string | number | null

export interface Place {
  value: SortValue
  id: string
}

export interface Order<Item> {
  placeOf(item: Item): Place
  direction: 'asc' | 'desc'
}

export interface Page<Item> {
  items: Item[]
  next: string | null
}

/** Units of a text that sorting looks at, so that any cursor stays short. */
const SORTED_TEXT = 100

export function textValue(text: string): string {
  return text.slice(0, SORTED_TEXT)
}

/** The items that follow a cursor, in order. `goesOn` says that there are more than these. */
export function pageOf<Item>(
  items: Iterable<Item>,
  { placeOf, direction }: Order<Item>,
  { limit, cursor, goesOn = false }: { limit: number; cursor?: string; goesOn?: boolean },
): Page<Item> {
  const after = cursor === undefined ? undefined : placeIn(cursor)
  const compare = (one: Place, other: Place) =>
    compareValues(one.value, other.value, direction === 'asc' ? 1 : -1) ||
    compareTexts(one.id, other.id)
  const found = [...items]
    .map((item) => ({ item, place: placeOf(item) }))
    .filter(({ place }) => !after || compare(place, after) > 0)
    .toSorted((one, other) => compare(one.place, other.place))
  const page = found.slice(0, limit)
  const last = page.at(-1)
  const hasMore = found.length > limit || goesOn
  return {
    items: page.map(({ item }) => item),
    next: last && hasMore ? cursorOf(last.place) : null,
  }
}

/** `direction` is 1 or -1; what has no value comes last in both. */
export function compareValues(one: SortValue, other: SortValue, direction: number): number {
  if (one === null || other === null) return Number(one === null) - Number(other === null)
  if (typeof one === 'number' && typeof other === 'number') return (one - other) * direction
  return compareTexts(String(one), String(other)) * direction
}

export function compareTexts(one: string, other: string): number {
  if (one === other) return 0
  return one < other ? -1 : 1
}

function cursorOf({ value, id }: Place): string {
  return Buffer.from(JSON.stringify([value, id])).toString('base64url')
}

function placeIn(cursor: string): Place {
  try {
    const [value, id] = JSON.parse(Buffer.from(cursor, 'base64url').toString())
    const isValue = value === null || typeof value === 'string' || typeof value === 'number'
    if (isValue && typeof id === 'string') return { value, id }
  } catch {
    // A text that holds no place is answered below, whatever is wrong with it.
  }
  throw cannotGoOn()
}

export function cannotGoOn(): ContentRefusal {
  return invalid('This list can’t go on from there. Open it again.')
}
