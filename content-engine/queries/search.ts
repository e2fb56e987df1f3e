/** Finding items by what they say, and the ones that changed last. */

import type { StoreSearchHit, StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { Database, SqlValue } from '@zarvo/sqlite/database'
import { foldText } from '../derive/fold.ts'
import { findItem, findNode, findNodes, type FoundItem, type ItemNode } from '../store/items.ts'
import { excerptOf } from './excerpts.ts'
import { type Queries, type Reading, visibleItems } from './reading.ts'

/** The index knows texts by their runs of three letters; shorter words are looked for in titles. */
const SHORTEST_INDEXED = 3

/** Desks that are archived or deleted take what lies in them out of every search. */
const IN_OPEN_DESK = `items.deletedAt IS NULL AND EXISTS (
  SELECT 1 FROM items AS desk
    WHERE desk.id = items.workId AND desk.deletedAt IS NULL AND desk.archivedAt IS NULL
)`

export function search(reading: Reading, query: StoreSearchQuery): StoreSearchHit[] {
  return query.order === 'recent' ? recent(reading, query) : matching(reading, query)
}

/** Of each kind the latest by themselves, so that none is looked at beyond the limit. */
function recent(reading: Reading, { kinds, limit, workId }: StoreSearchQuery): StoreSearchHit[] {
  const { database, storeId } = reading.file
  const [isVisible, policies] = visibleItems(reading.access)
  return kinds
    .flatMap((kind) =>
      findNodes(
        database,
        storeId,
        `WHERE kind = ? AND ${IN_OPEN_DESK} AND ${isVisible} AND (? IS NULL OR workId = ?)
          ORDER BY updatedAt DESC LIMIT ?`,
        kind,
        ...policies,
        workId ?? null,
        workId ?? null,
        limit,
      ),
    )
    .map(({ node }) => node)
    .toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))
    .slice(0, limit)
    .map((node) => hitOf(reading, node, ''))
}

/** Items that hold every word: those with all of them in the title first, then by relevance. */
function matching(
  reading: Reading,
  { text, kinds, limit, workId }: StoreSearchQuery,
): StoreSearchHit[] {
  const words = wordsOf(text)
  const [isVisible, policies] = visibleItems(reading.access)
  const condition = `items.kind IN (SELECT value FROM json_each(?)) AND ${IN_OPEN_DESK}
    AND ${isVisible} AND (? IS NULL OR items.workId = ?)
    -- A base is no Desk that a search could open.
    AND (items.kind <> 'work' OR bodies.body ->> 'container' IS NULL)`
  const values = [JSON.stringify(kinds), ...policies, workId ?? null, workId ?? null]
  const found: FoundItem[] = []
  for (const positions of inBatches(matchesFor(reading.file.database, words))) {
    found.push(...fitting(reading, positions, condition, values))
    if (found.length >= limit) break
  }
  return found.slice(0, limit).map(({ node, state }) => {
    const text = textAt(reading.file.database, state.position)
    return hitOf(reading, node, excerptOf(text, words.long))
  })
}

function textAt(database: Database, position: number): string {
  const sql = 'SELECT text FROM search WHERE rowid = ?'
  return database.get<{ text: string }>(sql, position)?.text ?? ''
}

/** The words of a search, without case and accents. */
interface Words {
  long: string[]
  /** Those too short for the index: only titles are searched for them. */
  short: string[]
  /** A query for the index, of quoted terms only, so that no word is read as an operator. */
  indexed: string
}

function wordsOf(text: string): Words {
  const words = text.split(/\s+/).filter(Boolean)
  const isShort = (word: string) => [...word].length < SHORTEST_INDEXED
  const long = words.filter((word) => !isShort(word))
  return {
    long: long.map(foldText),
    short: words.filter(isShort).map(foldText),
    indexed: long.map((word) => `"${word.replaceAll('"', '""')}"`).join(' '),
  }
}

/** So many of the latest matches are ranked; in what more than these hold, a word says little. */
const RANKED = 5000

