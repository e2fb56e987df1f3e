/**
 * The road of an operation that was saved in another copy of the store. It does the same on what is
 * here by now: expected revisions say nothing about this copy, and what two devices made alike under
 * one id, such as the day's page of the Journal, is made once.
 */

import { makesItem } from '@zarvo/content-domain/commands'
import type { SyncChange, SyncPurge } from '@zarvo/contracts/cloud/sync'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { Transaction } from '../apply/transaction.ts'
import { checkEndState, runCommand } from '../commands/index.ts'
import { joinedWithPresent } from './whole-values.ts'

export function runAgain(transaction: Transaction, { commands, replaced }: SyncChange): void {
  commands.forEach((sent, place) => {
    // Files are named by the digests of their bytes, which their commands take as well.
    const command = sent as ContentCommand
    if (makesItem(command.type) && isHere(transaction, command.id)) return
    runCommand(transaction, joinedWithPresent(transaction, command, replaced?.[place]))
  })
  checkEndState(transaction)
}

function isHere(transaction: Transaction, id: string): boolean {
  const found = transaction.peek(id)
  return found !== undefined && found.state.erased === 0 && transaction.isLive(found.node)
}

export function isPurge(commit: object): commit is SyncPurge {
  return 'purge' in commit
}
