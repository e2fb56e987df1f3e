/**
 * What a store needs done now and then: letting go of what was deleted long ago and of versions
 * that nobody will look for. Everything here writes, and runs in a writing transaction.
 */

import { DAY } from '@zarvo/basics/time'
import { derivedId } from '@zarvo/content-domain/derived-id'
import { contentPurgeAt } from '@zarvo/contracts/daemon/content/identity'
import { lookInto } from '@zarvo/sqlite/database'
import { eraseDerived } from './derive/index.ts'
import { eraseSharedDocument } from './documents/index.ts'
import { beginEpoch, endOfFeed, enterFeed } from './store/feed.ts'
import { identityOf, type StoreFile } from './store/file.ts'
import { type FoundItem, findNodes, type ItemNode } from './store/items.ts'
import { STORE_MIGRATIONS } from './store/schema.ts'
import { keepConfirmed } from './sync/confirmed.ts'

/**
 * Erases deleted items, each with its relations and all that was deleted together with it; a Desk
 * with all that lies in it. Their rows stay behind empty and hold their places in the feed, where this
 * is an entry of its own: other copies of the store have to hear of it.
 */
export function eraseForGood(file: StoreFile, items: readonly ItemNode[]): void {
  const [first] = items
  if (!first) return
  const savedAt = file.services.clock().toISOString()
  const place = enterFeed(file.database, {
    operationId: derivedId('erase', first.id, savedAt, String(endOfFeed(file.database))),
    digest: '',
    savedAt,
    workIds: items.map(({ workId }) => workId),
  })
  for (const item of items) {
    const together = goingWith(file, item)
    erase(file, together, place, item.deletedAt)
    const policies = new Set(together.map(({ node }) => node.policyId))
    const unused = [...policies].flatMap((policyId) => unusedPolicy(file, policyId))
    erase(file, unused, place, item.deletedAt)
  }
}

function goingWith({ database, storeId }: StoreFile, item: ItemNode): FoundItem[] {
  if (item.kind === 'work') {
    return findNodes(database, storeId, 'WHERE workId = ? AND erased = 0', item.id)
  }
  return findNodes(
    database,
    storeId,
    `WHERE erased = 0 AND id IN (
      WITH RECURSIVE gone (id, deletion) AS (
        SELECT id, deletion FROM items WHERE id = ?
        UNION SELECT items.id, items.deletion FROM items JOIN gone
          ON items.parentId = gone.id
            AND (items.deletion = gone.deletion OR items.kind = 'relation')
      ) SELECT id FROM gone
    )`,
    item.id,
  )
}

function erase(
  file: StoreFile,
  items: readonly FoundItem[],
  place: number,
  deletedAt?: string,
): void {
  const { database } = file
  const follows = identityOf(database).role === 'replica'
  const ids = items.map(({ node }) => node.id)
  // The origin may not agree, and all of it then comes back.
  if (follows) keepConfirmed(file, ids)
  for (const { node, state } of items) {
    eraseDerived(file, state.position)
    database.run('DELETE FROM bodies WHERE position = ?', state.position)
    if (!follows) {
      database.run('DELETE FROM versions WHERE itemId = ?', node.id)
      eraseSharedDocument(file, node.id)
    }
    database.run(
      `UPDATE items SET erased = 1, title = '', deletedAt = coalesce(deletedAt, ?), changed = ?
        WHERE position = ?`,
      deletedAt ?? null,
      place,
      state.position,
    )
  }
}

/** A policy of an item's own goes with the last item under it; a teamspace keeps its policy. */
function unusedPolicy({ database, storeId }: StoreFile, policyId: string): FoundItem[] {
  return findNodes(
    database,
    storeId,
    `JOIN bodies USING (position)
      WHERE id = ? AND kind = 'policy' AND bodies.body ->> 'teamspace' IS NULL AND NOT EXISTS (
        SELECT 1 FROM items AS user
          WHERE user.policyId = items.id AND user.id <> items.id AND user.erased = 0
      )`,
    policyId,
  )
}

/** The deleted items that people were promised to get back for a while, and at this time no longer are. */
export function expiredItems(file: StoreFile, time: Date): ItemNode[] {
  const { database, storeId } = file
  // Their time is up when the origin says so.
  if (identityOf(database).role === 'replica') return []
  const isOver = (deletedAt?: string) => (contentPurgeAt({ deletedAt }) ?? time) < time
  const due = findNodes(database, storeId, 'WHERE deletedAt IS NOT NULL AND erased = 0').filter(
    ({ node }) => isOver(node.deletedAt),
  )
  if (due.length === 0) return []
  const saved = savedBefore(
    file,
    due.map(({ state }) => state.deletion),
  )
  return due.filter(({ state }) => isOver(saved.get(state.deletion))).map(({ node }) => node)
}

/**
 * For each operation the latest time at which something had been saved before it. It was no earlier then,
 * even if the clock of the computer said so.
 */
function savedBefore(
  { database, services }: StoreFile,
  operationIds: readonly (string | null)[],
): Map<string | null, string> {
  // One look at the whole feed: thousands of items may be due on one day.
  const found = database.all<{ operationId: string; savedAt: string }>(
    `SELECT operationId, latest AS savedAt FROM (
        SELECT operationId, max(iif(savedAt <= ?, savedAt, NULL)) OVER (ORDER BY sequence) AS latest
          FROM operations
      ) WHERE latest IS NOT NULL AND operationId IN (SELECT value FROM json_each(?))`,
    services.clock().toISOString(),
    JSON.stringify(operationIds),
  )
  return new Map(found.map(({ operationId, savedAt }) => [operationId, savedAt]))
}

/** How long the feed tells of each change by itself which items it touched. */
const TOUCHED_KEPT = 90 * DAY
/** What goes at once: nobody else can write meanwhile. */
const MOST_FORGOTTEN = 50_000

/**
 * Every letter that somebody types leaves a row in the feed. Of what is old, the last change of each
 * item is enough for whoever reads on from there, and those of who may see it.
 */
export function forgetTouched({ database, services }: StoreFile): void {
  const before = new Date(services.clock().getTime() - TOUCHED_KEPT).toISOString()
  database.run(
    `DELETE FROM touched WHERE (sequence, id) IN (
      SELECT sequence, touched.id FROM touched JOIN items ON items.id = touched.id
        WHERE sequence <= (SELECT max(sequence) FROM operations WHERE savedAt < ?)
          AND access = 0 AND touched.revision < items.revision
        LIMIT ${MOST_FORGOTTEN}
    )`,
    before,
  )
}

/**
 * The digests of all bytes that the store in a file needs, be it a copy from an older version. A file
 * in which no store came to be needs none.
 */
export function namedBytes(path: string): string[] {
  return lookInto(path, STORE_MIGRATIONS, (database) => {
    const has = (table: string) =>
      database.get('SELECT 1 FROM sqlite_schema WHERE name = ?', table) !== undefined
    if (!has('versions')) return []
    const sent = has('uploads') ? 'UNION SELECT digest FROM uploads' : ''
    const named = `SELECT digest FROM versions ${sent}`
    return database.all<{ digest: string }>(named).map(({ digest }) => digest)
  })
}

/**
 * For a store that a backup has replaced. Windows only take an item that is newer than their own copy,
 * and other copies of the store have to learn that its feed begins anew.
 */
export function raiseRevisions({ database }: StoreFile, by: number): void {
  database.run('UPDATE items SET revision = revision + ?, solid = solid + ?', by, by)
  beginEpoch(database)
}
