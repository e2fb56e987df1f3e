/**
 * Links that are mailed to a person and prove that the address is theirs. Each works once, and ends
 * the person's others: what they were for is done.
 */

import { digestOf } from '@zarvo/basics/node/digest'
import { DAY } from '@zarvo/basics/time'
import type { Database } from '@zarvo/sqlite/database'
import type { Records } from '../base/records.ts'
import { newSecret } from '../base/secrets.ts'
import { localeOf } from '../base/texts.ts'
import {
  confirmAddress,
  findIdentity,
  type Identity,
  identityOf,
  mailboxOf,
  setPasswordHash,
} from './identities.ts'
import type { AccountMails } from './account-mails.ts'
import { checkNewPassword, hashPassword } from './passwords.ts'
import { endSessionsOf } from './sessions.ts'

const LIVES = { verify: DAY, password: DAY / 24 }
type Purpose = keyof typeof LIVES

/**
 * Makes a link and gives its secret. For an address without an account it makes one that leads
 * nowhere and is told to nobody, so that both take the same time.
 */
export function addLink(
  database: Database,
  identity: Identity | undefined,
  purpose: Purpose,
  now: Date,
): string | undefined {
  const secret = newSecret()
  database.run('DELETE FROM mailLinks WHERE expiresAt <= ?', now.getTime())
  database.run(
    'INSERT INTO mailLinks (digest, subject, purpose, expiresAt) VALUES (?, ?, ?, ?)',
    digestOf(secret),
    identity?.subject ?? null,
    purpose,
    now.getTime() + LIVES[purpose],
  )
  return identity && secret
}

export function endLinksOf(database: Database, { subject }: Identity): void {
  database.run('DELETE FROM mailLinks WHERE subject = ?', subject)
}

/**
 * Ends all links. Those of a computer's own cloud lead to a port, and once that cloud has ended, whoever
 * takes the port is shown them.
 */
export function endLinks(database: Database): void {
  database.run('DELETE FROM mailLinks')
}

export type MailLinks = ReturnType<typeof openMailLinks>

export function openMailLinks(records: Records, mails: AccountMails, now: () => Date) {
  /** Who a link was mailed to, while it works. */
  function linked(database: Database, secret: string, purpose: Purpose): Identity | undefined {
    const link = database.get<{ subject: string }>(
      'SELECT subject FROM mailLinks WHERE digest = ? AND purpose = ? AND expiresAt > ?',
      digestOf(secret),
      purpose,
      now().getTime(),
    )
    return link && identityOf(database, link.subject)
  }

  function use(database: Database, identity: Identity) {
    confirmAddress(database, identity, now())
    endLinksOf(database, identity)
  }

  /** Whose password a link sets, while it works. */
  function whosePassword(secret: string): Promise<Identity | undefined> {
    return records.turn((database) => linked(database, secret, 'password'))
  }

  return {
    /** Mails the link that confirms an address once more, if it still has to be. */
    async mailConfirmation(caller: string, email: unknown, locale: unknown): Promise<void> {
      const mailbox = mailboxOf(email)
      mails.allow(caller, mailbox)
      const secret = await records.write((database) => {
        const identity = findIdentity(database, mailbox)
        const waits = identity?.verifiedAt === null
        return addLink(database, waits ? identity : undefined, 'verify', now())
      })
      if (secret !== undefined) mails.confirm(mailbox, secret, localeOf(locale))
    },

    /** Says whether the link still worked. */
    confirm(secret: string): Promise<boolean> {
      return records.write((database) => {
        const identity = linked(database, secret, 'verify')
        if (identity) use(database, identity)
        return identity !== undefined
      })
    },

    async mailPasswordLink(caller: string, email: unknown, locale: unknown): Promise<void> {
      const mailbox = mailboxOf(email)
      mails.allow(caller, mailbox)
      const secret = await records.write((database) =>
        addLink(database, findIdentity(database, mailbox), 'password', now()),
      )
      if (secret !== undefined) mails.newPassword(mailbox, secret, localeOf(locale))
    },

    whosePassword,

    /** Sets the password and ends every session. Gives whose it was, unless the link works no more. */
    async setPassword(secret: string, password: unknown): Promise<Identity | undefined> {
      checkNewPassword(password)
      // A made-up link must not cost as much as a password does.
      if (!(await whosePassword(secret))) return undefined
      const hash = await hashPassword(secret, password)
      return records.write((database) => {
        const identity = linked(database, secret, 'password')
        if (identity) {
          setPasswordHash(database, identity, hash)
          use(database, identity)
          endSessionsOf(database, identity)
        }
        return identity
      })
    },
  }
}
