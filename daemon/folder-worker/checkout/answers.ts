/** Reads what Git prints about changed files, separated by NUL so that every name comes whole. */

import type { ChangedFile } from '@zarvo/contracts/daemon/checkouts'

export interface Status {
  /** The checked-out commit; none before the first. */
  head?: string
  branch?: string
  /** Two letters for each changed file, as Git's short status has them. */
  files: Map<string, string>
  /** Folders that are repositories of their own. */
  nested: string[]
}

/** Nobody looks at a million new files, which come last. */
const MOST_RECORDS = 50_000

/** Records of the second format, with so many fields before the path. */
const FIELDS: Record<string, number> = { 1: 8, 2: 9, u: 10, '?': 1 }

export function readStatus(output: string): Status {
  const status: Status = { files: new Map(), nested: [] }
  // After the last NUL stands nothing, or half a record where there was too much.
  const records = output.split('\0', MOST_RECORDS).slice(0, -1)
  for (let at = 0; at < records.length; at += 1) {
    const [kind = '', ...fields] = (records[at] ?? '').split(' ')
    if (kind === '#') readHeader(status, fields)
    const count = FIELDS[kind]
    if (count === undefined) continue
    const path = fields.slice(count - 1).join(' ')
    const letters = kind === '?' ? '??' : (fields[0] ?? '').replaceAll('.', ' ')
    if (path.endsWith('/')) status.nested.push(path.slice(0, -1))
    else status.files.set(path, letters)
    // The name before a rename follows by itself.
    if (kind === '2') at += 1
  }
  return status
}

function readHeader(status: Status, [name, value = '']: string[]): void {
  if (name === 'branch.oid' && value !== '(initial)') status.head = value
  if (name === 'branch.head' && value !== '(detached)') status.branch = value
}

export type ComparedFile = Omit<ChangedFile, 'status'>

/** What `git diff --raw --numstat -z` prints: first how the files differ, then by how many lines. */
export function readComparison(output: string): Map<string, ComparedFile> {
  const files = new Map<string, ComparedFile>()
  const records = output.split('\0')
  for (let at = 0; at < records.length - 1; at += 1) {
    const record = records[at] ?? ''
    const next = () => records[(at += 1)] ?? ''
    if (record.startsWith(':')) {
      const letter = record.split(' ')[4]?.[0] ?? 'M'
      const previousPath = 'RC'.includes(letter) ? next() : undefined
      const path = next()
      files.set(path, { path, ...(previousPath && { previousPath }), comparisonStatus: letter })
    } else {
      const [additions = '', deletions = '', ...name] = record.split('\t')
      let path = name.join('\t')
      if (path === '') {
        next()
        path = next()
      }
      const file = files.get(path)
      if (!file) continue
      if (additions === '-') file.binary = true
      else Object.assign(file, { additions: Number(additions), deletions: Number(deletions) })
    }
  }
  return files
}
