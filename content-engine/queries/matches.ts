/** The items that hold the words of a search, the best first. */

import type { StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { SqlValue } from '@zarvo/sqlite/database'
import { pairTerms, searchTerms, type Words } from '../derive/text-index.ts'
import { IN_OPEN_DESK, type Reading, visibleItems } from './reading.ts'

interface Match {
  position: number
  kind: string
}

/**
 * The positions of items with every word in their title or text: those with all of them in the title
 * first, then by relevance. No kind keeps another one out of the answer.
 */
export function matchesFor(reading: Reading, query: StoreSearchQuery, words: Words): number[] {
  const found = new Map<number, Match>()
  const add = (matches: readonly Match[]) => {
    for (const match of matches) if (!found.has(match.position)) found.set(match.position, match)
  }
  /** The kinds of which there could be more in the answer. */
  const wanted = () => {
    const kinds = [...found.values()].map(({ kind }) => kind)
    return query.kinds.filter((one) => kinds.filter((kind) => kind === one).length < query.limit)
  }
  add(titleMatches(reading, query, words))
  for (const matches of textMatches(reading, query, words, wanted)) add(matches)
  return inTurns([...found.values()], query.limit).map(({ position }) => position)
}

/** As many matches of one kind as of another, as far as there are any, in the order they had. */
function inTurns(matches: readonly Match[], limit: number): Match[] {
  const counts = new Map<string, number>()
  const placed = matches.map((match, order) => {
    const turn = counts.get(match.kind) ?? 0
    counts.set(match.kind, turn + 1)
    return { match, order, turn }
  })
  return placed
    .toSorted((one, other) => one.turn - other.turn)
    .slice(0, limit)
    .toSorted((one, other) => one.order - other.order)
    .map(({ match }) => match)
}

/** A condition on `items` that holds for what a search may show of some kinds. */
function shown({ access }: Reading, { workId }: StoreSearchQuery, kinds: string[]) {
  const [isVisible, policies] = visibleItems(access)
  const condition = `items.kind IN (SELECT value FROM json_each(?)) AND ${IN_OPEN_DESK}
    AND ${isVisible} AND (? IS NULL OR items.workId = ?)
    -- A base is no Desk that a search could open.
    AND (items.kind <> 'work' OR NOT EXISTS (
      SELECT 1 FROM bodies
        WHERE bodies.position = items.position AND body ->> 'container' IS NOT NULL
    ))`
  const values: SqlValue[] = [JSON.stringify(kinds), ...policies, workId ?? null, workId ?? null]
  return { condition, values }
}

/** Of each kind the titles that begin with what is looked for, then the shortest. */
function titleMatches(reading: Reading, query: StoreSearchQuery, { text, all }: Words): Match[] {
  const { condition, values } = shown(reading, query, query.kinds)
  const order = 'begins DESC, length(folded), position DESC'
  return reading.file.database.all<Match>(
    `SELECT position, kind FROM (
      SELECT *, row_number() OVER (PARTITION BY kind ORDER BY ${order}) AS place FROM (
        SELECT position, items.kind, folded, instr(folded, ?) = 1 AS begins
          FROM titles JOIN items USING (position)
          WHERE ${all.map(() => 'instr(folded, ?) > 0').join(' AND ')} AND ${condition}
      )
    ) WHERE place <= ? ORDER BY ${order}`,
    text,
    ...all,
    ...values,
    query.limit,
  )
}

/** So many matches are ranked together, since ranking takes longer than finding. */
const RANKED = 1000

/** The matches in texts and titles by relevance, the latest before the others, as far as wanted. */
function* textMatches(
  reading: Reading,
  query: StoreSearchQuery,
  words: Words,
  wanted: () => string[],
): Generator<Match[]> {
  const [terms, pairs] = [searchTerms(words), pairTerms(words)]
  const index = terms ? 'search' : 'pairs'
  // The plus keeps SQLite from asking the index for every one of those items by itself.
  const hasPairs = 'AND +search.rowid IN (SELECT rowid FROM pairs WHERE pairs MATCH ?)'
  let before = Number.MAX_SAFE_INTEGER
  for (let kinds = wanted(); kinds.length > 0; kinds = wanted()) {
    const { condition, values } = shown(reading, query, kinds)
    const matches = reading.file.database.all<Match & { score: number }>(
      `SELECT items.position, items.kind, ${terms ? 'search.rank' : '0'} AS score
        FROM ${index} JOIN items ON items.position = ${index}.rowid
        WHERE ${index} MATCH ? AND ${index}.rowid < ? ${terms && pairs && hasPairs} AND ${condition}
        ORDER BY ${index}.rowid DESC LIMIT ${RANKED}`,
      terms || pairs,
      before,
      ...(terms && pairs ? [pairs] : []),
      ...values,
    )
    yield matches.toSorted((one, other) => one.score - other.score)
    const last = matches.at(-1)
    if (!last || matches.length < RANKED) return
    before = last.position
  }
}
