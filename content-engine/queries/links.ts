/** Finding the links that items have, from both of their ends. */

import type { RelationsQuery } from '@zarvo/contracts/daemon/content/content-queries'
import { RELATION_LIMITS } from '@zarvo/contracts/daemon/content/relations'
import type { SqlValue } from '@zarvo/sqlite/database'
import { type Link, linkId, native } from '../derive/links.ts'
import { NATIVE_PREDICATES } from '../relations/predicates.ts'
import { findNode } from '../store/items.ts'
import { IS_LIVE } from '../store/schema.ts'
import { compareTexts } from './pages.ts'
import { type Reading, visibleItems } from './reading.ts'

export interface FoundLink extends Link {
  id: string
  /** The relation, or the item that the link follows from. */
  makerId: string
  isRelation: boolean
  createdAt: string
}

type Direction = RelationsQuery['direction']

const SUBTASK = NATIVE_PREDICATES['task-parent'].code

/** Where a link stands among others. */
export type LinkPlace = Pick<FoundLink, 'createdAt' | 'id'>

interface LinkFilter {
  direction?: Direction
  predicate?: string
  after?: LinkPlace
}

/**
 * The links of some items, the newest first, as far as one answer looks. Whoever may read an item
 * hears of every relation that it has; what follows from a text they may not read stays unknown.
 */
export function linksAt(
  reading: Reading,
  ids: readonly string[],
  { direction = 'all', predicate, after }: LinkFilter = {},
): FoundLink[] {
  const [isVisible, policies] = visibleItems(reading.access)
  const [isMeant, meant] = endsIn(ids, direction, 'links.subject', 'links.object')
  const rows = reading.file.database.all<Omit<FoundLink, keyof Link> & { link: string }>(
    `SELECT links.id, links.link, items.id AS makerId, items.kind = 'relation' AS isRelation,
        items.createdAt
      FROM links JOIN items USING (position)
      WHERE ${isMeant} AND (? IS NULL OR links.predicate = ?)
        AND (? IS NULL OR items.createdAt < ? OR (items.createdAt = ? AND links.id > ?))
        AND ${IS_LIVE} AND (items.kind = 'relation' OR ${isVisible})
      ORDER BY items.createdAt DESC, links.id LIMIT ${RELATION_LIMITS.scan}`,
    ...meant,
    ...[predicate, predicate].map(orNull),
    ...[after?.createdAt, after?.createdAt, after?.createdAt, after?.id].map(orNull),
    ...policies,
  )
  const found = rows.map(({ link, isRelation, ...row }): FoundLink => ({
    ...(JSON.parse(link) as Link),
    ...row,
    isRelation: Boolean(isRelation),
  }))
  if (predicate !== undefined && predicate !== SUBTASK) return found
  const subtasks = subtaskLinks(reading, ids, direction).filter(
    (link) => !after || newestFirst(after, link) < 0,
  )
  return [...found, ...subtasks].toSorted(newestFirst).slice(0, RELATION_LIMITS.scan)
}

function orNull(value: string | undefined): SqlValue {
  return value ?? null
}

/** The order of links: the newest first, and those of one moment by their ids. */
export function newestFirst(one: LinkPlace, other: LinkPlace): number {
  return compareTexts(other.createdAt, one.createdAt) || compareTexts(one.id, other.id)
}

/** Where one of an item's links stands; a relation that was removed since keeps its place. */
export function placeOfLink(reading: Reading, itemId: string, id: string): LinkPlace | undefined {
  const { database, storeId } = reading.file
  return (
    findNode(database, storeId, id)?.node ??
    database.get<LinkPlace>(
      `SELECT links.id, items.createdAt FROM links JOIN items USING (position)
        WHERE (links.subject = ? OR links.object = ?) AND links.id = ?`,
      itemId,
      itemId,
      id,
    ) ??
    subtaskLinks(reading, [itemId], 'all').find((link) => link.id === id)
  )
}

/** Subtasks lie under their tasks, which their place says and no row of links repeats. */
function subtaskLinks(
  { file, access }: Reading,
  ids: readonly string[],
  direction: Direction,
): FoundLink[] {
  const { database, storeId } = file
  const [isVisible, policies] = visibleItems(access)
  const [isMeant, meant] = endsIn(ids, direction, 'items.id', 'items.parentId')
  return database
    .all<{ id: string; parentId: string; createdAt: string }>(
      `SELECT items.id, items.parentId, items.createdAt
        FROM items JOIN items AS parent ON parent.id = items.parentId
        WHERE ${isMeant} AND items.kind = 'task' AND parent.kind = 'task'
          AND ${IS_LIVE} AND ${isVisible}`,
      ...meant,
      ...policies,
    )
    .map(({ id, parentId, createdAt }) => {
      const link = native(
        'task-parent',
        { storeId, resourceId: id },
        { storeId, resourceId: parentId },
      )
      return { ...link, id: linkId(link, id), makerId: id, isRelation: false, createdAt }
    })
}

function endsIn(
  ids: readonly string[],
  direction: Direction,
  subject: string,
  object: string,
): [condition: string, values: SqlValue[]] {
  const columns = { outgoing: [subject], incoming: [object], all: [subject, object] }[direction]
  const conditions = columns.map((column) => `${column} IN (SELECT value FROM json_each(?))`)
  return [`(${conditions.join(' OR ')})`, columns.map(() => JSON.stringify(ids))]
}
