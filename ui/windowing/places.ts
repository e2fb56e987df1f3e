/** Which parts of a long list are worth drawing. */

/**
 * The places from `first` to before `end`, and the `kept` ones, which exist wherever they are because
 * they have the focus, say. In order.
 */
export function placesToDraw(
  { first, end }: { first: number; end: number },
  count: number,
  kept: (number | undefined)[],
): number[] {
  const length = Math.max(0, Math.min(end, count) - first)
  const inSight = Array.from({ length }, (_, place) => first + place)
  return [...new Set([...inSight, ...kept])]
    .filter((place) => place !== undefined)
    .toSorted((a, b) => a - b)
}
