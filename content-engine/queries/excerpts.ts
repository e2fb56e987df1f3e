/** What a search shows of a long text: what stands around the first match, as it was written. */

import { foldText, placeUnfolded } from '@zarvo/basics/fold'

const BEFORE = 40
const AFTER = 160

/** Folding a text costs far more than looking into it, so a long one is folded only up to its match. */
const STRETCH = 4096

/** The text around the first of some folded words, or its beginning when it has none of them. */
export function excerptOf(text: string, words: readonly string[]): string {
  const first = firstMatch(text, words)
  return text.slice(Math.max(0, first - BEFORE), first + AFTER)
}

function firstMatch(text: string, words: readonly string[]): number {
  // Stretches overlap by what a word may take with its accents, so that none is cut in two.
  const overlap = 2 * Math.max(0, ...words.map((word) => word.length))
  for (let start = 0; start < text.length; start += STRETCH) {
    const stretch = text.slice(start, start + STRETCH + overlap)
    const folded = foldText(stretch)
    const places = words.map((word) => folded.indexOf(word)).filter((place) => place >= 0)
    if (places.length > 0) return start + placeUnfolded(stretch, Math.min(...places))
  }
  return 0
}
