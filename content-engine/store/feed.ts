/** The store's change feed: one entry for all that was written in a transaction. */

import type { Database } from '@zarvo/sqlite/database'

export interface FeedEntry {
  operationId: string
  digest: string
  savedAt: string
  /** The Desks that it touched. */
  workIds: Iterable<string>
}

/** Answers the entry's place. */
export function enterFeed(
  database: Database,
  { operationId, digest, savedAt, workIds }: FeedEntry,
): number {
  const entered = database.get<{ sequence: number }>(
    `INSERT INTO operations (operationId, digest, savedAt, workIds, mark)
      VALUES (?, ?, ?, ?, lower(hex(randomblob(8)))) RETURNING sequence`,
    operationId,
    digest,
    savedAt,
    JSON.stringify([...new Set(workIds)]),
  )
  return entered?.sequence ?? 0
}

/** The place of the last entry. */
export function endOfFeed(database: Database): number {
  const row = database.get<{ end: number | null }>('SELECT max(sequence) AS end FROM operations')
  return row?.end ?? 0
}

/** By its mark an entry is known again; empty for a place that has none. */
export function markAt(database: Database, sequence: number): string {
  const sql = 'SELECT mark FROM operations WHERE sequence = ?'
  return database.get<{ mark: string }>(sql, sequence)?.mark ?? ''
}

/** Names this run of the feed: in a store that a backup replaced, the same places hold other entries. */
export function epochOf(database: Database): string {
  return database.get<{ value: string }>(`SELECT value FROM meta WHERE key = 'epoch'`)?.value ?? ''
}

export function beginEpoch(database: Database): void {
  database.run(`UPDATE meta SET value = lower(hex(randomblob(16))) WHERE key = 'epoch'`)
}
