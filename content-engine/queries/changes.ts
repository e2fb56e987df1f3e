/** The change feed: what was saved after a place in it, with the changed items as they stand now. */

import type { ContentChange } from '@zarvo/content-domain/answers'
import type { ContentResource, ContentTombstone } from '@zarvo/content-domain/resources'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { endOfFeed } from '../store/feed.ts'
import { findNodes, findWhole, type ItemNode } from '../store/items.ts'
import { mayRead, PAGE_SIZE, type Queries, type Reading } from './reading.ts'

const MOST_CHANGES = 100

interface SavedOperation {
  sequence: number
  operationId: string
  savedAt: string
}

export const changeQueries: Queries<'changes' | 'pending'> = {
  changes(reading, { after, open }) {
    const operations = reading.file.database.all<SavedOperation>(
      `SELECT sequence, operationId, savedAt FROM operations
        WHERE sequence > ? ORDER BY sequence LIMIT ${MOST_CHANGES}`,
      after,
    )
    const untold = new Set(open)
    const changes: ContentChange[] = []
    let total = 0
    for (const operation of operations) {
      const { change, size } = changeOf(reading, operation, untold)
      total += size
      if (changes.length > 0 && total > PAGE_SIZE) break
      changes.push(change)
    }
    return { changes, cursor: changes.at(-1)?.receipt.sequence ?? endOfFeed(reading.file.database) }
  },

  // Every operation is answered when it comes, so none is ever held back.
  pending: () => [],
}

function changeOf(
  reading: Reading,
  { sequence, operationId, savedAt }: SavedOperation,
  untold: ReadonlySet<string>,
): { change: ContentChange; size: number } {
  const { database, storeId } = reading.file
  const touched = database.all<{ id: string; revision: number; access: number }>(
    'SELECT id, revision, access FROM touched WHERE sequence = ?',
    sequence,
  )
  const changed = new Map(touched.map((item) => [item.id, item]))
  const nodes = findNodes(
    database,
    storeId,
    'WHERE id IN (SELECT id FROM touched WHERE sequence = ?) ORDER BY position',
    sequence,
  )
  const revisions: Record<string, number> = {}
  const resources: (ContentResource | ContentTombstone)[] = []
  let size = 0
  for (const { node, state } of nodes) {
    const { revision, access } = changed.get(node.id) ?? { revision: 0, access: 0 }
    const isReadable = mayRead(reading, node)
    // Whoever just lost an item has to hear that it is gone; others never hear of it. Who could see
    // an item that was erased since is not known any more, and nothing is left of it to hide.
    if (!isReadable && access === 0 && state.erased === 0) continue
    revisions[node.id] = revision
    if (!isReadable) resources.push(tombstoneOf(node, savedAt))
    else if (node.deletedAt !== undefined) resources.push(tombstoneOf(node, node.deletedAt))
    else {
      const found = findWhole(database, storeId, node.id)
      if (!found) continue
      if (untold.has(node.id)) {
        resources.push(withoutText(found.item))
        continue
      }
      resources.push(found.item)
      size += found.size
    }
  }
  const receipt = { operationId, storeId, revisions, savedAt, sequence }
  return { change: { receipt, resources }, size }
}

/** The document stays, empty, so that the item is still one of its kind. */
function withoutText(item: ContentResource): ContentResource {
  const empty: RichDocument = { version: 1, editorState: '' }
  if (item.kind === 'work') return { ...item, overview: empty }
  return 'document' in item ? { ...item, document: empty } : item
}

function tombstoneOf(node: ItemNode, deletedAt: string): ContentTombstone {
  const { id, kind, homeStoreId, workId, parentId, revision } = node
  return { id, kind, homeStoreId, workId, parentId, revision, deletedAt }
}
