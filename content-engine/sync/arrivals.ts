/**
 * One entry of a copy's own feed for all that came from the origin at once. Windows follow that feed,
 * and take an item when its revision rises: an item that comes out as it was keeps the one it had.
 */

import { canonical } from '@zarvo/basics/json'
import { derivedId } from '@zarvo/content-domain/derived-id'
import type { SyncItem } from '@zarvo/contracts/cloud/sync'
import { clearDerived, eraseDerived } from '../derive/index.ts'
import { rewriteRecords } from '../derive/search.ts'
import { eraseSharedDocument } from '../documents/index.ts'
import { endOfFeed, enterFeed } from '../store/feed.ts'
import type { StoreFile } from '../store/file.ts'
import { findNode, type FoundItem } from '../store/items.ts'
import { itemHere, textField, writeSyncItem } from './rows.ts'

/** All but what names the store, each after those that refer to it. */
const CONTENT_TABLES = [
  'bodies',
  'versions',
  'documents',
  'items',
  'touched',
  'operations',
  'discarded',
  'people',
  'pending',
  'confirmed',
  'attention',
  'uploads',
]

interface Former {
  found?: FoundItem
  item?: SyncItem
}

export class Arrivals {
  readonly #former = new Map<string, Former>()

  constructor(readonly file: StoreFile) {}

  /** Has to hear of each item before it is written. */
  note(id: string): Former {
    const known = this.#former.get(id)
    if (known) return known
    const found = findNode(this.file.database, this.file.storeId, id)
    const former = { found, item: found && itemHere(this.file, id) }
    this.#former.set(id, former)
    return former
  }

  /** Writes an item as the origin has it, unless it stands here like that. */
  write(item: SyncItem): void {
    const { database } = this.file
    this.note(item.id)
    const present = itemHere(this.file, item.id)
    if (present && isSame(present, item)) {
      database.run('UPDATE items SET changed = 0 WHERE id = ? AND changed < 0', item.id)
    } else writeSyncItem(this.file, item)
  }

  /** Removes an item whole, so that a change that runs again may make it anew. */
  remove(id: string): void {
    const { database } = this.file
    const { found } = this.note(id)
    if (!found) return
    const { position } = found.state
    eraseDerived(this.file, position)
    database.run('DELETE FROM bodies WHERE position = ?', position)
    database.run('DELETE FROM versions WHERE itemId = ?', id)
    eraseSharedDocument(this.file, id)
    database.run('DELETE FROM items WHERE position = ?', position)
  }

  /** Removes everything, the feed as well. */
  clear(): void {
    const { database } = this.file
    clearDerived(this.file)
    for (const table of CONTENT_TABLES) database.run(`DELETE FROM ${table}`)
  }

  /** Counts the revisions, and tells windows. */
  finish(): void {
    const { database, services } = this.file
    const savedAt = services.clock().toISOString()
    const changed: { id: string; revision: number; isGone: boolean }[] = []
    const workIds: string[] = []
    for (const [id, { found, item }] of this.#former) {
      const present = itemHere(this.file, id)
      if (!present && !found) continue
      const revision = found?.node.revision ?? 0
      const solid = found?.state.solid ?? 0
      if (!present) this.#entomb(id, found!, savedAt)
      if (!present && found?.node.kind === 'ruzavure') rewriteRecords(this.file, found.node)
      if (present && item ? isSame(present, item) : !present && !item) {
        this.#count(id, revision, solid)
        continue
      }
      const onlySays = present && item && isSame(withoutText(present), withoutText(item))
      this.#count(id, revision + 1, onlySays ? solid : revision + 1)
      changed.push({ id, revision: revision + 1, isGone: !present })
      workIds.push(...[present?.workId, item?.workId].filter((workId) => workId !== undefined))
    }
    if (changed.length === 0) return
    const operationId = derivedId('arrivals', this.file.storeId, String(endOfFeed(database)))
    const sequence = enterFeed(database, { operationId, digest: '', savedAt, workIds })
    for (const { id, revision, isGone } of changed) {
      database.run(
        'INSERT INTO touched (sequence, id, revision, access) VALUES (?, ?, ?, ?)',
        sequence,
        id,
        revision,
        Number(isGone),
      )
    }
  }

  #count(id: string, revision: number, solid: number): void {
    const sql = `UPDATE items SET revision = ?, solid = ? WHERE id = ? AND (revision, solid) <> (?, ?)`
    this.file.database.run(sql, revision, solid, id, revision, solid)
  }

  /** Leaves the empty row by which windows hear that an item is gone. */
  #entomb(id: string, { node, state }: FoundItem, deletedAt: string): void {
    const { database } = this.file
    if (findNode(database, this.file.storeId, id)) return
    database.run(
      `INSERT INTO items (
        id, kind, workId, parentId, policyId, policySource, title,
        revision, solid, createdAt, updatedAt, deletedAt, erased
      ) VALUES (?, ?, ?, ?, ?, ?, '', ?, ?, ?, ?, ?, 1)`,
      id,
      node.kind,
      node.workId,
      node.parentId,
      node.policyId,
      node.policySource,
      node.revision,
      state.solid,
      node.createdAt,
      node.updatedAt,
      node.deletedAt ?? deletedAt,
    )
  }
}

export function isSame(one: SyncItem, other: SyncItem): boolean {
  return canonical(one) === canonical(other)
}

/** An item without what changes as people type in it. */
function withoutText(item: SyncItem): SyncItem {
  const {
    [textField(item.kind)]: _text,
    currentVersion: _version,
    editedBy: _by,
    ...fields
  } = item.fields
  return { ...item, updatedAt: '', fields }
}
