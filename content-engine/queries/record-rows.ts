import type { Database, SqlValue } from '@zarvo/sqlite/database'
import type { RecordFacets } from '../derive/records.ts'
import type { Reading } from './reading.ts'

interface StoredRecord {
  position: number
  id: string
  title: string
  createdAt: string
  updatedAt: string
  /** Absent for a note of a base that carries nothing. */
  facets: string | null
}

const NOTHING: RecordFacets = { ruzavures: [], isEventNote: false, fields: {}, moments: {} }

/** A record as queries compare it. Its values are read once something asks for them. */
export class RecordRow {
  readonly id: string
  readonly title: string
  readonly createdAt: string
  readonly updatedAt: string
  readonly #database: Database
  readonly #stored: StoredRecord
  #facets?: RecordFacets

  constructor(database: Database, stored: StoredRecord) {
    this.id = stored.id
    this.title = stored.title
    this.createdAt = stored.createdAt
    this.updatedAt = stored.updatedAt
    this.#database = database
    this.#stored = stored
  }

  get facets(): RecordFacets {
    const { facets } = this.#stored
    return (this.#facets ??= facets === null ? NOTHING : JSON.parse(facets))
  }

  /** The rich texts by field, as plain ones without case and accents. */
  texts(): Record<string, string> {
    const row = this.#database.get<{ texts: string }>(
      'SELECT texts FROM records WHERE position = ?',
      this.#stored.position,
    )
    return row ? JSON.parse(row.texts) : {}
  }
}

/** The records among the items that a condition finds. */
export function recordsWhere(
  { file: { database } }: Reading,
  condition: string,
  ...values: SqlValue[]
): RecordRow[] {
  return database
    .all<StoredRecord>(
      `SELECT items.position, items.id, items.title, items.createdAt, items.updatedAt, records.facets
        FROM items LEFT JOIN records USING (position) WHERE ${condition}`,
      ...values,
    )
    .map((stored) => new RecordRow(database, stored))
}
