/**
 * What reaches a person without the Desk or base that holds it: items shared on their own, and the
 * Ruzavures that say what the fields of a shared record mean.
 */

import { IN_CATALOGUE, IS_LIVE } from '../store/schema.ts'
import { findItems, findNodes, type ItemNode } from '../store/items.ts'
import type { Reading } from './reading.ts'

/** The topmost readable item of each tree whose parent the viewer may not read. */
export function sharedAlone({ file, access }: Reading): ItemNode[] {
  if (access.identity.kind === 'personal') return []
  const { database, storeId } = file
  const parents = new Map<string, boolean>()
  const isParentHidden = (parentId: string) => {
    const known = parents.get(parentId)
    if (known !== undefined) return known
    const [parent] = findNodes(database, storeId, 'WHERE id = ?', parentId)
    const hidden = !parent || !access.allows(parent.node, 'viewer')
    parents.set(parentId, hidden)
    return hidden
  }
  // Only an item with a policy of its own can be seen where its parent is not.
  return findNodes(
    database,
    storeId,
    `WHERE policySource = 'own' AND ${IN_CATALOGUE} AND ${IS_LIVE}`,
  )
    .map(({ node }) => node)
    .filter((node) => access.allows(node, 'viewer'))
    .filter(({ parentId }) => parentId !== null && isParentHidden(parentId))
}

/** Whether a readable record carries a Ruzavure, which makes that readable too. */
export function isCarried({ file, access }: Reading, item: ItemNode): boolean {
  if (item.kind !== 'ruzavure') return false
  const records = findItems(
    file.database,
    file.storeId,
    `WHERE workId = ? AND kind = 'page' AND policySource = 'own' AND deletedAt IS NULL`,
    item.workId,
  )
  for (const { item: record } of records) {
    const carries = record.kind === 'page' && record.ruzavures?.includes(item.id)
    if (carries && access.allows(record, 'viewer')) return true
  }
  return false
}

/** The Ruzavures of shared records whose base the viewer may not read. */
export function carriedRuzavures(reading: Reading, shared: readonly ItemNode[]): ItemNode[] {
  const { file, access } = reading
  const { database, storeId } = file
  const pages = shared.filter(({ kind }) => kind === 'page').map(({ id }) => id)
  const carried = findNodes(
    database,
    storeId,
    `WHERE kind = 'ruzavure' AND deletedAt IS NULL AND id IN (
      SELECT carried.value FROM json_each(?) AS page
        JOIN items AS record ON record.id = page.value
        JOIN bodies USING (position)
        JOIN json_each(bodies.body, '$.ruzavures') AS carried
    )`,
    JSON.stringify(pages),
  )
  return carried.map(({ node }) => node).filter((node) => !access.allows(node, 'viewer'))
}
