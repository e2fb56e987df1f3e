/** Items as copies of a store tell each other of them. */

import type { JsonObject } from '@zarvo/basics/json'
import type { ContentKind } from '@zarvo/content-domain/resources'
import type { SyncItem } from '@zarvo/contracts/cloud/sync'
import { deriveFrom } from '../derive/index.ts'
import type { StoreFile } from '../store/file.ts'
import {
  filled,
  findNode,
  type FoundItem,
  type ItemNode,
  readBody,
  writeItem,
} from '../store/items.ts'

/** Every id in a text, such as the JSON of an item. */
export const IDS = /[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}/g

/** The field that holds an item's text, where people write one together. */
export function textField(kind: string): string {
  return kind === 'work' ? 'overview' : 'document'
}

export function syncItemOf({ node, state }: FoundItem, body: string): SyncItem {
  const { homeStoreId: _store, revision: _revision, ...common } = node
  return {
    ...common,
    ...(state.deletion !== null && { deletion: state.deletion }),
    fields: JSON.parse(body) as JsonObject,
  }
}

/** An item as it stands here; nothing for an unknown or erased one. */
export function itemHere({ database, storeId }: StoreFile, id: string): SyncItem | undefined {
  const found = findNode(database, storeId, id)
  if (!found || found.state.erased === 1) return undefined
  return syncItemOf(found, readBody(database, found.state.position))
}

/** Writes an item as another copy has it. Its revision is for the caller to raise. */
export function writeSyncItem(file: StoreFile, item: SyncItem): void {
  const { database, storeId } = file
  const { fields, deletion = null, isShared: _shared, kind, ...common } = item
  const found = findNode(database, storeId, item.id)
  const node: ItemNode = {
    ...common,
    kind: kind as ContentKind,
    homeStoreId: storeId,
    revision: found?.node.revision ?? 0,
  }
  const { position, solid } = found?.state ?? { position: 0, solid: 0 }
  const state = { position, solid, deletion, erased: 0, changed: 0, revealed: 0 } as const
  const content = filled(node, JSON.stringify(fields))
  const written = { ...state, position: writeItem(database, { node, state }, content) }
  deriveFrom(file, [{ node, state: written, content, accessChanged: false }])
}
