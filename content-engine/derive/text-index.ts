/**
 * The index of all texts. It knows them folded, by their runs of three characters, so that a search
 * finds what stands within words; single characters and pairs have an index of their own, because
 * many words are no longer, in Japanese, Chinese and Korean most of them.
 */

import { foldText } from '@zarvo/basics/fold'
import type { Database } from '@zarvo/sqlite/database'

/** The shortest word that the index of texts knows by itself. */
const SHORTEST_RUN = 3

/** Replaces what is known of an item. */
export function indexText(database: Database, position: number, title: string, text: string): void {
  const foldedTitle = foldText(title)
  const present = database.get<{ folded: string; text: string }>(
    'SELECT folded, text FROM texts JOIN titles USING (position) WHERE position = ?',
    position,
  )
  // Most changes leave the text alone, and indexing it is the dearest part of saving them.
  if (present?.folded === foldedTitle && present.text === text) return
  if (present) forgetText(database, position)
  const folded = foldText(text)
  const insert = (sql: string, ...values: string[]) => database.run(sql, position, ...values)
  insert('INSERT INTO texts (position, text) VALUES (?, ?)', text)
  insert('INSERT INTO titles (position, folded) VALUES (?, ?)', foldedTitle)
  insert('INSERT INTO search (rowid, title, text) VALUES (?, ?, ?)', foldedTitle, folded)
  insert('INSERT INTO pairs (rowid, text) VALUES (?, ?)', pairsOf(`${foldedTitle}\n${folded}`))
}

const TABLES = ['texts', 'titles', 'search', 'pairs']

export function forgetText(database: Database, position: number): void {
  for (const table of TABLES) database.run(`DELETE FROM ${table} WHERE rowid = ?`, position)
}

export function forgetTexts(database: Database): void {
  for (const table of TABLES) database.run(`DELETE FROM ${table}`)
}

export function textAt(database: Database, position: number): string {
  const sql = 'SELECT text FROM texts WHERE position = ?'
  return database.get<{ text: string }>(sql, position)?.text ?? ''
}

/** The words of a search, folded. */
export interface Words {
  /** All of them as one text. */
  text: string
  all: string[]
  long: string[]
  /** Those that only the index of pairs knows. */
  short: string[]
}

export function wordsOf(search: string): Words {
  const all = foldText(search).split(/\s+/).filter(Boolean)
  const isLong = (word: string) => [...word].length >= SHORTEST_RUN
  return {
    text: all.join(' '),
    all,
    long: all.filter(isLong),
    short: all.filter((word) => !isLong(word)),
  }
}

/** What `search` is asked for: quoted words only, so that none is read as an operator. */
export function searchTerms({ long }: Words): string {
  return long.map((word) => `"${word.replaceAll('"', '""')}"`).join(' ')
}

/** What `pairs` is asked for. */
export function pairTerms({ short }: Words): string {
  return short.map(spelled).join(' ')
}

function pairsOf(text: string): string {
  const found = new Set<string>()
  for (const word of text.split(/\s+/)) {
    let before = ''
    for (const character of word) {
      found.add(character)
      found.add(before + character)
      before = character
    }
  }
  return [...found].map(spelled).join(' ')
}

/** Characters by their numbers, since the index takes much of what people write for gaps. */
function spelled(characters: string): string {
  return Array.from(characters, (one) => one.codePointAt(0)?.toString(16)).join('x')
}
