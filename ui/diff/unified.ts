/** The changes of one file, read from the text of a unified diff. */
import { pairDiffRows } from './pairs.ts'

export interface UnifiedDiff {
  hunks: DiffHunk[]
  /** What stands outside the hunks: file modes, renames, notices of binary files. */
  metadata: string[]
  additions: number
  deletions: number
}

export interface DiffHunk {
  header: string
  lines: DiffEntry[]
  /** The same lines side by side. */
  rows: DiffRow[]
}

export interface DiffEntry {
  kind: 'add' | 'delete' | 'context'
  text: string
  oldNumber?: number
  newNumber?: number
  /** The file ends with this line, without a line break. */
  noNewline?: true
  /** What changed against the line beside it; only lines that were compared have it. */
  emphasis?: TextRange[]
  /** The text in pieces of one colour. */
  tokens?: DiffToken[]
}

export interface DiffRow {
  left?: DiffEntry
  right?: DiffEntry
}

/** A stretch of a text in UTF-16 units, up to but not including `to`. */
export interface TextRange {
  from: number
  to: number
}

export interface DiffToken {
  text: string
  className: string
  /** Whether the piece lies inside the line's emphasis. */
  changed: boolean
}

const HUNK_HEADER = /^@@ -(\d+)(?:,(\d+))? \+(\d+)(?:,(\d+))? @@.*$/s
const KINDS: Record<string, DiffEntry['kind']> = { ' ': 'context', '+': 'add', '-': 'delete' }
/** What a file's changes begin with, which the view says in its own way. */
const FILE_HEADER = /^(?:diff --git |index |--- |\+\+\+ |Index: |=+$)/

export function parseUnifiedDiff(text: string): UnifiedDiff {
  const diff: UnifiedDiff = { hunks: [], metadata: [], additions: 0, deletions: 0 }
  let hunk: DiffHunk | undefined
  let oldNumber = 0
  let newNumber = 0
  let oldLeft = 0
  let newLeft = 0

  for (const line of text.split('\n')) {
    const header = HUNK_HEADER.exec(line)
    const last = hunk?.lines.at(-1)
    const kind = KINDS[line.charAt(0)]
    if (header) {
      const [, oldStart, oldCount = '1', newStart, newCount = '1'] = header
      oldNumber = Number(oldStart)
      newNumber = Number(newStart)
      oldLeft = Number(oldCount)
      newLeft = Number(newCount)
      hunk = { header: line, lines: [], rows: [] }
      diff.hunks.push(hunk)
    } else if (last && line.startsWith('\\ No newline')) {
      last.noNewline = true
    } else if (hunk && kind && (oldLeft > 0 || newLeft > 0)) {
      const entry: DiffEntry = { kind, text: line.slice(1).replace(/\r$/, '') }
      if (kind === 'add') diff.additions += 1
      else {
        entry.oldNumber = oldNumber
        oldNumber += 1
        oldLeft -= 1
      }
      if (kind === 'delete') diff.deletions += 1
      else {
        entry.newNumber = newNumber
        newNumber += 1
        newLeft -= 1
      }
      hunk.lines.push(entry)
    } else if (line !== '' && !FILE_HEADER.test(line)) {
      diff.metadata.push(line)
    }
  }
  for (const one of diff.hunks) one.rows = pairDiffRows(one.lines)
  return diff
}
