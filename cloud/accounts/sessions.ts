/** Who calls: a person's session and, where one takes part, the device that it is used on. */

import { digestOf } from '@zarvo/basics/node/digest'
import { DAY } from '@zarvo/basics/time'
import type { Database } from '@zarvo/sqlite/database'
import { CallRefusal } from '../base/refusal.ts'
import { newSecret } from '../base/secrets.ts'
import { type Identity, type Profile, profileOf } from './identities.ts'

/**
 * How long a session lives without being used. On the person's own computer it does so for ever: the
 * content lies beside it, and would only be hidden from them after a long absence or by a wrong clock.
 */
export function sessionLife(embedded: boolean): number {
  return embedded ? Infinity : 90 * DAY
}

/** A session's last use is noted at most this often, so that reading does not always write. */
const NOTED_EVERY = DAY / 24

export interface Caller {
  /** The digest of the session's secret. */
  session: string
  subject: string
  accountId: string
  /** The calling device, when it proved itself and belongs to the account. */
  deviceId?: string
  /** The device that signed in with this session was removed from the account since. */
  removed: boolean
}

export interface SignedIn {
  /** The secret that goes with every request from now on; it is told this once. */
  session: string
  profile: Profile
}

export function startSession(database: Database, identity: Identity, now: Date): SignedIn {
  const secret = newSecret()
  database.run(
    'INSERT INTO sessions (digest, subject, usedAt) VALUES (?, ?, ?)',
    digestOf(secret),
    identity.subject,
    now.getTime(),
  )
  return { session: secret, profile: profileOf(identity) }
}

/** Nobody, when the session has ended. */
export function findCaller(
  database: Database,
  secrets: { session: string; device?: string },
  now: Date,
  life: number,
): Caller | undefined {
  const session = digestOf(secrets.session)
  const found = database.get<{
    subject: string
    usedAt: number
    accountId: string
    status: string | null
  }>(
    `SELECT sessions.subject, usedAt, accounts.id AS accountId, devices.status
     FROM sessions
     JOIN accounts ON identity_subject = sessions.subject
     LEFT JOIN devices ON devices.id = sessions.deviceId
     WHERE digest = ?`,
    session,
  )
  if (!found || found.usedAt <= now.getTime() - life) return undefined
  const { subject, accountId, usedAt, status } = found
  if (usedAt <= now.getTime() - NOTED_EVERY) {
    database.run('DELETE FROM sessions WHERE usedAt <= ?', now.getTime() - life)
    database.run('UPDATE sessions SET usedAt = ? WHERE digest = ?', now.getTime(), session)
  }
  const deviceId = secrets.device && deviceBehind(database, accountId, digestOf(secrets.device))
  return {
    session,
    subject,
    accountId,
    removed: status === 'revoked',
    ...(deviceId && { deviceId }),
  }
}

/**
 * The active device that a credential belongs to. The credential before the present one counts until
 * the device shows that it has received that, since an answer can be lost.
 */
function deviceBehind(database: Database, accountId: string, digest: string): string | undefined {
  const device = database.get<{ id: string; hasRenewed: number }>(
    `SELECT id, credential_hash = ? AND previous_hash IS NOT NULL AS hasRenewed FROM devices
     WHERE account_id = ? AND ? IN (credential_hash, previous_hash) AND status = 'active'`,
    digest,
    accountId,
    digest,
  )
  if (device?.hasRenewed) {
    database.run('UPDATE devices SET previous_hash = NULL WHERE id = ?', device.id)
  }
  return device?.id
}

/** Ties a session to the device on which it is used, so that removing the device ends both. */
export function useOnDevice(database: Database, session: string, deviceId: string): void {
  database.run('UPDATE sessions SET deviceId = ? WHERE digest = ?', deviceId, session)
}

export function endSession(database: Database, session: string): void {
  database.run('DELETE FROM sessions WHERE digest = ?', session)
}

export function endSessionsOf(database: Database, { subject }: Identity): void {
  database.run('DELETE FROM sessions WHERE subject = ?', subject)
}

/** What devices alone may ask, with their credential. */
export function onDevice(caller: Caller): Caller & { deviceId: string } {
  const { deviceId } = onAccount(caller)
  if (deviceId === undefined) {
    throw new CallRefusal('This device does not belong to your account.', 403, 'unknown-device')
  }
  return { ...caller, deviceId }
}

/** A removed device has to hear that it was, and can only sign out. */
export function onAccount(caller: Caller): Caller {
  if (caller.removed) {
    throw new CallRefusal('This device was removed from your account.', 403, 'device-removed')
  }
  return caller
}
