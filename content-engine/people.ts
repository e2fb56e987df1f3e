/** Whose a store is and who works in it, as accounts and workspaces decide it elsewhere. */

import { derivedId } from '@zarvo/content-domain/derived-id'
import type { TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import { commit } from './apply/commit.ts'
import { identityOf, type StoreFile, writeIdentity } from './store/file.ts'
import { findNode } from './store/items.ts'
import { newTeamspacePolicy } from './store/policies.ts'
import type { StorePerson } from './surface.ts'

/** Gives a personal store that is nobody's yet to its first account. */
export function adoptStore({ database }: StoreFile, accountId: string): void {
  const identity = identityOf(database)
  if (identity.kind !== 'personal') throw new Error('A workspace store belongs to its workspace.')
  if (identity.accountId === accountId) return
  if (identity.accountId !== undefined) throw new Error('This store belongs to another account.')
  writeIdentity(database, { ...identity, accountId })
}

/** Replaces what the store knows of the workspace's people. */
export function keepPeople({ database }: StoreFile, people: readonly StorePerson[]): void {
  database.run('DELETE FROM people')
  for (const person of people) {
    database.run(
      'INSERT INTO people (accountId, person) VALUES (?, ?)',
      person.accountId,
      JSON.stringify(person),
    )
  }
}

/** Makes the policy of a new teamspace; making it again changes nothing. */
export function keepTeamspace(file: StoreFile, teamspace: TeamspacePlacement): void {
  if (findNode(file.database, file.storeId, teamspace.policyId)) return
  const operationId = derivedId('teamspace', file.storeId, teamspace.id)
  const context = { operationId, viewer: {}, at: file.services.clock() }
  commit(file, context, '', (transaction) => {
    transaction.create<'policy'>(newTeamspacePolicy(transaction.identity, teamspace))
  })
}
