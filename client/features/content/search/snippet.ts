/** What a search shows of a text: the words around the match, and the match as it was written. */
import { foldText, placeUnfolded } from '@zarvo/basics/fold'

const BEFORE = 40
const AFTER = 80

export interface Snippet {
  before: string
  match: string
  after: string
}

/** `needle` is folded already. */
export function snippetAround(text: string, needle: string): Snippet | undefined {
  const flat = text.replace(/\s+/g, ' ').trim()
  const found = needle === '' ? -1 : foldText(flat).indexOf(needle)
  if (found < 0) return undefined
  const place = placeUnfolded(flat, found)
  const end = placeUnfolded(flat, found + needle.length)
  const start = Math.max(0, place - BEFORE)
  return {
    before: (start > 0 ? '…' : '') + flat.slice(start, place),
    match: flat.slice(place, end),
    after: flat.slice(end, end + AFTER) + (end + AFTER < flat.length ? '…' : ''),
  }
}
