/** Who sees what: policies of an item's own, and the teamspaces that Desks sit in. */

import type { PolicyResource, WorkResource } from '@zarvo/content-domain/resources'
import type { TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { boundary, invalid } from '../refusal.ts'
import { newPolicy } from '../store/policies.ts'
import { mapDesk, settingsOf } from './desk-tasks.ts'
import { putUnder } from './places.ts'

export const accessCommands: CommandHandlers<'restrict' | 'set-grants' | 'inherit' | 'place-work'> =
  {
    // Gives an item a policy of its own, under an id that the command brings along.
    restrict(transaction, { id, policyId, grants }) {
      requireShared(transaction)
      const item = transaction.editAs('manager', id)
      if (item.kind !== 'work' && item.parentId === null) {
        // A Desk passes without a parent; anything else at the top level is refused.
        throw invalid('This can’t have access of its own.')
      }
      // `create` refuses an id that is already taken, so this can't overwrite an existing policy.
      transaction.create<'policy'>(newPolicy(transaction.identity, policyId, grants))
      putUnder(transaction, item, policyId, 'own')
    },

    'set-grants'(transaction, { id, grants }) {
      requireShared(transaction)
      const policy = transaction.editAs('manager', id, 'policy')
      if (policy.teamspace !== undefined) {
        throw invalid('People get access here by joining the teamspace.')
      }
      // Replaces the whole list: whoever is missing from the new grants is no longer named by this
      // policy.
      policy.grants = grants
      transaction.access.forget(id)
      // Only items that carry the policy as their own are found, not those that take it from a
      // parent. The predicate repeats the condition, because `select` also offers items changed
      // earlier in this operation.
      const carriers = transaction.select(
        `policyId = ? AND policySource = 'own'`,
        [id],
        (node) => node.policyId === id && node.policySource === 'own',
      )
      // The carriers' columns stay the same, so without this mark `settle` would take them for
      // unchanged.
      for (const node of carriers) transaction.revealAnew(node)
    },

    inherit(transaction, { id }) {
      requireShared(transaction)
      const item = transaction.editAs('manager', id)
      if (item.kind === 'work') {
        // A Desk goes back to the policy of its teamspace, which still counts as its 'own' rather
        // than as taken from a parent.
        const policy = item.teamspaceId && teamspacePolicy(transaction, item.teamspaceId)
        if (!policy) throw invalid('This Desk sits in no teamspace.')
        putUnder(transaction, item, policy.id, 'own')
        return
      }
      const parent = item.parentId && transaction.find(item.parentId)
      if (!parent) throw invalid('There is nothing above this to take access from.')
      putUnder(transaction, item, parent.policyId, 'parent')
    },

    'place-work'(transaction, { id, teamspace }) {
      const work = transaction.editAs('manager', id, 'work')
      requireTeamspace(transaction, teamspace)
      // Has to come before the Desk changes teamspace, so that `mapDesk` receives the settings
      // from before the move.
      const formerSettings = settingsOf(transaction, id)
      work.teamspaceId = teamspace.id
      putUnder(transaction, work, teamspace.policyId, 'own')
      mapDesk(transaction, id, formerSettings)
    },
  }

/** Content of one person alone has nobody to share it with. */
function requireShared({ identity }: Transaction): void {
  if (identity.kind === 'workspace') return
  throw boundary('Personal content can’t be shared. Move it to a workspace first.')
}

/** Desks may only be put into teamspaces that the viewer belongs to. */
export function requireTeamspace(
  transaction: Transaction,
  { id, policyId }: TeamspacePlacement,
): void {
  requireShared(transaction)
  // The id and the policy have to belong together: a placement that pairs one teamspace with the
  // policy of another is refused.
  const policy = transaction.find(policyId)
  if (policy?.kind !== 'policy' || policy.teamspace !== id) {
    throw invalid('This teamspace isn’t here any more.')
  }
  // Being an editor is enough here, while `place-work` also asks for a manager of the Desk.
  transaction.require(policy, 'editor')
}

/**
 * Selects policies by kind alone, since the teamspace is read from the full record, and takes the
 * first that names this one. Loading the records marks nothing as changed.
 */
function teamspacePolicy(
  transaction: Transaction,
  teamspaceId: NonNullable<WorkResource['teamspaceId']>,
): PolicyResource | undefined {
  return transaction
    .select(`kind = 'policy'`, [], (node) => node.kind === 'policy')
    .map((node) => transaction.resourceOf(node))
    .find(
      (item): item is PolicyResource => item.kind === 'policy' && item.teamspace === teamspaceId,
    )
}
