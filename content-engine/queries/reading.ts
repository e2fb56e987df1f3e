/** What the functions of the read methods share. */

import type { ContentAnswers } from '@zarvo/content-domain/answers'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import type { ContentParameters } from '@zarvo/contracts/daemon/content/request'
import type { SqlValue } from '@zarvo/sqlite/database'
import type { Access } from '../access.ts'
import { boundary, invalid } from '../refusal.ts'
import type { StoreFile } from '../store/file.ts'
import { findItem, findNode, type ItemNode } from '../store/items.ts'
import type { StoreMethod } from '../surface.ts'
import { isCarried } from './shared.ts'

/** One request: the store that answers it and what its viewer may see. */
export interface Reading {
  file: StoreFile
  access: Access
}

/** The functions of some methods, by name. */
export type Queries<Method extends StoreMethod> = {
  [Name in Method]: (reading: Reading, parameters: ContentParameters[Name]) => ContentAnswers[Name]
}

/** The largest text of items in one answer, in units; the first item comes however large it is. */
export const PAGE_SIZE = 8 * 1024 * 1024

/** An item that the viewer may read, deleted or not; fails with a sentence for any other. */
export function readable(reading: Reading, { resourceId }: ContentReference): ContentResource {
  const { database, storeId } = reading.file
  const item = findItem(database, storeId, resourceId)
  if (!item) throw invalid('This item isn’t here any more.')
  if (!mayRead(reading, item)) throw boundary('You don’t have access to this item.')
  return item
}

export function mayRead(reading: Reading, item: ItemNode): boolean {
  return reading.access.allows(item, 'viewer') || isCarried(reading, item)
}

/** When an item or the Desk that it lies in was deleted. */
export function goneSince({ file }: Reading, item: ItemNode): string | undefined {
  return item.deletedAt ?? findNode(file.database, file.storeId, item.workId)?.node.deletedAt
}

/** Desks that are archived or deleted take what lies in them out of every search. */
export const IN_OPEN_DESK = `items.deletedAt IS NULL AND EXISTS (
  SELECT 1 FROM items AS desk
    WHERE desk.id = items.workId AND desk.deletedAt IS NULL AND desk.archivedAt IS NULL
)`

/** A condition on `items` that holds for what the viewer may read, with the values it takes. */
export function visibleItems(access: Access): [condition: string, policies: SqlValue[]] {
  const policies = access.readablePolicies()
  if (policies === 'all') return ['TRUE', []]
  return ['items.policyId IN (SELECT value FROM json_each(?))', [JSON.stringify(policies)]]
}
