/**
 * A folder goes to the trash with all that lies in it. What others have put there meanwhile was not
 * meant, and nobody would look for it there, so the one who deletes is asked again.
 */

import { isCatalogueKind } from '@zarvo/content-domain/resources'
import type { SyncCommit } from '@zarvo/contracts/cloud/sync'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { Transaction } from '../apply/transaction.ts'
import { conflict } from '../refusal.ts'

/** What a command is about to delete along with a folder, as far as its person knows of it. */
export function heldByFolder(
  transaction: Transaction,
  { type, id }: ContentCommand,
): string[] | undefined {
  if (type !== 'delete' || transaction.peek(id)?.node.kind !== 'folder') return undefined
  return transaction
    .below(id, ({ kind, deletedAt }) => deletedAt === undefined && isCatalogueKind(kind))
    .filter((node) => transaction.access.allows(node, 'viewer'))
    .map((node) => node.id)
}

/** `held` is what the folder held on the device where it was deleted. */
export function requireSame(
  transaction: Transaction,
  command: ContentCommand,
  held: unknown,
): void {
  if (!Array.isArray(held)) return
  const known = new Set(held)
  const isSame = heldByFolder(transaction, command)?.every((id) => known.has(id)) ?? true
  if (!isSame) throw conflict('Something was put into this folder meanwhile.')
}

/** The same change once its person has seen what the folder holds now, and still deletes it. */
export function knowingly(commit: SyncCommit): SyncCommit {
  if (!('replaced' in commit)) return commit
  const { commands, replaced = {} } = commit
  const rest = Object.entries(replaced).filter(
    ([place]) => commands[Number(place)]?.type !== 'delete',
  )
  return { ...commit, replaced: Object.fromEntries(rest) }
}
