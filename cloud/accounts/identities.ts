/** The people who can sign in. Each has one account, by which content and devices know them. */

import { randomUUID } from 'node:crypto'
import { createId } from '@zarvo/contracts/cloud/ids'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import type { Database } from '@zarvo/sqlite/database'

export interface Identity {
  subject: string
  email: string
  name: string
  /** A `data:` address. */
  picture: string | null
  /** Nothing for a person who only ever signed in with a provider. */
  passwordHash: string | null
  /** When the person proved that the address is theirs. */
  verifiedAt: number | null
}

/** What the person's own devices are told. */
export interface Profile {
  userId: string
  name: string
  email: string
  picture?: string
}

/** One mailbox as people write it; the signs left out could make a mail go to somebody else too. */
const MAILBOX = /^[^\s\p{C}@<>()[\]\\,;:"]+@[^\s\p{C}@<>()[\]\\,;:"]+$/u
const LONGEST_MAILBOX = 254

/** The one written form under which an address is kept and compared. */
export function mailboxOf(email: unknown): string {
  const mailbox = typeof email === 'string' ? email.trim().toLowerCase() : ''
  if (mailbox.length > LONGEST_MAILBOX || !MAILBOX.test(mailbox)) {
    throw new SignInError('invalid-credentials')
  }
  return mailbox
}

export function findIdentity(database: Database, email: string): Identity | undefined {
  return database.get<Identity>('SELECT * FROM identities WHERE email = ?', email)
}

export function identityOf(database: Database, subject: string): Identity {
  const identity = database.get<Identity>('SELECT * FROM identities WHERE subject = ?', subject)
  if (!identity) throw new Error('A session belongs to an identity.')
  return identity
}

/** Makes an identity together with its account. */
export function addIdentity(
  database: Database,
  person: Pick<Identity, 'email' | 'passwordHash' | 'verifiedAt'> & { name?: string },
  now: Date,
): Identity {
  const identity: Identity = { name: '', ...person, subject: randomUUID(), picture: null }
  database.run(
    `INSERT INTO identities (subject, email, name, passwordHash, verifiedAt) VALUES (?, ?, ?, ?, ?)`,
    identity.subject,
    identity.email,
    identity.name,
    identity.passwordHash,
    identity.verifiedAt,
  )
  database.run(
    'INSERT INTO accounts (id, identity_subject, created_at) VALUES (?, ?, ?)',
    createId('account'),
    identity.subject,
    now.getTime(),
  )
  return identity
}

export function setPasswordHash(database: Database, { subject }: Identity, hash: string | null) {
  database.run('UPDATE identities SET passwordHash = ? WHERE subject = ?', hash, subject)
}

/** Notes that the person proved their address, unless they did before. */
export function confirmAddress(database: Database, { subject }: Identity, now: Date): void {
  database.run(
    'UPDATE identities SET verifiedAt = ifnull(verifiedAt, ?) WHERE subject = ?',
    now.getTime(),
    subject,
  )
}

export function profileOf({ subject, name, email, picture }: Identity): Profile {
  return { userId: subject, name, email, ...(picture !== null && { picture }) }
}