/**
 * The positions of all matches, best first: titles, the shortest before the others, then texts by
 * relevance. Looking through every title is quicker than ranking what the index finds for a common
 * word, and most searches end with the titles.
 */
function* matchesFor(database: Database, { long, short, indexed }: Words): Generator<number> {
  const folded = [...long, ...short]
  if (folded.length === 0) return
  const inTitle = (words: string[]) => words.map(() => 'instr(folded, ?) > 0').join(' AND ')
  const seen = new Set<number>()
  const positions = function* (sql: string, ...values: SqlValue[]) {
    for (const { position } of database.iterate<{ position: number }>(sql, ...values)) {
      if (!seen.has(position)) yield position
      seen.add(position)
    }
  }
  yield* positions(
    `SELECT position FROM titles WHERE ${inTitle(folded)} ORDER BY length(folded), position DESC`,
    ...folded,
  )
  if (!indexed) return

  // The plus keeps SQLite from asking the index for every one of those titles by itself.
  const hasShort =
    short.length > 0 ? `+rowid IN (SELECT position FROM titles WHERE ${inTitle(short)})` : 'TRUE'
  const matches = `SELECT rowid AS position, rank AS score FROM search
    WHERE search MATCH ? AND ${hasShort} ORDER BY rowid DESC`
  const values = [indexed, ...short]
  yield* positions(
    `SELECT position FROM (${matches} LIMIT ${RANKED}) ORDER BY score, position DESC`,
    ...values,
  )
  yield* positions(`${matches} LIMIT -1 OFFSET ${RANKED}`, ...values)
}

const BATCH = 500

function* inBatches(positions: Iterable<number>): Generator<number[]> {
  let batch: number[] = []
  for (const position of positions) {
    batch.push(position)
    if (batch.length < BATCH) continue
    yield batch
    batch = []
  }
  if (batch.length > 0) yield batch
}

/** Those of some matches that a search may show, in the order of the matches. */
function fitting(
  { file }: Reading,
  positions: number[],
  condition: string,
  values: SqlValue[],
): FoundItem[] {
  const found = findNodes(
    file.database,
    file.storeId,
    `JOIN bodies USING (position)
      WHERE position IN (SELECT value FROM json_each(?)) AND ${condition}`,
    JSON.stringify(positions),
    ...values,
  )
  const byPosition = new Map(found.map((item) => [item.state.position, item]))
  return positions.flatMap((position) => byPosition.get(position) ?? [])
}

function hitOf(reading: Reading, node: ItemNode, excerpt: string): StoreSearchHit {
  const { database, storeId } = reading.file
  const desk = findNode(database, storeId, node.workId)?.node
  const item = findItem(database, storeId, node.id)
  return {
    id: node.id,
    kind: node.kind,
    title: node.title,
    workId: node.workId,
    // An item may be shared without the Desk around it, whose name is then nobody's business.
    owner: desk && reading.access.allows(desk, 'viewer') ? desk.title : '',
    excerpt,
    ...(item && 'icon' in item && typeof item.icon === 'object' && { icon: item.icon }),
    updatedAt: node.updatedAt,
  }
}

export const searchQueries: Queries<'file-text'> = {
  'file-text'(reading, { query }) {
    const { long, short, indexed } = wordsOf(query.text)
    const [isVisible, policies] = visibleItems(reading.access)
    const inText = indexed && `text : (${indexed})`
    const rows = reading.file.database.all<{ id: string; text: string }>(
      `SELECT items.id, search.text FROM items
        JOIN search ON search.rowid = items.position
        WHERE items.id IN (SELECT value FROM json_each(?)) AND items.kind = 'file'
          AND items.deletedAt IS NULL AND ${isVisible} ${inText && 'AND search MATCH ?'}`,
      JSON.stringify(query.ids),
      ...policies,
      ...(inText ? [inText] : []),
    )
    const hits = rows
      .filter(({ text }) => short.every((word) => foldText(text).includes(word)))
      .map(({ id, text }) => ({ id, excerpt: excerptOf(text, long) }))
    return { hits }
  },
}
