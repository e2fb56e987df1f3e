/** The trash: what was deleted and can still come back, and erasing it for good. */

import { boundary, invalid } from '../refusal.ts'
import { findItems, findNode } from '../store/items.ts'
import { sendPurge } from '../sync/pending.ts'
import { eraseForGood } from '../upkeep.ts'
import type { Queries, Reading } from './reading.ts'

/**
 * Deleted Desks and bases, and of every other deletion the topmost item, as long as the Desk that
 * it returns to is not deleted itself.
 */
const IN_TRASH = `LEFT JOIN items AS holder ON holder.id = items.parentId
  JOIN items AS desk ON desk.id = items.workId
  WHERE items.deletedAt IS NOT NULL AND items.erased = 0 AND (
    items.kind = 'work' OR (
      items.kind IN ('folder', 'page', 'file', 'canvas', 'web-link', 'work-view', 'view')
      AND desk.deletedAt IS NULL AND holder.deletion IS NOT items.deletion
    )
  )`

export const trashQueries: Queries<'trash'> = {
  trash: ({ file, access }) =>
    [
      ...findItems(
        file.database,
        file.storeId,
        `${IN_TRASH} ORDER BY items.deletedAt DESC, items.position`,
      ),
    ]
      .map(({ item }) => item)
      .filter((item) => access.allows(item, 'viewer')),
}

/** Writes, and therefore runs in a writing transaction. */
export const purge: Queries<'purge'>['purge'] = (reading, { workId }) => {
  const isErased = eraseFromTrash(reading, workId)
  if (isErased && reading.access.identity.role === 'replica') sendPurge(reading.file, workId)
  return null
}

/** Answers whether there still was something to erase. */
export function eraseFromTrash({ file, access }: Reading, workId: string): boolean {
  const [listed] = findItems(file.database, file.storeId, `${IN_TRASH} AND items.id = ?`, workId)
  if (!listed) {
    // An answer can get lost on its way, and whoever waits for it asks again.
    if (findNode(file.database, file.storeId, workId)?.state.erased) return false
    throw invalid('This isn’t in the trash any more.')
  }
  if (!access.allows(listed.item, 'editor')) {
    throw boundary('You don’t have permission to delete this for good.')
  }
  eraseForGood(file, [listed.item])
  return true
}
