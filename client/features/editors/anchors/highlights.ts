/** Marks parts of the page by name, without changing it. The looks of each name are its owners' matter. */

const painted = new Map<string, Map<object, readonly Range[]>>()

/** Puts an owner's ranges in the place of those that it had under the name. */
export function paintRanges(name: string, owner: object, ranges: readonly Range[]): void {
  const owners = painted.get(name) ?? new Map<object, readonly Range[]>()
  const before = owners.get(owner) ?? []
  painted.set(name, owners)
  if (ranges.length > 0) owners.set(owner, ranges)
  else owners.delete(owner)

  // Some pages cannot mark anything, and do without.
  if (!('highlights' in CSS)) return
  const highlight = CSS.highlights.get(name) ?? new Highlight()
  for (const range of before) highlight.delete(range)
  for (const range of ranges) highlight.add(range)
  if (highlight.size > 0) CSS.highlights.set(name, highlight)
  else CSS.highlights.delete(name)
}
