/** The road of one operation from the caller's hands into the store. */

import { canonical } from '@zarvo/basics/json'
import { digestOf } from '@zarvo/basics/node/digest'
import { Refusal } from '@zarvo/basics/refusal'
import {
  type ContentOperation,
  type ContentOutcome,
  type ContentReceipt,
  type ContentRefusalCode,
  parseContentOperation,
} from '@zarvo/contracts/daemon/content/operation'
import { isBusy } from '@zarvo/sqlite/database'
import { storageRefusal } from '@zarvo/sqlite/refusals'
import { checkEndState, runCommand } from './commands/index.ts'
import { boundary, checked, ContentRefusal, invalid } from './refusal.ts'
import { identityOf, type StoreFile } from './store/file.ts'
import type { ApplyContext } from './surface.ts'
import { commit } from './apply/commit.ts'
import { checkFences } from './apply/fences.ts'
import type { Transaction } from './apply/transaction.ts'
import { PendingChange } from './sync/pending.ts'

/**
 * Failures inside come back as a refused outcome and are not thrown. A ContentRefusal keeps its
 * own code; whatever else goes wrong becomes 'busy', which tells the sender to keep the change and
 * try again.
 */
export function applyOperation(
  file: StoreFile,
  value: unknown,
  context: ApplyContext,
): ContentOutcome {
  try {
    const operation = checked(() => parseContentOperation(value, { sync: context.sync }))
    if (operation.storeId !== file.storeId) {
      throw boundary('This content isn’t on this device any more.', 'other-store')
    }
    const { commands, revisions } = operation
    // Covers what the operation does and which revisions it rests on. The operationId is left out,
    // because the digest is only compared with the row that has the same id.
    const digest = digestOf(canonical({ commands, revisions }))
    // The look for an earlier receipt and the commit share one write, so the same operation sent
    // twice can't get between them.
    const { receipt, isNew } = file.database.write(() => save(file, operation, digest, context))
    // Called after the write has ended, so listeners hear only of what is saved. A repeated
    // operation was announced the first time.
    if (isNew) announce(file, receipt.sequence)
    return { status: 'saved', receipt }
  } catch (failure) {
    if (failure instanceof ContentRefusal) return refused(failure.code, failure.message)
    // A Refusal already carries a message for the user. Anything else is unexpected and is
    // reported as a fault as well.
    if (!(failure instanceof Refusal)) file.services.fault(failure)
    // The change itself is sound, and waits until it can be saved.
    return refused('busy', reasonOf(failure))
  }
}

/**
 * Goes from the most exact reason to the most general: the failure's own message, a busy database,
 * a known storage problem, and last a sentence that fits anything.
 */
function reasonOf(failure: unknown): string {
  if (failure instanceof Refusal) return failure.message
  if (isBusy(failure)) return 'Other changes are still being saved.'
  return storageRefusal(failure)?.message ?? 'This device couldn’t save it just now.'
}

function save(
  file: StoreFile,
  operation: ContentOperation,
  digest: string,
  context: ApplyContext,
): { receipt: ContentReceipt; isNew: boolean } {
  const { operationId, commands } = operation
  // Has to come before the checks below. When an operation is sent again, its own first run has
  // already raised revisions and taken ids, so running it again could be refused although it was
  // saved.
  const first = savedReceipt(file, operationId, digest)
  if (first) return { receipt: first, isNew: false }
  if (isDiscarded(file, operationId)) throw invalid('This change was discarded.')
  // A time given by the caller wins over the clock.
  const settled = { ...context, operationId, at: context.at ?? file.services.clock() }
  // The role is read inside the write. Only a replica keeps notes of a pending change; elsewhere
  // `notes` stays undefined and is skipped.
  const follows = identityOf(file.database).role === 'replica'
  const notes = follows ? new PendingChange(file, operation) : undefined
  const work = (transaction: Transaction) => {
    // Runs before the first command, while items still have the revisions the sender may have
    // seen. The operation's own changes would otherwise get in the way.
    checkFences(transaction, operation)
    commands.forEach((command, place) => {
      // Comes before runCommand, so the note is taken while the transaction still shows what the
      // command is about to change.
      notes?.replacing(transaction, command, place)
      runCommand(transaction, command)
    })
    // Looks at the result of all commands together, so a state between two commands may break a
    // rule that the last one restores. A throw undoes the whole operation.
    checkEndState(transaction)
  }
  const receipt = commit(file, settled, digest, work, notes)
  return { receipt, isNew: true }
}

/**
 * The receipt of an operation that was saved before. An answer can get lost on its way, and the
 * sender then sends the very same operation again.
 */
function savedReceipt(
  file: StoreFile,
  operationId: string,
  digest: string,
): ContentReceipt | undefined {
  const saved = file.database.get<{ sequence: number; digest: string; savedAt: string }>(
    'SELECT sequence, digest, savedAt FROM operations WHERE operationId = ?',
    operationId,
  )
  if (!saved) return undefined
  // The same id with another digest is a different change, and the old receipt would wrongly tell
  // the sender that it was saved.
  if (saved.digest !== digest) throw invalid('This change was already saved with other content.')
  const { sequence, savedAt } = saved
  return receiptOf(file, { operationId, sequence, savedAt })
}

/** The receipt of a saved operation, from its row. */
function receiptOf(
  file: StoreFile,
  saved: Pick<ContentReceipt, 'operationId' | 'sequence' | 'savedAt'>,
): ContentReceipt {
  const touched = file.database.all<{ id: string; revision: number }>(
    'SELECT id, revision FROM touched WHERE sequence = ?',
    saved.sequence,
  )
  // An operation that left everything as it was has no touched rows and gets empty revisions.
  return {
    ...saved,
    storeId: file.storeId,
    revisions: Object.fromEntries(touched.map(({ id, revision }) => [id, revision])),
  }
}

function isDiscarded({ database }: StoreFile, operationId: string): boolean {
  return database.get('SELECT 1 FROM discarded WHERE operationId = ?', operationId) !== undefined
}

/** The change is saved whatever becomes of the news of it. */
function announce({ services, storeId }: StoreFile, sequence: number): void {
  try {
    services.committed({ storeId, sequence })
  } catch (failure) {
    // If this failure escaped, applyOperation would answer 'busy' for a change that is already
    // saved.
    services.fault(failure)
  }
}

function refused(code: ContentRefusalCode, message: string): ContentOutcome {
  return { status: 'refused', error: { code, message } }
}
