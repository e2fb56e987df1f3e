/** Links that are mailed to a person and prove that the address is theirs. Each works once. */

import type { Database } from '@zarvo/content-engine/database'
import { DAY } from '@zarvo/contracts/daemon/content/identity'
import { digestOf, newSecret } from '../base/secrets.ts'

const LIVES = { verify: DAY, password: DAY / 24 }
export type LinkPurpose = keyof typeof LIVES

/** Makes the secret of a new link. */
export function addLink(database: Database, subject: string, purpose: LinkPurpose, now: Date) {
  const secret = newSecret()
  database.run('DELETE FROM mailLinks WHERE expiresAt <= ?', now.getTime())
  database.run(
    'INSERT INTO mailLinks (digest, subject, purpose, expiresAt) VALUES (?, ?, ?, ?)',
    digestOf(secret),
    subject,
    purpose,
    now.getTime() + LIVES[purpose],
  )
  return secret
}

/** The identity that a link was mailed to, while the link works. */
export function subjectOfLink(
  database: Database,
  secret: string,
  purpose: LinkPurpose,
  now: Date,
): string | undefined {
  return database.get<{ subject: string }>(
    'SELECT subject FROM mailLinks WHERE digest = ? AND purpose = ? AND expiresAt > ?',
    digestOf(secret),
    purpose,
    now.getTime(),
  )?.subject
}

/** Ends all links of an identity: one of them has done what they were for. */
export function endLinksOf(database: Database, subject: string): void {
  database.run('DELETE FROM mailLinks WHERE subject = ?', subject)
}
