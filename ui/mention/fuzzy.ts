/** How well a query matches a text when its letters only have to appear in order. */

const WORD_BREAK = /[\s/\\._\-@]/
const LOWER_OR_DIGIT = /[a-z0-9]/
const CAPITAL = /[A-Z]/

const LETTER = 1
const WORD_START = 5
const ADJACENT = 5
const SKIPPED = 0.1
const LATER_START = 0.01

/** Whether a word begins at a position: after a break, or at the hump of a camel-case name. */
export function isWordStart(text: string, position: number): boolean {
  if (position === 0) return true
  const before = text.charAt(position - 1)
  if (WORD_BREAK.test(before)) return true
  return LOWER_OR_DIGIT.test(before) && CAPITAL.test(text.charAt(position))
}

/** Scores of the previous and the current query letter at every position, reused by every call. */
let rows: [Float64Array, Float64Array] = [new Float64Array(256), new Float64Array(256)]

/**
 * 0 for an empty query, -1 when a letter is missing, otherwise the best way to place the letters:
 * beginnings of words and neighbours count, gaps and a late start cost a little.
 */
export function fuzzyScore(query: string, text: string): number {
  const wanted = query.toLowerCase()
  const lower = text.toLowerCase()
  if (!wanted) return 0
  if (!isSubsequence(wanted, lower)) return -1
  if (lower.length > rows[0].length) {
    rows = [new Float64Array(lower.length * 2), new Float64Array(lower.length * 2)]
  }

  let [previous, current] = rows
  for (let letter = 0; letter < wanted.length; letter++) {
    // The best earlier place with a gap, kept so that the gap's cost need not be known yet.
    let bestGap = -Infinity
    for (let position = 0; position < lower.length; position++) {
      if (position >= 2) {
        bestGap = Math.max(bestGap, previous[position - 2]! + SKIPPED * (position - 2))
      }
      if (lower[position] !== wanted[letter]) {
        current[position] = -Infinity
        continue
      }
      // The text's own letters tell where words begin; lower-casing would hide the humps.
      const earned = isWordStart(text, position) ? WORD_START : LETTER
      if (letter === 0) {
        current[position] = earned - LATER_START * position
        continue
      }
      const adjacent = position > 0 ? previous[position - 1]! + ADJACENT : -Infinity
      const gap = bestGap - SKIPPED * (position - 1)
      current[position] = earned + Math.max(adjacent, gap)
    }
    ;[previous, current] = [current, previous]
  }

  let best = -Infinity
  for (let position = 0; position < lower.length; position++) {
    best = Math.max(best, previous[position]!)
  }
  return best
}

function isSubsequence(wanted: string, text: string): boolean {
  let found = 0
  for (let position = 0; position < text.length && found < wanted.length; position++) {
    if (text[position] === wanted[found]) found++
  }
  return found === wanted.length
}
