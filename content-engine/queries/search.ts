/** Finding items by what they say, and the ones that changed last. */

import { foldText } from '@zarvo/basics/fold'
import type { StoreSearchHit, StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { ContentIcon } from '@zarvo/contracts/daemon/content/icons'
import { searchTerms, textAt, type Words, wordsOf } from '../derive/text-index.ts'
import { findNode, findNodes, type FoundItem } from '../store/items.ts'
import { excerptOf } from './excerpts.ts'
import { matchesFor } from './matches.ts'
import { IN_OPEN_DESK, type Queries, type Reading, visibleItems } from './reading.ts'

/**
 * Finds items for a store search, either the latest changed or those that match the words, and
 * separately looks for words in files named by their ids. Both store searches end in hitsOf, which
 * keeps the order it is given and adds owner, icon and excerpt. The recent list applies visibility
 * in its own SQL, while the word search relies on matchesFor for which positions qualify and in
 * which order.
 */
export function search(reading: Reading, query: StoreSearchQuery): StoreSearchHit[] {
  return query.order === 'recent' ? recent(reading, query) : matching(reading, query)
}

/** Of each kind the latest by themselves, so that none is looked at beyond the limit. */
function recent(reading: Reading, { kinds, limit, workId }: StoreSearchQuery): StoreSearchHit[] {
  const { database, storeId } = reading.file
  const [isVisible, policies] = visibleItems(reading.access)
  // With two kinds and a limit of 3, at most six nodes are read and the merge keeps the three
  // latest; a kind's fourth could never be among them. The values follow the placeholders: kind,
  // the policies of isVisible, workId twice, limit. A null workId lets every Desk through.
  const latest = kinds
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
    .toSorted((a, b) => b.node.updatedAt.localeCompare(a.node.updatedAt))
    .slice(0, limit)
  return hitsOf(reading, latest, () => '')
}

function matching(reading: Reading, query: StoreSearchQuery): StoreSearchHit[] {
  const words = wordsOf(query.text)
  if (words.all.length === 0) return []
  const { database, storeId } = reading.file
  const positions = matchesFor(reading, query, words)
  // json_each gives each array element its index as key, so sorting by it restores the order of
  // the positions: [7, 3] brings position 7 first.
  const inOrder = `JOIN json_each(?) AS match ON match.value = position ORDER BY match.key`
  const found = findNodes(database, storeId, inOrder, JSON.stringify(positions))
  return hitsOf(reading, found, (position) => excerptFor(textAt(database, position), words))
}

/** Short words stand in most texts, and say little about the place that is meant. */
function excerptFor(text: string, { long, short }: Words): string {
  return excerptOf(text, long.length > 0 ? long : short)
}

function hitsOf(
  reading: Reading,
  found: readonly FoundItem[],
  excerptAt: (position: number) => string,
): StoreSearchHit[] {
  const { file, access } = reading
  const icons = iconsAt(
    reading,
    found.map(({ state }) => state.position),
  )
  // Each Desk is looked up once, however many hits it holds. One that is missing or closed to the
  // viewer gets no entry, and its hits carry an empty owner.
  const owners = new Map<string, string>()
  for (const workId of new Set(found.map(({ node }) => node.workId))) {
    const desk = findNode(file.database, file.storeId, workId)?.node
    // An item may be shared without the Desk around it, whose name is then nobody's business.
    if (desk && access.allows(desk, 'viewer')) owners.set(workId, desk.title)
  }
  return found.map(({ node, state }) => {
    const { id, kind, title, workId, updatedAt } = node
    const icon = icons.get(state.position)
    const owner = owners.get(workId) ?? ''
    const excerpt = excerptAt(state.position)
    return { id, kind, title, workId, owner, excerpt, ...(icon && { icon }), updatedAt }
  })
}

function iconsAt({ file }: Reading, positions: number[]): Map<number, ContentIcon> {
  // The arrow operator returns the icon as JSON text, which is why it is parsed below. The type
  // test drops bodies whose icon is missing or no object, so their hits have no icon field.
  const rows = file.database.all<{ position: number; icon: string }>(
    `SELECT position, body -> 'icon' AS icon FROM bodies
      WHERE position IN (SELECT value FROM json_each(?)) AND json_type(body, '$.icon') = 'object'`,
    JSON.stringify(positions),
  )
  return new Map(rows.map(({ position, icon }) => [position, JSON.parse(icon)]))
}

export const searchQueries: Queries<'file-text'> = {
  'file-text'(reading, { query }) {
    const words = wordsOf(query.text)
    const terms = searchTerms(words)
    const [isVisible, policies] = visibleItems(reading.access)
    // This clause and its value are added under the same condition, an expression that isn't
    // empty; adding one without the other would put placeholders and values out of step.
    const inText = 'AND position IN (SELECT rowid FROM search WHERE search MATCH ?)'
    const rows = reading.file.database.all<{ id: string; text: string }>(
      `SELECT items.id, texts.text FROM items JOIN texts USING (position)
        WHERE items.id IN (SELECT value FROM json_each(?)) AND items.kind = 'file'
          AND items.deletedAt IS NULL AND ${isVisible} ${terms && inText}`,
      JSON.stringify(query.ids),
      ...policies,
      ...(terms ? [`text : (${terms})`] : []),
    )
    // Short words are looked for in the folded text as plain substrings, so one also counts inside
    // a longer word. All of them must occur; when there are none, each row passes.
    const hits = rows
      .filter(({ text }) => words.short.every((word) => foldText(text).includes(word)))
      .map(({ id, text }) => ({ id, excerpt: excerptFor(text, words) }))
    return { hits }
  },
}
