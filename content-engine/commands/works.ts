/** Desks and bases: making, shelving, deleting and bringing back, and the agents they can be. */

import type { ContentKind, WorkResource } from '@zarvo/content-domain/resources'
import { CALENDAR_KINDS } from '@zarvo/contracts/daemon/content/calendar'
import { validateWorkAgent } from '@zarvo/contracts/daemon/content/desk-agent'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { isBase } from '@zarvo/contracts/daemon/content/ruzavures'
import { TASK_KINDS } from '@zarvo/contracts/daemon/content/task-commands'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { rewriteRichDocument } from '../documents/index.ts'
import { checked, invalid } from '../refusal.ts'
import { inboxIdOf, storePolicyOf } from '../store/file.ts'
import type { ItemNode } from '../store/items.ts'
import { requireTeamspace } from './access.ts'
import { putInto, putUnder } from './places.ts'

export const workCommands: CommandHandlers<
  | 'create-work'
  | 'set-overview'
  | 'set-work-agent'
  | 'archive-work'
  | 'delete-work'
  | 'restore-work'
> = {
  'create-work'(transaction, { id, title, titleMentions, teamspace, container }) {
    if (teamspace) requireTeamspace(transaction, teamspace)
    else if (transaction.identity.kind === 'workspace') {
      // A workspace has no policy to fall back on here, while a personal store uses its own when
      // no teamspace is given.
      throw invalid('Choose a teamspace for this Desk.')
    }
    // A Desk is the root of its own tree: its `workId` is its own id and it has no parent, so its
    // policy is its own as well.
    transaction.create<'work'>({
      id,
      kind: 'work',
      workId: id,
      parentId: null,
      policyId: teamspace?.policyId ?? storePolicyOf(transaction.identity),
      policySource: 'own',
      ...storedTitle(title, titleMentions),
      overview: contentDocument(),
      ...(teamspace && { teamspaceId: teamspace.id }),
      ...(container && { container }),
    })
  },

  'set-overview'(transaction, { id, overview }) {
    const work = transaction.rewrite(id, 'work')
    work.overview = rewriteRichDocument(transaction.documents, work, overview)
  },

  'set-work-agent'(transaction, { id, agent }) {
    const work = transaction.edit(id, 'work')
    // Taking the agent away has no conditions, so it also works on a Desk that couldn't become one
    // now.
    if (!agent) {
      delete work.agent
      return
    }
    // These conditions count only for a Desk that has no agent yet. One that is already an agent
    // can still be changed, for example after it was archived.
    const canBecomeAgent =
      transaction.identity.kind === 'personal' &&
      !isInbox(transaction, id) &&
      !isBase(work) &&
      work.archivedAt === undefined
    if (!work.agent && !canBecomeAgent) throw invalid('This Desk can’t become an agent.')
    // The check passes older forms too, and gives the present one.
    work.agent = checked(() => validateWorkAgent(agent))
  },

  'archive-work'(transaction, { id }) {
    const work = transaction.edit(id, 'work')
    requireOrdinary(transaction, work)
    work.archivedAt = transaction.at
  },

  'delete-work'(transaction, { id }) {
    trashWork(transaction, transaction.edit(id, 'work'))
  },

  'restore-work'(transaction, { id }) {
    const item = transaction.unearth(id)
    // Archived and deleted Desks come back by the same command. Other items take the path of
    // `restoreItem`.
    if (item.kind === 'work') {
      // A Desk that was archived before it was deleted comes back unarchived, so one restore is
      // enough.
      delete item.archivedAt
      transaction.revive(item)
      return
    }
    restoreItem(transaction, item)
  },
}

/** A Desk is deleted alone: what lies in it stays as it is and comes back with it. */
export function trashWork(transaction: Transaction, work: WorkResource): void {
  // The check sits here and not in the command, so any caller of this function is held to it.
  requireOrdinary(transaction, work)
  transaction.remove(work)
}

/** General is the Desk that there always has to be. */
export function isInbox({ identity, file }: Transaction, id: string): boolean {
  // The id follows from the store's id, so no lookup is needed. Outside a personal store the
  // answer is false, and every Desk there can be archived or deleted.
  return identity.kind === 'personal' && id === inboxIdOf(file.storeId)
}

function requireOrdinary(transaction: Transaction, { id }: WorkResource): void {
  if (isInbox(transaction, id)) throw invalid('General can’t be archived or deleted.')
}

/** What is gone once it is deleted by itself: tasks, say, whose Desk has gone on without them. */
const GONE_KINDS: readonly ContentKind[] = [
  ...TASK_KINDS,
  ...CALENDAR_KINDS,
  'relation',
  'comment-thread',
  'comment',
]

/** Brings back an item with exactly what was deleted together with it. */
function restoreItem(transaction: Transaction, item: ItemNode): void {
  const isGone = GONE_KINDS.includes(item.kind)
  // Kinds that don't come back by themselves get the same answer as items that were never deleted.
  if (item.deletedAt === undefined || isGone) throw invalid('This isn’t in the trash.')
  const work = transaction.find(item.workId)
  // An item can't come back into a Desk that is itself deleted, so the Desk has to be restored
  // first.
  if (!work || work.deletedAt !== undefined) throw invalid('Restore the Desk of this first.')
  const deletionOf = (node: ItemNode) => transaction.peek(node.id)?.state.deletion
  const deletion = deletionOf(item)
  // Compares the mark of the deletion, not just whether a node is deleted. If a note was deleted
  // first and its folder later, restoring the folder leaves the note in the trash, because the two
  // carry different marks.
  const together = transaction.below(item.id, (node) => deletionOf(node) === deletion)
  for (const node of [item, ...together]) transaction.revive(node)

  const parent = item.parentId === null ? undefined : transaction.find(item.parentId)
  // With a live parent the item is back in its old place. If the parent is gone or deleted, it
  // moves to the top of its Desk.
  if (parent && transaction.isLive(parent)) return
  putInto(transaction, item, work)
  // An item that took its access from the lost parent now takes it from the Desk. One with a
  // policy of its own keeps it.
  if (item.policySource === 'parent') putUnder(transaction, item, work.policyId, 'parent')
}
