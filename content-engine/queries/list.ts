/** Listing what a container holds, page by page. */

import type { ContentList } from '@zarvo/content-domain/answers'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentParameters } from '@zarvo/contracts/daemon/content/request'
import type { SqlValue } from '@zarvo/sqlite/database'
import { findItems, findNode, findNodes, type ItemNode } from '../store/items.ts'
import { IN_CATALOGUE } from '../store/schema.ts'
import { cannotGoOn } from './pages.ts'
import { goneSince, PAGE_SIZE, type Queries, type Reading } from './reading.ts'
import { carriedRuzavures, sharedAlone } from './shared.ts'

/**
 * Answers a request for what lies under a parent, or at the top level of a store when `parentId`
 * is null. Either way `following` turns the `after` id into a condition, the store gives rows by
 * creation time and id, and `pageOf` cuts them off by size. The condition and the sorting must use
 * the same two columns, or a next page would skip or repeat items.
 */
export const listQueries: Queries<'list'> = {
  list(reading, parameters) {
    return parameters.parentId === null
      ? topLevel(reading, parameters)
      : children(reading, parameters.parentId, parameters)
  },
}

type Continuation = Pick<ContentParameters['list'], 'after'>

function children(reading: Reading, parentId: string, { after }: Continuation): ContentList {
  const { file, access } = reading
  const parent = findNode(file.database, file.storeId, parentId)
  // Answered before `after` is looked at, so an unknown parent gives an empty list even with an
  // `after` that can't be found.
  if (!parent || goneSince(reading, parent.node) !== undefined) return { resources: [] }
  const [condition, values] = following(reading, after)
  const items = findItems(
    file.database,
    file.storeId,
    `WHERE parentId = ? AND ${IN_CATALOGUE} AND deletedAt IS NULL AND ${condition}
      ORDER BY createdAt, id`,
    parentId,
    ...values,
  )
  return pageOf(items, (item) => access.allows(item, 'viewer'))
}

/**
 * The Desks and bases of a store, with what is shared from it alone. There are few of these, so
 * they are sorted out as nodes before any page of them is read whole.
 */
function topLevel(reading: Reading, { after }: Continuation): ContentList {
  const { database, storeId } = reading.file
  const works = findNodes(
    database,
    storeId,
    `WHERE parentId IS NULL AND kind = 'work' AND deletedAt IS NULL`,
  )
    .map(({ node }) => node)
    .filter((node) => reading.access.allows(node, 'viewer'))
  const alone = sharedAlone(reading)
  // Order and duplicates don't matter here: the query sorts again, and `IN` gives a row once
  // however often its id is named.
  const ids = [...works, ...alone, ...carriedRuzavures(reading, alone)].map(({ id }) => id)
  const [condition, values] = following(reading, after)
  const items = findItems(
    database,
    storeId,
    `WHERE id IN (SELECT value FROM json_each(?)) AND ${condition} ORDER BY createdAt, id`,
    JSON.stringify(ids),
    ...values,
  )
  return pageOf(items, () => true)
}

/** Continues after an item by its row, which stays even when the item was deleted since. */
function following({ file }: Reading, after?: string): [condition: string, values: SqlValue[]] {
  if (after === undefined) return ['TRUE', []]
  const last = findNode(file.database, file.storeId, after)
  if (!last) throw cannotGoOn()
  // Compares `createdAt` first and `id` only between equal times, and strictly, so the item itself
  // doesn't come again.
  return ['(createdAt, id) > (?, ?)', [last.node.createdAt, last.node.id]]
}

function pageOf(
  items: Iterable<{ item: ContentResource; size: number }>,
  include: (item: ItemNode) => boolean,
): ContentList {
  const resources: ContentResource[] = []
  let total = 0
  for (const { item, size } of items) {
    if (!include(item)) continue
    total += size
    const last = resources.at(-1)
    // The first item goes in whatever its size, or the list could never get past it. With a limit
    // of 10, sizes 6, 3 and 4 add up to 13 at the third, so the page holds two and `next` names
    // the second.
    if (last && total > PAGE_SIZE) return { resources, next: last.id }
    resources.push(item)
  }
  return { resources }
}
