/** The tree as the flat list of rows in which it is drawn and walked. */
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'

export interface ExplorerRow extends ProjectEntry {
  /** Depth, from 1 for the root. */
  level: number
  /** The path of its folder; absent for the root. */
  parent?: string
  /** Its place among its siblings, from 1. */
  position: number
  /** How many siblings there are, itself included. */
  size: number
}

export type Listings = ReadonlyMap<string, readonly ProjectEntry[]>

/** The root and everything below it that shows, each folder followed by what it holds. */
export function treeRows(
  root: ProjectEntry,
  listings: Listings,
  expanded: ReadonlySet<string>,
): [ExplorerRow, ...ExplorerRow[]] {
  const rows: [ExplorerRow, ...ExplorerRow[]] = [{ ...root, level: 1, position: 1, size: 1 }]

  function addEntries(parent: string, level: number) {
    const entries = expanded.has(parent) ? (listings.get(parent) ?? []) : []
    entries.forEach(({ file, name, kind }, index) => {
      rows.push({ file, name, kind, level, parent, position: index + 1, size: entries.length })
      if (kind === 'directory') addEntries(file, level + 1)
    })
  }

  addEntries(root.file, 2)
  return rows
}
