/** Both pickers lay their options out in this many equal columns. */
export const PICKER_COLUMNS = 9

/**
 * The cell above (-1) or below (+1) a cell of a grid made of sections that each start on a new row.
 * `sizes` holds the number of cells of each section, and cells are counted through all of them.
 */
export function gridNeighbor(
  sizes: readonly number[],
  index: number,
  direction: -1 | 1,
  columns: number,
): number | undefined {
  let section = 0
  let first = 0
  while (section < sizes.length - 1 && index >= first + sizes[section]!) {
    first += sizes[section]!
    section += 1
  }
  const size = sizes[section]
  if (size === undefined) return undefined

  const offset = index - first
  const row = Math.floor(offset / columns)
  const column = offset % columns
  const nextRow = row + direction
  if (nextRow >= 0 && nextRow < Math.ceil(size / columns)) {
    return first + Math.min(offset + direction * columns, size - 1)
  }

  const neighbour = sizes[section + direction]
  if (neighbour === undefined) return undefined
  if (direction === 1) return first + size + Math.min(column, neighbour - 1)
  const lastRowStart = Math.floor((neighbour - 1) / columns) * columns
  return first - neighbour + Math.min(lastRowStart + column, neighbour - 1)
}
