import type { RelationEnd } from '@zarvo/content-domain/answers'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import { findNode } from '../store/items.ts'
import { goneSince, type Reading } from './reading.ts'

/** One end of a relation: what it is, or only that it is deleted, elsewhere or not for the viewer. */
export function endOf(reading: Reading, ref: ContentReference): RelationEnd {
  const { database, storeId } = reading.file
  const node = findNode(database, storeId, ref.resourceId)?.node
  const isShown =
    node && reading.access.allows(node, 'viewer') && goneSince(reading, node) === undefined
  if (!isShown) return { ref, available: false }
  const { kind, title, workId } = node
  return { ref, available: true, kind, title, workId }
}
