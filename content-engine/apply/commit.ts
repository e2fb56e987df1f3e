/**
 * Writing a transaction down: its items with their new revisions, the rows derived from them, and
 * its entry in the change feed.
 */

import type { ContentReceipt } from '@zarvo/contracts/daemon/content/operation'
import { deriveFrom } from '../derive/index.ts'
import type { StoreFile } from '../store/file.ts'
import { type ChangedItem, writeItem } from '../store/items.ts'
import { Transaction, type TransactionContext } from './transaction.ts'

/**
 * Runs `work` on the open store and saves what it changed as the feed's next entry. Runs inside a
 * writing transaction of the file, so that whatever fails takes all of it back.
 */
export function commit(
  file: StoreFile,
  context: TransactionContext,
  digest: string,
  work: (transaction: Transaction) => void,
): ContentReceipt {
  const { database } = file
  const transaction = new Transaction(file, context)
  work(transaction)

  const changed = transaction.settle()
  for (const item of changed) item.state.position = writeItem(database, item, item.content)
  deriveFrom(file, changed)

  const { sequence } = database.get<{ sequence: number }>(
    `INSERT INTO operations (operationId, digest, savedAt, workIds) VALUES (?, ?, ?, ?)
      RETURNING sequence`,
    context.operationId,
    digest,
    transaction.at,
    JSON.stringify(worksOf(changed)),
  ) ?? { sequence: 0 }
  for (const { node, accessChanged } of changed) {
    database.run(
      'INSERT INTO touched (sequence, id, revision, access) VALUES (?, ?, ?, ?)',
      sequence,
      node.id,
      node.revision,
      Number(accessChanged),
    )
  }
  return {
    operationId: context.operationId,
    storeId: file.storeId,
    revisions: Object.fromEntries(changed.map(({ node }) => [node.id, node.revision])),
    savedAt: transaction.at,
    sequence,
  }
}

/** The Desks that changed, those that something left included. */
function worksOf(changed: ChangedItem[]): string[] {
  const works = changed.flatMap(({ node, saved }) => [node.workId, saved?.workId ?? node.workId])
  return [...new Set(works)]
}
