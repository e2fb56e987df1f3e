import { commonEnds } from '@zarvo/content-domain/shared-text'

/** How new lines of a text end: as its first one does. */
export function lineBreakOf(text: string): string | undefined {
  return /\r?\n/.exec(text)?.[0]
}

/**
 * Writes a text whose breaks are all "\n" as its file has it. A file may have breaks of both kinds: those
 * that stood in `last` stay as they were, and only what was changed since ends in `lineBreak`.
 */
export function withFileBreaks(text: string, last: string, lineBreak: string): string {
  if (lineBreak === '\n' && !last.includes('\r\n')) return text
  const before = last.replaceAll('\r\n', '\n')
  const { start, end } = commonEnds(before, text)
  const changed = text.slice(start, text.length - end).replaceAll('\n', lineBreak)
  const after = last.slice(placeIn(last, before.length - end))
  return last.slice(0, placeIn(last, start)) + changed + after
}

/** Where a place is once each "\r\n" before it counts two. */
function placeIn(text: string, position: number): number {
  let place = position
  for (let at = text.indexOf('\r\n'); at >= 0 && at < place; at = text.indexOf('\r\n', at + 2)) {
    place += 1
  }
  return place
}
