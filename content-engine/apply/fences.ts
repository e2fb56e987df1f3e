/**
 * The revisions that an operation expects. They refuse a change that was made without seeing
 * somebody else's, and nothing more: typing in a note never stands in the way of renaming it, and
 * two windows may add notes to one folder at the same moment.
 */

import { makesItem } from '@zarvo/content-domain/commands'
import { isCommentCommand } from '@zarvo/contracts/daemon/content/comments'
import {
  type ContentCommand,
  type ContentCommandType,
  type ContentOperation,
} from '@zarvo/contracts/daemon/content/operation'
import { conflict } from '../refusal.ts'
import type { Transaction } from './transaction.ts'

/** What these write was derived from the whole item, so they need its very latest revision. */
const REPLACES_CONTENT: ReadonlySet<ContentCommandType> = new Set([
  'set-page',
  'set-overview',
  'replace-file',
])

/** Settings are saved as a whole, the first time like later: those that came first may not be lost. */
const SETS_WHOLE: ReadonlySet<ContentCommandType> = new Set([
  'set-task-settings',
  'set-task-defaults',
])

const CHANGED_ELSEWHERE = 'This was changed elsewhere in the meantime. Look at it and try again.'

export function checkFences(transaction: Transaction, operation: ContentOperation): void {
  const { commands, revisions } = operation
  const named = new Map<string, ContentCommand[]>()
  for (const command of commands) {
    named.set(command.id, [...(named.get(command.id) ?? []), command])
  }
  const containers = new Set(commands.flatMap((command) => containersOf(transaction, command)))
  const role = commands.every(isCommentCommand) ? 'commenter' : 'editor'
  const moved = commands.filter(({ type }) => type === 'delete' || type === 'move')

  for (const [id, expected] of Object.entries(revisions)) {
    const commandsOnItem = named.get(id)
    if (expected === null) {
      const types = commandsOnItem?.map(({ type }) => type) ?? []
      const held = transaction.peek(id)
      // An id to be made has to be free; for anything else null only says "not known to me".
      if (held && types.some(makesItem)) {
        throw conflict('This item was already made.')
      }
      if (held && !held.node.deletedAt && types.some((type) => SETS_WHOLE.has(type))) {
        throw conflict(CHANGED_ELSEWHERE)
      }
      continue
    }
    const found = transaction.peek(id)
    if (!found) throw conflict(CHANGED_ELSEWHERE)
    const onlyHolds =
      !commandsOnItem &&
      containers.has(id) &&
      !moved.some((command) => transaction.isWithin(id, command.id))
    if (onlyHolds) {
      if (!transaction.isLive(found.node)) throw conflict('The place for this was deleted.')
      transaction.require(found.node, role)
      continue
    }
    const whole = commandsOnItem?.some(({ type }) => REPLACES_CONTENT.has(type)) ?? false
    const earliest = whole ? found.node.revision : found.state.solid
    if (expected < earliest || expected > found.node.revision) throw conflict(CHANGED_ELSEWHERE)
  }
}

/** What holds an item before or after a command, without being changed by it. */
function containersOf(transaction: Transaction, command: ContentCommand): string[] {
  const { node } = transaction.peek(command.id) ?? {}
  return [
    node?.parentId,
    node?.workId,
    'parentId' in command && command.parentId,
    'workId' in command && command.workId,
    'baseId' in command && command.baseId,
    'destination' in command && command.destination.resourceId,
  ].filter((id) => typeof id === 'string')
}
