/** Whole tables of a store, to compare two copies or a copy with itself. */

import type { Database } from '@zarvo/sqlite/database'

const INDEXES = ['search', 'pairs']
/** What is derived from items. */
export const DERIVED = [
  'texts',
  'titles',
  'tasks',
  'events',
  'occurrences',
  'records',
  'links',
  ...INDEXES,
]
function termsOf(database: Database, index: string): unknown[] {
  const terms = `temp.${index}_terms`
  database.exec(
    `CREATE VIRTUAL TABLE IF NOT EXISTS ${terms} USING fts5vocab(main, ${index}, instance)`,
  )
  return database.all(`SELECT * FROM ${terms}`)
}

/** The rows of some tables, in an order that does not depend on how they came about. */
export function tablesOf(database: Database, names: readonly string[]): Record<string, string[]> {
  return Object.fromEntries(
    names.map((name) => {
      // An index tells only which words it knows, and where.
      const rows = INDEXES.includes(name)
        ? termsOf(database, name)
        : database.all(`SELECT * FROM ${name}`)
      return [name, rows.map((row) => JSON.stringify(row)).toSorted()]
    }),
  )
}
