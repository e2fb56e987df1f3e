/**
 * What a store needs done now and then: letting go of what was deleted long ago and of versions
 * that nobody will look for. All of it writes and runs in a writing transaction.
 */

import { contentPurgeAt } from '@zarvo/contracts/daemon/content/identity'
import { eraseDerived } from './derive/index.ts'
import type { StoreFile } from './store/file.ts'
import { findNodes, type ItemNode } from './store/items.ts'

/**
 * Erases a deleted item with all that was deleted together with it; a Desk with all that lies in
 * it. Their rows stay behind empty and hold their places in the feed.
 */
export function eraseForGood(file: StoreFile, item: ItemNode): void {
  const { database, storeId } = file
  const found =
    item.kind === 'work'
      ? findNodes(database, storeId, 'WHERE workId = ? AND erased = 0', item.id)
      : findNodes(
          database,
          storeId,
          `WHERE erased = 0 AND id IN (
            WITH RECURSIVE gone (id, deletion) AS (
              SELECT id, deletion FROM items WHERE id = ?
              UNION SELECT items.id, items.deletion FROM items JOIN gone
                ON items.parentId = gone.id AND items.deletion = gone.deletion
            ) SELECT id FROM gone
          )`,
          item.id,
        )
  for (const { node, state } of found) {
    eraseDerived(file, state.position)
    database.run('DELETE FROM bodies WHERE position = ?', state.position)
    database.run('DELETE FROM versions WHERE itemId = ?', node.id)
    database.run(
      `UPDATE items SET erased = 1, title = '', deletedAt = coalesce(deletedAt, ?) WHERE id = ?`,
      item.deletedAt ?? null,
      node.id,
    )
  }
}

/** Erases what has been deleted for as long as people were promised to get it back. */
export function eraseExpired(file: StoreFile, now: Date): void {
  const deleted = findNodes(
    file.database,
    file.storeId,
    'WHERE deletedAt IS NOT NULL AND erased = 0 ORDER BY deletedAt',
  )
  for (const { node } of deleted) {
    const due = contentPurgeAt(node)
    if (due && due <= now) eraseForGood(file, node)
  }
}

const MINUTE = 60_000

/** Typing makes a version every few seconds: after an hour the last of each ten minutes is enough. */
export function thinVersions({ database }: StoreFile, now: Date): void {
  database.run(
    `DELETE FROM versions WHERE typed = 1 AND createdAt < ? AND EXISTS (
      SELECT 1 FROM versions AS later
        WHERE later.itemId = versions.itemId AND later.number > versions.number
          AND unixepoch(later.createdAt) / 600 = unixepoch(versions.createdAt) / 600
    )`,
    new Date(now.getTime() - 60 * MINUTE).toISOString(),
  )
}

/**
 * Raises every revision, for a store that a backup has replaced: windows only take an item that is
 * newer than their own copy.
 */
export function raiseRevisions({ database }: StoreFile, by: number): void {
  database.run('UPDATE items SET revision = revision + ?, solid = solid + ?', by, by)
}
