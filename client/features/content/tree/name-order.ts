/**
 * Puts siblings in the order of their names. The tree is built again with every change, so the order of
 * each container is remembered, and a long one is only sorted where it changed.
 */
import { compareText } from '@zarvo/ui/format'
import type { LocaleInput } from '@zarvo/ui/messages'

export type NameOrder = <Row extends { key: string }>(
  container: string,
  rows: readonly Row[],
  label: (row: Row) => string,
) => Row[]

interface Remembered {
  /** By row: its place. */
  places: ReadonlyMap<string, number>
  labels: readonly string[]
}

export function createNameOrder(locale: LocaleInput): NameOrder {
  const remembered = new Map<string, Remembered>()

  return (container, rows, label) => {
    const last = remembered.get(container)
    const known: { row: (typeof rows)[number]; label: string }[] = []
    const others: typeof known = []
    for (const row of rows) {
      const place = last?.places.get(row.key)
      const named = { row, label: label(row) }
      if (place === undefined) others.push(named)
      else known[place] = named
    }
    const isSame =
      others.length === 0 &&
      last?.labels.length === rows.length &&
      last.labels.every((text, place) => text === known[place]?.label)
    if (isSame) return known.map(({ row }) => row)

    // Rows of one name keep their places.
    const sorted = [...known.filter(Boolean), ...others].toSorted((a, b) =>
      compareText(locale, a.label, b.label),
    )
    remembered.set(container, {
      places: new Map(sorted.map(({ row }, place) => [row.key, place])),
      labels: sorted.map((named) => named.label),
    })
    return sorted.map(({ row }) => row)
  }
}
