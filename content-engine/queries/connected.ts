/**
 * What reaches an item only through the records that it is related to: the meetings with a contact's
 * company, say. Items are grouped by what they are.
 */

import type { ConnectedGroup } from '@zarvo/content-domain/answers'
import {
  CONNECTED_GROUPS,
  type ConnectedGroupKey,
  type ConnectedQuery,
} from '@zarvo/contracts/daemon/content/content-queries'
import { isRecordKind } from '@zarvo/contracts/daemon/content/identity'
import { RELATION_LIMITS } from '@zarvo/contracts/daemon/content/relations'
import { LINKS_TO } from '../relations/predicates.ts'
import { findItem, findNode } from '../store/items.ts'
import { IS_LIVE } from '../store/schema.ts'
import { type FoundLink, linksAt, newestFirst } from './links.ts'
import { cannotGoOn } from './pages.ts'
import { type Queries, type Reading, visibleItems } from './reading.ts'
import { requireReadable } from './relations.ts'

/**
 * Walks two steps along the links of an item. The first step finds its direct neighbours, and the
 * second starts from those neighbours that are records. What the second step reaches is sorted
 * into groups by `keyOf`, while the direct neighbours are answered as a map from id to group key.
 * Both steps use `neighboursOf`, so the same rules of visibility and order hold for each.
 */
export const connectedQueries: Queries<'connected'> = {
  connected(reading, { query }) {
    const { resourceId: id } = query.ref
    requireReadable(reading, id)
    const direct = neighboursOf(reading, [id])
    const records = direct.filter(({ item }) => item.mainRuzavure !== null)
    // The second step leads back to the item itself and often to its other neighbours. If a
    // contact is linked to a company and the company to a meeting, the company's neighbours are
    // the contact and the meeting; the contact is known, so the meeting alone remains.
    const known = new Set([id, ...direct.map(({ item }) => item.id)])
    const reached = neighboursOf(
      reading,
      records.map(({ item }) => item.id),
    ).filter(({ item }) => !known.has(item.id))
    const titles = new Map(records.map(({ item }) => [item.id, item.title]))
    return {
      groups: groupsOf(reading, reached, query, titles),
      direct: Object.fromEntries(direct.map((neighbour) => [neighbour.item.id, keyOf(neighbour)])),
    }
  },
}

/** Items listed of each group when all are asked for. */
const FIRST = 3

interface NeighbourItem {
  id: string
  kind: string
  title: string
  workId: string
  createdAt: string
  /** The main Ruzavure of a record. */
  mainRuzavure: string | null
  /**
   * Read out of JSON in SQL, so a boolean arrives as 0 or 1, and as null for an item without a row
   * in `records`.
   */
  isEventNote: 0 | 1 | null
}

interface Neighbour {
  item: NeighbourItem
  links: FoundLink[]
  /** Those of the given items that it is linked with. */
  through: Set<string>
}

/** What some items are linked with, as far as the viewer may read it; the newest first. */
function neighboursOf(reading: Reading, ids: readonly string[]): Neighbour[] {
  const given = new Set(ids)
  const found = new Map<string, Omit<Neighbour, 'item'>>()
  for (const link of linksAt(reading, ids)) {
    const [subject, object] = [link.subject.resourceId, link.object.resourceId]
    // A given item may stand at either end, so each link is tried both ways. With A given and a
    // link from B to A, the first try is skipped because B was not given, and the second finds B
    // through A.
    for (const { through, id } of [
      { through: subject, id: object },
      { through: object, id: subject },
    ]) {
      // The second condition skips links from an item to itself.
      if (!given.has(through) || id === through) continue
      const neighbour = found.get(id) ?? { links: [], through: new Set() }
      neighbour.links.push(link)
      neighbour.through.add(through)
      found.set(id, neighbour)
    }
  }
  // Items that are deleted or that the viewer may not see are missing from this result, and their
  // links go with them.
  return itemsNamed(reading, [...found.keys()])
    .toSorted(newestFirst)
    .flatMap((item) => {
      const known = found.get(item.id)
      return known ? [{ item, ...known }] : []
    })
}

