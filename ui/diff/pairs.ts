/** Lines up what was deleted with what was added in its place, and finds the words that differ. */
import { diffWordsWithSpace } from 'diff'
import { setLazily } from './lazy.ts'
import type { DiffEntry, DiffRow, TextRange } from './unified.ts'

/** Longer pairs show without emphasis, and so do those that take too long to compare. */
const COMPARED_UNITS = 4000
const COMPARISON_MS = 10

/** The rows of a hunk's lines. Compared lines get their `emphasis`. */
export function pairDiffRows(lines: readonly DiffEntry[]): DiffRow[] {
  const rows: DiffRow[] = []
  let deleted: DiffEntry[] = []
  let added: DiffEntry[] = []
  const pairChanges = () => {
    for (let index = 0; index < Math.max(deleted.length, added.length); index += 1) {
      const row: DiffRow = { left: deleted[index], right: added[index] }
      if (row.left && row.right) emphasize(row.left, row.right)
      rows.push(row)
    }
    deleted = []
    added = []
  }
  for (const line of lines) {
    if (line.kind === 'delete') deleted.push(line)
    else if (line.kind === 'add') added.push(line)
    else {
      pairChanges()
      rows.push({ left: line, right: line })
    }
  }
  pairChanges()
  return rows
}

function emphasize(left: DiffEntry, right: DiffEntry): void {
  if (left.text.length + right.text.length >= COMPARED_UNITS) return
  let changes: { left: TextRange[]; right: TextRange[] } | undefined
  setLazily(left, 'emphasis', () => (changes ??= changedWords(left.text, right.text)).left)
  setLazily(right, 'emphasis', () => (changes ??= changedWords(left.text, right.text)).right)
}

function changedWords(before: string, after: string): { left: TextRange[]; right: TextRange[] } {
  const left: TextRange[] = []
  const right: TextRange[] = []
  let leftOffset = 0
  let rightOffset = 0
  const parts = diffWordsWithSpace(before, after, { timeout: COMPARISON_MS }) ?? []
  for (const { value, added, removed } of parts) {
    if (removed) left.push({ from: leftOffset, to: leftOffset + value.length })
    if (added) right.push({ from: rightOffset, to: rightOffset + value.length })
    if (!added) leftOffset += value.length
    if (!removed) rightOffset += value.length
  }
  return { left, right }
}
