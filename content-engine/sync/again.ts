/**
 * The road of an operation that was saved in another copy of the store. It does the same on what is
 * here by now: expected revisions say nothing about this copy, and what two devices made alike under
 * one id, such as the day's page of the Journal, is made once.
 */

import { makesItem } from '@zarvo/content-domain/commands'
import type { SyncChange } from '@zarvo/contracts/cloud/sync'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { Transaction } from '../apply/transaction.ts'
import { checkEndState, runCommand } from '../commands/index.ts'
import { requireSame } from './deleted-folder.ts'
import { joinedWithPresent } from './whole-values.ts'

export function runAgain(transaction: Transaction, { commands, replaced }: SyncChange): void {
  commands.forEach((sent, place) => {
    // Files are named by the digests of their bytes, which their commands take as well.
    const command = sent as ContentCommand
    if (isMade(transaction, command)) return
    requireSame(transaction, command, replaced?.[place])
    runCommand(transaction, joinedWithPresent(transaction, command, replaced?.[place]))
  })
  checkEndState(transaction)
}

function isMade(transaction: Transaction, command: ContentCommand): boolean {
  if (command.type === 'create-predicate') {
    const registry = transaction.find(command.id)
    if (registry?.kind !== 'relation-predicates') return false
    return registry.predicates.some(({ code }) => code === command.code)
  }
  if (!makesItem(command.type)) return false
  const found = transaction.peek(command.id)
  return found !== undefined && found.state.erased === 0 && transaction.isLive(found.node)
}