function itemsNamed(reading: Reading, ids: string[]): NeighbourItem[] {
  const [isVisible, policies] = visibleItems(reading.access)
  // The ids travel as one JSON parameter, whatever their number. The left join keeps items that
  // have no row in `records`, with null in both facets.
  return reading.file.database.all<NeighbourItem>(
    `SELECT items.id, items.kind, items.title, items.workId, items.createdAt,
        records.facets ->> '$.ruzavures[0]' AS mainRuzavure,
        records.facets ->> '$.isEventNote' AS isEventNote
      FROM items LEFT JOIN records USING (position)
      WHERE items.id IN (SELECT value FROM json_each(?)) AND ${IS_LIVE} AND ${isVisible}`,
    JSON.stringify(ids),
    ...policies,
  )
}

const KINDS: Record<string, ConnectedGroupKey> = {
  task: 'tasks',
  work: 'desks',
  canvas: 'canvases',
  file: 'files',
  'web-link': 'files',
}

/** What an item counts as. One that is only there because its text names the other is a mention. */
function keyOf({ item, links }: Neighbour): ConnectedGroupKey {
  // The order of these tests matters: a note of an event is a meeting even when it has a main
  // Ruzavure, and a record is grouped by its Ruzavure even when it merely mentions the other item.
  if (item.kind === 'calendar-event' || item.isEventNote) return 'meetings'
  if (item.mainRuzavure !== null) return `ruzavure:${item.mainRuzavure}`
  // A single link of another kind, or one in which the item is the object, is enough to take it
  // out of the mentions.
  const onlyMentions = links.every(
    ({ predicate, subject }) => predicate === LINKS_TO && subject.resourceId === item.id,
  )
  if (onlyMentions) return 'mentions'
  return isRecordKind(item.kind) ? 'records' : (KINDS[item.kind] ?? 'notes')
}

/** Every group with its first items, or one page of the group that was asked for. */
function groupsOf(
  reading: Reading,
  neighbours: readonly Neighbour[],
  { group, cursor, limit = RELATION_LIMITS.page }: ConnectedQuery,
  titles: ReadonlyMap<string, string>,
): ConnectedGroup[] {
  const byKey = new Map<ConnectedGroupKey, Neighbour[]>()
  for (const neighbour of neighbours) {
    const key = keyOf(neighbour)
    const members = byKey.get(key)
    if (members) members.push(neighbour)
    else byKey.set(key, [neighbour])
  }
  // A group that was asked for is answered even when it has no members, with a count of 0.
  const keys = group ? [group] : [...byKey.keys()].toSorted((a, b) => rankOf(a) - rankOf(b))
  const { storeId } = reading.file
  return keys.map((key) => {
    const members = byKey.get(key) ?? []
    const following = cursor === undefined ? members : membersAfter(reading, members, cursor)
    // The count covers the whole group, not what is left after the cursor. With five members and
    // no group asked for, three are listed, the count is 5 and `next` is the id of the third.
    const page = following.slice(0, group ? limit : FIRST)
    const label = labelOf(reading, key)
    return {
      key,
      ...(label !== undefined && { label }),
      items: page.map(({ item: { id, kind, title, workId }, through }) => ({
        ref: { storeId, resourceId: id },
        kind,
        title,
        workId,
        through: [...through].map((recordId) => ({
          ref: { storeId, resourceId: recordId },
          title: titles.get(recordId) ?? '',
        })),
      })),
      count: members.length,
      next: following.length > page.length ? (page.at(-1)?.item.id ?? null) : null,
    }
  })
}

/** Records come first, in the order in which they were found. */
function rankOf(key: ConnectedGroupKey): number {
  // A key that is not in the list gets -1 and so sorts ahead of those that are. Sorting is stable,
  // which keeps such keys in the order of their first members.
  return CONNECTED_GROUPS.findIndex((group) => group === key)
}

function membersAfter({ file }: Reading, members: Neighbour[], id: string): Neighbour[] {
  // The cursor is looked up in the store and not among the members, so paging can go on after that
  // item has left the group. Its place in the order is what counts: items that sort strictly after
  // it follow.
  const last = findNode(file.database, file.storeId, id)?.node
  if (!last) throw cannotGoOn()
  return members.filter(({ item }) => newestFirst(last, item) < 0)
}

function labelOf({ file }: Reading, key: ConnectedGroupKey): string | undefined {
  // A key such as 'tasks' has no colon, so there is no id to look up and no label.
  const [, id] = key.split(':')
  const ruzavure = id === undefined ? undefined : findItem(file.database, file.storeId, id)
  return ruzavure?.kind === 'ruzavure' ? ruzavure.pluralName : undefined
}
