/**
 * Writing a transaction down: its items with their new revisions, the rows derived from them, and
 * its entry in the change feed.
 */

import type { ContentReceipt } from '@zarvo/contracts/daemon/content/operation'
import { deriveFrom } from '../derive/index.ts'
import { enterFeed } from '../store/feed.ts'
import type { StoreFile } from '../store/file.ts'
import { type ChangedItem, writeItem } from '../store/items.ts'
import { Transaction, type TransactionContext } from './transaction.ts'

/** What a copy of a store that follows its origin notes of each change, to send it there. */
export interface Notes {
  /** The items are about to change, and their rows still as they were. */
  keep(changed: readonly ChangedItem[]): void
  /** The same transaction has written them. */
  after(transaction: Transaction, changed: readonly ChangedItem[]): void
}

/**
 * Runs `work` on the open store and saves what it changed as the feed's next entry. Runs inside a
 * writing transaction of the file, so that whatever fails takes all of it back.
 */
export function commit(
  file: StoreFile,
  context: TransactionContext,
  digest: string,
  work: (transaction: Transaction) => void,
  notes?: Notes,
): ContentReceipt {
  const { database } = file
  const transaction = new Transaction(file, context)
  work(transaction)

  const changed = transaction.settle()
  notes?.keep(changed)
  const { operationId } = context
  const savedAt = transaction.at
  const sequence = enterFeed(database, { operationId, digest, savedAt, workIds: worksOf(changed) })
  writeDown(transaction, changed, sequence)
  for (const { node, accessChanged } of changed) {
    database.run(
      'INSERT INTO touched (sequence, id, revision, access) VALUES (?, ?, ?, ?)',
      sequence,
      node.id,
      node.revision,
      Number(accessChanged),
    )
  }
  notes?.after(transaction, changed)
  return {
    operationId,
    storeId: file.storeId,
    revisions: Object.fromEntries(changed.map(({ node }) => [node.id, node.revision])),
    savedAt,
    sequence,
  }
}

/** The same for what was saved before and runs once more: the feed's entry is for the caller to make. */
export function commitAgain(
  file: StoreFile,
  context: TransactionContext,
  work: (transaction: Transaction) => void,
  keep: Notes['keep'],
): void {
  const transaction = new Transaction(file, context)
  work(transaction)
  const changed = transaction.settle()
  keep(changed)
  writeDown(transaction, changed, 0)
}

/** Writes the changed items at a place of the feed, with what belongs to them. */
function writeDown(
  { file, documents, identity }: Transaction,
  changed: readonly ChangedItem[],
  place: number,
): void {
  const { database } = file
  for (const item of changed) {
    const { state } = item
    state.changed = place
    if (item.accessChanged) state.revealed = place
    state.position = writeItem(database, item, item.content)
  }
  deriveFrom(file, changed)
  // In a copy that follows an origin, these columns hold places in the feed of that.
  if (identity.role === 'replica') return
  database.run('UPDATE versions SET changed = ? WHERE changed = 0', place)
  for (const id of documents.ids) {
    database.run('UPDATE documents SET changed = ? WHERE itemId = ?', place, id)
    // A change may leave what a document says as it was, and other copies still have to have it.
    database.run('UPDATE items SET changed = ? WHERE id = ?', place, id)
  }
}

/** The Desks that changed, those that something left included. */
function worksOf(changed: readonly ChangedItem[]): string[] {
  return changed.flatMap(({ node, saved }) => [node.workId, saved?.workId ?? node.workId])
}
