/** Finding items by what they say, and the ones that changed last. */

import type { SqlValue } from '../database.ts'
import { foldText } from '../derive/fold.ts'
import { findItem, findNode, findNodes, type ItemNode } from '../store/items.ts'
import type { SearchHit, StoreSearch } from '../surface.ts'
import { type Queries, type Reading, visibleItems } from './reading.ts'

/** The index knows texts by their runs of three letters; shorter words are looked for in titles. */
const SHORTEST_INDEXED = 3
const EXCERPT_BEFORE = 40
const EXCERPT_AFTER = 160

/** Desks that are archived or deleted take what lies in them out of every search. */
const IN_OPEN_DESK = `items.deletedAt IS NULL AND EXISTS (
  SELECT 1 FROM items AS desk
    WHERE desk.id = items.workId AND desk.deletedAt IS NULL AND desk.archivedAt IS NULL
)`

export function search(reading: Reading, query: StoreSearch): SearchHit[] {
  return query.order === 'recent' ? recent(reading, query) : matching(reading, query)
}

/** Of each kind the latest by themselves, so that none is looked at beyond the limit. */
function recent(reading: Reading, { kinds, limit, workId }: StoreSearch): SearchHit[] {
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
function matching(reading: Reading, { text, kinds, limit, workId }: StoreSearch): SearchHit[] {
  const { database, storeId } = reading.file
  const words = text.split(/\s+/).filter(Boolean)
  if (words.length === 0) return []
  const folded = words.map(foldText)
  const indexed = indexQuery(words)
  const inTitle = 'instr(titles.folded, ?) > 0'
  const [isVisible, policies] = visibleItems(reading.access)

  const conditions: [condition: string, ...values: SqlValue[]][] = [
    ['items.kind IN (SELECT value FROM json_each(?))', JSON.stringify(kinds)],
    [IN_OPEN_DESK],
    [isVisible, ...policies],
    // A base is no Desk that a search could open.
    [`(items.kind <> 'work' OR bodies.body ->> 'container' IS NULL)`],
  ]
  if (workId !== undefined) conditions.push(['items.workId = ?', workId])
  if (indexed) conditions.push(['search MATCH ?', indexed])
  for (const word of folded) if (isShort(word)) conditions.push([inTitle, word])
  const order = [
    `(${folded.map(() => inTitle).join(' AND ')}) DESC`,
    ...(indexed ? ['bm25(search)'] : []),
    'items.updatedAt DESC',
  ]

  return findNodes(
    database,
    storeId,
    `JOIN titles USING (position) JOIN bodies USING (position)
      ${indexed ? 'JOIN search ON search.rowid = items.position' : ''}
      WHERE ${conditions.map(([condition]) => condition).join(' AND ')}
      ORDER BY ${order.join(', ')} LIMIT ?`,
    ...conditions.flatMap(([, ...values]) => values),
    ...folded,
    limit,
  ).map(({ node, state }) => hitOf(reading, node, excerptOf(reading, state.position, indexed)))
}

function isShort(word: string): boolean {
  return [...word].length < SHORTEST_INDEXED
}

/** A query of quoted terms only, so that no word is ever read as an operator of the index. */
function indexQuery(words: string[]): string {
  return words
    .filter((word) => !isShort(word))
    .map((word) => `"${word.replaceAll('"', '""')}"`)
    .join(' ')
}

function hitOf(reading: Reading, node: ItemNode, excerpt: string): SearchHit {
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

const MARK = '\u0002'

/** The text around the first match, or its beginning when only the title matches. */
function excerptOf({ file }: Reading, position: number, indexed: string): string {
  const condition = indexed ? 'AND search MATCH ?' : ''
  const text = indexed ? 'highlight(search, 1, char(2), char(2))' : 'text'
  const row = file.database.get<{ text: string }>(
    `SELECT ${text} AS text FROM search WHERE rowid = ? ${condition}`,
    position,
    ...(indexed ? [indexed] : []),
  )
  const first = Math.max(0, row?.text.indexOf(MARK) ?? 0)
  const plain = row?.text.replaceAll(MARK, '') ?? ''
  return plain.slice(Math.max(0, first - EXCERPT_BEFORE), first + EXCERPT_AFTER)
}

export const searchQueries: Queries<'file-text'> = {
  'file-text'(reading, { query }) {
    const { database } = reading.file
    const [isVisible, policies] = visibleItems(reading.access)
    const words = query.text.split(/\s+/).filter(Boolean)
    const indexed = indexQuery(words)
    const rows = database.all<{ id: string; position: number }>(
      `SELECT items.id, items.position FROM json_each(?) AS asked
        JOIN items ON items.id = asked.value JOIN search ON search.rowid = items.position
        WHERE items.kind = 'file' AND items.deletedAt IS NULL AND ${isVisible}
          ${indexed ? 'AND search MATCH ?' : ''}
          ${words
            .filter(isShort)
            .map(() => `AND instr(lower(search.text), lower(?)) > 0`)
            .join(' ')}`,
      JSON.stringify(query.ids),
      ...policies,
      ...(indexed ? [`text : (${indexed})`] : []),
      ...words.filter(isShort),
    )
    const hits = rows.map(({ id, position }) => ({
      id,
      excerpt: excerptOf(reading, position, indexed && `text : (${indexed})`),
    }))
    return { hits }
  },
}
