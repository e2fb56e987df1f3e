/** What shapes tasks: a Desk's own settings, and the defaults that other Desks follow. */

import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import type { TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import {
  type TaskSettings,
  validateTaskSettings,
} from '@zarvo/contracts/daemon/content/task-settings'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { boundary, checked, invalid } from '../refusal.ts'
import { storePolicyOf, storeWideWorkId } from '../store/file.ts'
import { keepUsed } from '../tasks/definitions.ts'
import { requireTeamspace } from './access.ts'
import { mapDesk, ownSettings, partsOf, settingsOf, tasksIn } from './desk-tasks.ts'
import { deskFor } from './places.ts'

/**
 * Writes task settings on two levels: a Desk's own record, stored below the Desk, and a shared
 * record of defaults for a personal store or a teamspace. `settingsOf` tells which one a Desk goes
 * by. Both setters send new settings through `keepingUsed`, which looks at the tasks of the Desks
 * concerned, so that what they use stays defined. Going back to the defaults removes the Desk's
 * record and then maps the Desk from its former settings.
 */
export const taskSettingsCommands: CommandHandlers<
  'set-task-settings' | 'set-task-defaults' | 'use-task-defaults'
> = {
  'set-task-settings'(transaction, { id, workId, settings }) {
    const { policyId } = deskFor(transaction, workId)
    const former = settingsOf(transaction, workId).settings
    const kept = keepingUsed(transaction, former, settings, () => [workId])

    // A Desk that went back to its defaults may come with the id of the settings it had.
    const named = transaction.find(id)
    // Has to come before `ownSettings`, which can then find the revived record, so that no second
    // one is created under the same id. The parent check leaves the settings of other Desks alone.
    if (named?.kind === 'task-settings' && named.parentId === workId) transaction.revive(named)
    const own = ownSettings(transaction, workId)
    if (own) {
      transaction.edit(own.id, 'task-settings').settings = kept
      return
    }
    transaction.create<'task-settings'>({
      id,
      kind: 'task-settings',
      workId,
      parentId: workId,
      policyId,
      policySource: 'parent',
      title: '',
      settings: kept,
    })
  },

  'set-task-defaults'(transaction, { id, teamspace, settings }) {
    requireDefaults(transaction, id, teamspace)
    const saved = transaction.find(id)
    // Desks can follow defaults that were never saved, so the built-in ones for this id stand in
    // as the former settings.
    const former = saved?.kind === 'task-settings' ? saved.settings : defaultTaskSettings(id)
    const kept = keepingUsed(transaction, former, settings, () => desksFollowing(transaction, id))
    if (saved) {
      transaction.edit(id, 'task-settings').settings = kept
      return
    }
    // Defaults lie below no Desk, hence no parent and a policy of their own, taken from the
    // teamspace or else from the store.
    transaction.create<'task-settings'>({
      id,
      kind: 'task-settings',
      workId: storeWideWorkId(transaction.identity),
      parentId: null,
      policyId: teamspace?.policyId ?? storePolicyOf(transaction.identity),
      policySource: 'own',
      title: '',
      settings: kept,
      ...(teamspace && { teamspace: teamspace.id }),
    })
  },

  // The command's id only says which settings the sender saw.
  'use-task-defaults'(transaction, { workId }) {
    const own = ownSettings(transaction, workId)
    if (!own) return
    // Read before the removal, because afterwards `settingsOf` would no longer give the Desk's own
    // settings, which `mapDesk` needs as the starting point.
    const former = settingsOf(transaction, workId)
    transaction.remove(transaction.edit(own.id))
    mapDesk(transaction, workId, former)
  },
}

function requireDefaults(
  transaction: Transaction,
  id: string,
  teamspace: TeamspacePlacement | undefined,
): void {
  const isPersonal = transaction.identity.kind === 'personal'
  // The second half refuses a teamspace in a personal store (true === true) and a missing one in
  // any other store (false === false).
  if (id !== taskDefaultsId(teamspace?.id) || isPersonal === (teamspace !== undefined)) {
    throw invalid('These task defaults aren’t here.')
  }
  if (!teamspace) {
    transaction.require({ policyId: storePolicyOf(transaction.identity) }, 'editor')
    return
  }
  requireTeamspace(transaction, teamspace)
  if (!transaction.access.allows(teamspace, 'manager')) {
    throw boundary('Only the teamspace’s Managers change its task defaults.')
  }
}

/** New settings that still define whatever the tasks of some Desks use. */
function keepingUsed(
  transaction: Transaction,
  former: TaskSettings,
  settings: TaskSettings,
  desks: () => string[],
): TaskSettings {
  // Filled at the first question and then reused: if `keepUsed` asks about three ids, the tasks
  // are read once, and if it asks about none, no Desk is searched at all.
  let used: Set<string> | undefined
  const kept = keepUsed(former, settings, (id) => {
    used ??= definitionsUsedIn(transaction, desks())
    return used.has(id)
  })
  // Validates the merged result and not the input, since definitions that were put back count
  // towards the rules as well.
  return checked(() => validateTaskSettings(kept))
}

/** The ids of the states, fields and options that tasks use. */
function definitionsUsedIn(transaction: Transaction, workIds: string[]): Set<string> {
  // The state in `reopenStateId` counts as used, because undoing a completion leads back to it.
  // Field values may be single or lists, which `flat` evens out.
  const ids = tasksIn(transaction, workIds)
    .flatMap(partsOf)
    .flatMap(({ stateId, reopenStateId, fields }) => [
      stateId,
      reopenStateId,
      ...Object.keys(fields),
      ...Object.values(fields).flat(),
    ])
  // Drops missing reopen states and values such as numbers. Plain text from a field may remain,
  // but the set is only asked about the ids that `keepUsed` passes in.
  return new Set(ids.filter((id) => typeof id === 'string'))
}

function desksFollowing(transaction: Transaction, defaultsId: string): string[] {
  // A Desk with settings of its own resolves to that record's id and so drops out.
  return transaction
    .select(`kind = 'work'`, [], ({ kind }) => kind === 'work')
    .map(({ id }) => id)
    .filter((id) => settingsOf(transaction, id).id === defaultsId)
}
