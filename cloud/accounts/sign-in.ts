/**
 * Creating accounts and signing in. Nothing here tells a stranger whether an address has an account:
 * known and unknown ones get the same answers after the same time, and whatever has to be said goes
 * to the address itself. The exception is the embedded cloud, which serves one person's own computer
 * and lets them in at once.
 */

import type { Database } from '@zarvo/content-engine/database'
import { RateLimit } from '../base/rate-limit.ts'
import { SignInFailed } from '../base/refusal.ts'
import { localeOf } from '../base/texts.ts'
import type { Turns } from '../base/turns.ts'
import {
  accountOf,
  addIdentity,
  findIdentity,
  type Identity,
  identityOf,
  mailboxOf,
  type Profile,
  profileOf,
} from './identities.ts'
import type { Letters } from './letters.ts'
import { addLink, endLinksOf, subjectOfLink } from './mail-links.ts'
import { checkNewPassword, hashPassword, isPassword } from './passwords.ts'
import { endSessionsOf, startSession } from './sessions.ts'

const QUARTER_OF_AN_HOUR = 15 * 60_000

export interface SignedIn {
  /** Told this once. */
  session: string
  profile: Profile
}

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

export interface SignInServices {
  database: Database
  turns: Turns
  now: () => Date
  letters: Letters
  /** Nobody can answer mail for this cloud, so addresses count as confirmed. */
  embedded: boolean
}

export type Fields = Record<string, unknown>

export type SignIn = ReturnType<typeof openSignIn>

