/** Which identity a provider's person is. */

import { SignInError } from '@zarvo/contracts/cloud/profile'
import type { Database } from '@zarvo/sqlite/database'
import {
  addIdentity,
  confirmAddress,
  findIdentity,
  type Identity,
  identityOf,
  mailboxOf,
  setPasswordHash,
} from './identities.ts'
import { endLinksOf } from './mail-links.ts'

/** A person as a provider vouches for them. */
export interface ProviderPerson {
  provider: string
  /** The provider's own name for the person, which outlasts their address. */
  id: string
  email: string
  /** Whether the provider confirms that the address is theirs. */
  emailVerified: boolean
  name: string
}

/** Finds the identity by an earlier sign-in or by the address, and makes one for a new person. */
export function identityBehind(database: Database, person: ProviderPerson, now: Date): Identity {
  const { provider, id, email, emailVerified, name } = person
  const linked = database.get<{ subject: string }>(
    'SELECT subject FROM providerLinks WHERE provider = ? AND person = ?',
    provider,
    id,
  )
  if (linked) return identityOf(database, linked.subject)
  if (!emailVerified) throw new SignInError('provider-email-unverified')
  const mailbox = mailboxOf(email)
  const present = findIdentity(database, mailbox)
  if (present?.verifiedAt === null) {
    // Whoever chose this password never proved that the address was theirs.
    setPasswordHash(database, present, null)
    confirmAddress(database, present, now)
    endLinksOf(database, present)
  }
  const verified = { email: mailbox, passwordHash: null, verifiedAt: now.getTime(), name }
  const identity = present ?? addIdentity(database, verified, now)
  database.run(
    'INSERT INTO providerLinks (provider, person, subject) VALUES (?, ?, ?)',
    provider,
    id,
    identity.subject,
  )
  return identity
}
