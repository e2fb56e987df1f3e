import type { Text } from 'yjs'

/** Names the shared text of a text file, in the file's shared document. */
export const TEXT_ROOT = 'text'

/** How much two lists or texts have in common before and after the one stretch that differs. */
export function commonEnds(
  current: ArrayLike<unknown>,
  next: ArrayLike<unknown>,
): { start: number; end: number } {
  const shorter = Math.min(current.length, next.length)
  let start = 0
  while (start < shorter && current[start] === next[start]) start += 1
  let end = 0
  while (
    end < shorter - start &&
    current[current.length - 1 - end] === next[next.length - 1 - end]
  ) {
    end += 1
  }
  return { start, end }
}

/**
 * Makes a shared text hold `next` by replacing the one stretch that differs: a keystroke in a long
 * file is a change of its own size, and everybody's caret stays where it was.
 */
export function applyTextDiff(target: Text, next: string, origin: unknown): void {
  const current = target.toString()
  if (current === next) return
  let { start, end } = commonEnds(current, next)
  // Characters of two units are replaced whole: a shared text cannot hold half of one.
  if (start > 0 && isHighSurrogate(current.charCodeAt(start - 1))) start -= 1
  if (end > 0 && isLowSurrogate(current.charCodeAt(current.length - end))) end -= 1

  const removed = current.length - start - end
  const inserted = next.slice(start, next.length - end)
  const write = () => {
    if (removed > 0) target.delete(start, removed)
    if (inserted !== '') target.insert(start, inserted)
  }
  if (target.doc) target.doc.transact(write, origin)
  else write()
}

export function isHighSurrogate(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdbff
}

export function isLowSurrogate(unit: number): boolean {
  return unit >= 0xdc00 && unit <= 0xdfff
}