export function openSignIn({ database, turns, now, letters, embedded }: SignInServices) {
  const attempts = new RateLimit(10, QUARTER_OF_AN_HOUR, now)
  const mails = new RateLimit(5, QUARTER_OF_AN_HOUR, now)

  const write = <Result>(work: () => Result) => turns.run(() => database.write(work))
  const known = (email: string) => turns.run(() => findIdentity(database, email))

  function allowed(limit: RateLimit, email: string) {
    if (!limit.take(email)) throw new SignInFailed('rate-limited')
  }

  function signedIn(identity: Identity): SignedIn {
    const session = startSession(database, identity.subject, now())
    return { session, profile: profileOf(identity) }
  }

  /** Counted before the password is looked at, so that guesses at the same moment count too. */
  async function signIn({ email, password }: Fields): Promise<SignedIn> {
    const mailbox = mailboxOf(email)
    if (typeof password !== 'string') throw new SignInFailed('invalid-credentials')
    allowed(attempts, mailbox)
    const identity = await known(mailbox)
    if (!(await isPassword(password, identity?.passwordHash)) || !identity) {
      throw new SignInFailed('invalid-credentials')
    }
    attempts.forget(mailbox)
    if (identity.verifiedAt === null) throw new SignInFailed('email-not-verified')
    return write(() => {
      const { passwordHash } = identityOf(database, identity.subject)
      if (passwordHash !== identity.passwordHash) throw new SignInFailed('invalid-credentials')
      return signedIn(identity)
    })
  }

  /** On the person's own computer: the account is made and they are in. */
  async function signUpHere(email: string, password: string): Promise<SignedIn> {
    const passwordHash = (await known(email)) ? undefined : await hashPassword(password)
    const made =
      passwordHash !== undefined &&
      (await write(() => {
        if (findIdentity(database, email)) return
        const person = { email, passwordHash, verifiedAt: now().getTime() }
        return signedIn(addIdentity(database, person, now()))
      }))
    // Whoever knows the password of a taken address is the one who took it.
    return made || signIn({ email, password })
  }

  return {
    signIn,

    async signUp({ email, password, locale }: Fields): Promise<SignedIn | undefined> {
      const mailbox = mailboxOf(email)
      checkNewPassword(password)
      if (embedded) return signUpHere(mailbox, password)
      allowed(mails, mailbox)
      const passwordHash = await hashPassword(password)
      const secret = await write(() => {
        const present = findIdentity(database, mailbox)
        if (present && present.verifiedAt !== null) return undefined
        // Until the address is confirmed nobody owns it: the latest password counts, and only the
        // link that was mailed with it.
        if (present) {
          endLinksOf(database, present.subject)
          setHash(present.subject, passwordHash)
        }
        const person = { email: mailbox, passwordHash, verifiedAt: null }
        const { subject } = present ?? addIdentity(database, person, now())
        return addLink(database, subject, 'verify', now())
      })
      if (secret === undefined) letters.alreadyKnown(mailbox, localeOf(locale))
      else letters.confirm(mailbox, secret, localeOf(locale))
    },

    /** Mails the link that confirms an address once more. */
    async mailConfirmation({ email, locale }: Fields): Promise<void> {
      const mailbox = mailboxOf(email)
      allowed(mails, mailbox)
      const secret = await write(() => {
        const identity = findIdentity(database, mailbox)
        if (identity?.verifiedAt === null) {
          return addLink(database, identity.subject, 'verify', now())
        }
      })
      if (secret !== undefined) letters.confirm(mailbox, secret, localeOf(locale))
    },

    async mailPasswordLink({ email, locale }: Fields): Promise<void> {
      const mailbox = mailboxOf(email)
      allowed(mails, mailbox)
      const secret = await write(() => {
        const identity = findIdentity(database, mailbox)
        if (identity) return addLink(database, identity.subject, 'password', now())
      })
      if (secret !== undefined) letters.newPassword(mailbox, secret, localeOf(locale))
    },

    /** Says whether the link still worked. */
    confirmAddress(secret: string): Promise<boolean> {
      return write(() => {
        const subject = subjectOfLink(database, secret, 'verify', now())
        if (subject === undefined) return false
        confirm(subject)
        return true
      })
    },

    /** Whose password a mailed link sets, while it works. */
    passwordLinkOf(secret: string): Promise<string | undefined> {
      return turns.run(() => {
        const subject = subjectOfLink(database, secret, 'password', now())
        return subject === undefined ? undefined : identityOf(database, subject).email
      })
    },

    /**
     * Sets a password by a mailed link, which also proves the address, and ends every session. Gives
     * the account, or nothing when the link no longer works.
     */
    async setPassword(secret: string, password: unknown): Promise<string | undefined> {
      const linked = () => subjectOfLink(database, secret, 'password', now())
      if ((await turns.run(linked)) === undefined) return undefined
      checkNewPassword(password)
      const passwordHash = await hashPassword(password)
      return write(() => {
        const subject = linked()
        if (subject === undefined) return undefined
        setHash(subject, passwordHash)
        confirm(subject)
        endSessionsOf(database, subject)
        return accountOf(database, subject)
      })
    },

    /** Signs in whom a provider vouches for, and makes their account the first time. */
    signInWith(person: ProviderPerson): Promise<SignedIn> {
      return write(() => signedIn(identityBehind(person)))
    },
  }

  function setHash(subject: string, passwordHash: string | null) {
    database.run('UPDATE identities SET passwordHash = ? WHERE subject = ?', passwordHash, subject)
  }

  function confirm(subject: string) {
    database.run(
      'UPDATE identities SET verifiedAt = ifnull(verifiedAt, ?) WHERE subject = ?',
      now().getTime(),
      subject,
    )
    endLinksOf(database, subject)
  }

  function identityBehind({ provider, id, email, emailVerified, name }: ProviderPerson): Identity {
    const linked = database.get<{ subject: string }>(
      'SELECT subject FROM providerLinks WHERE provider = ? AND person = ?',
      provider,
      id,
    )
    if (linked) return identityOf(database, linked.subject)
    if (!emailVerified) throw new SignInFailed('provider-email-unverified')
    const mailbox = mailboxOf(email)
    const present = findIdentity(database, mailbox)
    if (present?.verifiedAt === null) {
      // Somebody chose this password without ever proving that the address was theirs.
      setHash(present.subject, null)
      confirm(present.subject)
    }
    const verified = { email: mailbox, passwordHash: null, verifiedAt: now().getTime(), name }
    const identity = present ?? addIdentity(database, verified, now())
    database.run(
      'INSERT INTO providerLinks (provider, person, subject) VALUES (?, ?, ?)',
      provider,
      id,
      identity.subject,
    )
    return identity
  }
}
