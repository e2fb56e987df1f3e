/** Brings a text from outside into the editor and leaves alone what did not change. */
import { $getRoot, $getSelection, $isRangeSelection } from 'lexical'
import {
  $createLine,
  $lineTexts,
  $pointPosition,
  $selectAt,
  lineStart,
  offsetPosition,
  type LinePosition,
} from './lines.ts'

/** Marks what came from outside, which is not reported back. */
export const LOAD_TAG = 'zarvo-markdown-load'

/**
 * Replaces the lines that differ; the others keep their nodes. The caret stays between the same
 * characters, or goes to the end of what changed when it `followsChange`.
 */
export function $loadLines(lines: readonly string[], followsChange: boolean): void {
  const old = $lineTexts()
  const selection = $getSelection()
  const carets = $isRangeSelection(selection)
    ? [$pointPosition(selection.anchor), $pointPosition(selection.focus)]
    : []
  const same = sameEnds(old, lines)
  const before = old.slice(same.start, old.length - same.end)
  const after = lines.slice(same.start, lines.length - same.end)
  $getRoot().splice(same.start, before.length, after.map($createLine))

  const oldText = before.join('\n')
  const newText = after.join('\n')
  const kept = sameEnds(oldText, newText)
  const placeIn = (offset: number): LinePosition => {
    // Where lines are gone altogether the one before them ends.
    if (after.length === 0 && same.start > 0) return { line: same.start - 1, column: Infinity }
    const { line, column } = offsetPosition(newText, offset)
    return { line: same.start + line, column }
  }
  const moved = ({ line, column }: LinePosition): LinePosition => {
    const changed = line - same.start
    if (changed < 0) return { line, column }
    if (changed >= before.length) return { line: line + after.length - before.length, column }
    const offset = lineStart(oldText, changed) + column
    if (offset <= kept.start) return placeIn(offset)
    return placeIn(newText.length - Math.min(oldText.length - offset, kept.end))
  }
  if (followsChange) $selectAt(placeIn(newText.length - kept.end))
  else carets.forEach((place, index) => $selectAt(moved(place), index > 0))
}

/** How many items two sequences have in common at their start, and at their end after that. */
function sameEnds<Item>(
  one: ArrayLike<Item>,
  other: ArrayLike<Item>,
): { start: number; end: number } {
  const shorter = Math.min(one.length, other.length)
  let start = 0
  while (start < shorter && one[start] === other[start]) start += 1
  let end = 0
  while (end < shorter - start && one[one.length - 1 - end] === other[other.length - 1 - end])
    end += 1
  return { start, end }
}
