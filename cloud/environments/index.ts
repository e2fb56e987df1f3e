/** The machines on which people of an account work, and how their devices reach them. */

import { digestOf } from '@zarvo/basics/node/digest'
import type { RelayNews } from '@zarvo/contracts/relay/tickets'
import type { Database } from '@zarvo/sqlite/database'
import type { Relay } from './relay.ts'

export { Keyring, outside, recordIn } from './keyring.ts'
export { isPresent, isSignedBy } from './proofs.ts'
export { openRelay, type Relay, type RelaySettings } from './relay.ts'

export interface EnvironmentRow {
  id: string
  accountId: string
  publicKey: string
}

/** The environment that a credential belongs to, while it is at work. */
export function environmentBehind(
  database: Database,
  credential: string,
): EnvironmentRow | undefined {
  return database.get<EnvironmentRow>(
    `SELECT id, account_id AS accountId, public_key AS publicKey FROM environments
     WHERE credential_hash = ? AND status = 'active'`,
    digestOf(credential),
  )
}

/** Tells every environment of an account to read something again. */
export function tellEnvironments(
  database: Database,
  relay: Relay,
  accountId: string,
  news: RelayNews,
): void {
  const environments = database.all<{ id: string }>(
    `SELECT id FROM environments WHERE account_id = ? AND status = 'active'`,
    accountId,
  )
  for (const { id } of environments) relay.tell(id, news)
}
