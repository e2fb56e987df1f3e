import { derivedId } from '@zarvo/content-domain/derived-id'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { Database } from '@zarvo/sqlite/database'
import type { StoreIdentity, StorePerson, StoreServices } from '../surface.ts'

/** An open store file with what the engine's parts need to work on it. */
export interface StoreFile {
  readonly database: Database
  readonly services: StoreServices
  /** The store's id never changes, unlike the rest of its identity. */
  readonly storeId: string
}

/** The General Desk of a personal store. */
export function inboxIdOf(storeId: string): string {
  return derivedId('general', storeId)
}

export function predicatesIdOf(storeId: string): string {
  return derivedId('predicates', storeId)
}

/** The policy of everything in a store, or in a workspace store of its general teamspace. */
export function storePolicyOf(identity: StoreIdentity): string {
  return identity.kind === 'workspace'
    ? identity.general.policyId
    : derivedId('policy', identity.storeId)
}

/** The `workId` of what belongs to no Desk: policies, predicates and defaults. */
export function storeWideWorkId(identity: StoreIdentity): string {
  return identity.kind === 'workspace' ? identity.storeId : inboxIdOf(identity.storeId)
}

/** Read anew each time, since another process may have given the store to an account. */
export function identityOf(database: Database): StoreIdentity {
  const row = database.get<{ value: string }>(`SELECT value FROM meta WHERE key = 'identity'`)
  if (!row) throw new Error('A content store names itself.')
  return JSON.parse(row.value) as StoreIdentity
}

export function writeIdentity(database: Database, identity: StoreIdentity): void {
  database.run(
    `INSERT OR REPLACE INTO meta (key, value) VALUES ('identity', ?)`,
    JSON.stringify(identity),
  )
}

export function personOf(database: Database, accountId: string): StorePerson | undefined {
  const row = database.get<{ person: string }>(
    'SELECT person FROM people WHERE accountId = ?',
    accountId,
  )
  return row && (JSON.parse(row.person) as StorePerson)
}

/** The home of a store; what belongs nowhere else goes to the personal store's General. */
export function homeOf(identity: StoreIdentity, inboxId: string): ContentHome {
  const audience = identity.kind === 'workspace' ? 'workspace' : 'only-me'
  return {
    storeId: identity.storeId,
    inboxId,
    policy: { id: storePolicyOf(identity), audience },
    predicatesId: predicatesIdOf(identity.storeId),
  }
}
