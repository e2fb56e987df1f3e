/**
 * What a copy of a store notes of each change that is made in it: what is to be sent to the origin, and
 * how the origin has the items that it changed.
 */

import { digestOf } from '@zarvo/basics/node/digest'
import { derivedId } from '@zarvo/content-domain/derived-id'
import {
  type SyncChange,
  type SyncCommand,
  type SyncCommit,
  type SyncDeclared,
  uploadsOf,
} from '@zarvo/contracts/cloud/sync'
import { isRecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { Notes } from '../apply/commit.ts'
import type { Transaction } from '../apply/transaction.ts'
import { endOfFeed } from '../store/feed.ts'
import type { StoreFile } from '../store/file.ts'
import type { ChangedItem } from '../store/items.ts'
import { keepConfirmed } from './confirmed.ts'
import { heldByFolder } from './deleted-folder.ts'
import { replacedBy } from './whole-values.ts'

/** One of those changes, as the file keeps it. */
export interface PendingRow {
  operationId: string
  sent: string
  items: string
  /** What the origin said. */
  answer: string | null
  /** 1 when the origin had it before a backup replaced that. */
  isAgain: number
}

/** Notes what an operation does in a copy that follows an origin. */
export class PendingChange implements Notes {
  readonly #replaced: Record<string, unknown> = {}

  constructor(
    readonly file: StoreFile,
    readonly operation: ContentOperation,
  ) {}

  /** A command is about to run. */
  replacing(transaction: Transaction, command: ContentCommand, place: number): void {
    const replaced = replacedBy(transaction, command) ?? heldByFolder(transaction, command)
    if (replaced !== undefined) this.#replaced[place] = structuredClone(replaced)
  }

  keep: Notes['keep'] = (changed) => {
    keepConfirmed(
      this.file,
      changed.map(({ node }) => node.id),
    )
  }

  after: Notes['after'] = (transaction, changed) => {
    const { operationId, storeId, commands } = this.operation
    const { by, sync } = transaction.context
    const documents = transaction.documents.rewritten
    const declared = declaredFor(transaction, commands, changed)
    const change: SyncChange = {
      operationId,
      storeId,
      commands: commands.map(withoutBytes),
      at: transaction.at,
      ...(by && { by }),
      ...(sync && { sync }),
      ...(Object.keys(documents).length > 0 && { documents }),
      ...(declared && { declared }),
      ...(Object.keys(this.#replaced).length > 0 && { replaced: this.#replaced }),
    }
    const ids = [...changed.map(({ node }) => node.id), ...transaction.documents.ids]
    keepPending(this.file, change, ids, transaction.at)
  }
}

/** What plugins declare of the records and relations that an operation is about. */
function declaredFor(
  { file }: Transaction,
  commands: readonly ContentCommand[],
  changed: readonly ChangedItem[],
): SyncDeclared | undefined {
  const kinds = new Set(changed.map(({ node }) => node.kind).filter(isRecordKind))
  const codes = new Set(
    commands.flatMap((command) => ('predicate' in command ? command.predicate : [])),
  )
  if (kinds.size === 0 && codes.size === 0) return undefined
  const { recordTypes, predicates } = file.services.declarations()
  const declared = {
    recordTypes: recordTypes.filter(({ kind }) => kinds.has(kind)),
    predicates: predicates.filter(({ code }) => codes.has(code)),
  }
  return declared.recordTypes.length + declared.predicates.length > 0 ? declared : undefined
}

/** The bytes of files travel by themselves, and are here under their digest. */
function withoutBytes(command: ContentCommand): SyncCommand {
  if (!('upload' in command)) return command
  const { mediaType, base64 } = command.upload
  const bytes = Buffer.from(base64, 'base64')
  return { ...command, upload: { mediaType, size: bytes.byteLength, digest: digestOf(bytes) } }
}

export function keepPending(
  { database }: StoreFile,
  commit: SyncCommit,
  items: readonly string[],
  savedAt: string,
): void {
  // What joins from an earlier store may come twice, when that was cut off.
  const kept = database.run(
    'INSERT OR IGNORE INTO pending (operationId, sent, items, savedAt) VALUES (?, ?, ?, ?)',
    commit.operationId,
    JSON.stringify(commit),
    JSON.stringify([...new Set(items)]),
    savedAt,
  )
  if (kept === 0) return
  for (const digest of uploadsOf(commit)) {
    database.run(
      'INSERT OR IGNORE INTO uploads (operationId, digest) VALUES (?, ?)',
      commit.operationId,
      digest,
    )
  }
}

/** What was erased from the trash here is to be erased everywhere. */
export function sendPurge(file: StoreFile, id: string): void {
  const { storeId, services, database } = file
  const operationId = derivedId('purge', id, String(endOfFeed(database)))
  const at = services.clock().toISOString()
  keepPending(file, { operationId, storeId, purge: id }, [id], at)
}
