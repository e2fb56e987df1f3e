// Few saves need it.
import defer * as diff3 from 'node-diff3'

/** Each with its own line end, so that none is changed. */
const linesOf = (text: string) => text.split(/(?<=\n)/)

/** Joins what two sides made of one text, or nothing when both changed the same lines. */
export function mergeTexts(mine: string, base: string, theirs: string): string | undefined {
  const merged: string[] = []
  for (const { ok, conflict } of diff3.diff3Merge(linesOf(mine), linesOf(base), linesOf(theirs))) {
    if (conflict || !ok) return undefined
    for (const line of ok) merged.push(line)
  }
  return merged.join('')
}
