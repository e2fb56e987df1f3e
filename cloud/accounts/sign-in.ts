/**
 * Creating accounts and signing in with a password. Nothing here tells a stranger whether an address
 * has an account: known and unknown ones get the same answers after the same time, and whatever has to
 * be said goes to the address itself. Only the embedded cloud lets people in at once, as it serves one
 * person's own computer.
 */

import { SignInError } from '@zarvo/contracts/cloud/profile'
import type { Records } from '../base/records.ts'
import { localeOf } from '../base/texts.ts'
import { addIdentity, findIdentity, identityOf, mailboxOf, setPasswordHash } from './identities.ts'
import type { AccountMails } from './account-mails.ts'
import { openGuesses } from './guesses.ts'
import { addLink, endLinksOf } from './mail-links.ts'
import { checkNewPassword, hashPassword, isPassword } from './passwords.ts'
import { type SignedIn, startSession } from './sessions.ts'

interface Services {
  records: Records
  mails: AccountMails
  now: () => Date
  embedded: boolean
}

export type SignIn = ReturnType<typeof openSignIn>

export function openSignIn({ records, mails, now, embedded }: Services) {
  const guesses = openGuesses(now)

  /** `caller` tells those apart who ask; it is counted and never kept. */
  async function signIn(caller: string, email: unknown, password: unknown): Promise<SignedIn> {
    const mailbox = mailboxOf(email)
    if (typeof password !== 'string') throw new SignInError('invalid-credentials')
    // Counted before the password is looked at, so that guesses at the same moment count too.
    guesses.count(caller, mailbox)
    const known = await records.turn((database) => findIdentity(database, mailbox))
    if (!(await isPassword(caller, password, known?.passwordHash)) || !known) {
      throw new SignInError('invalid-credentials')
    }
    guesses.forget(caller, mailbox)
    if (known.verifiedAt === null) throw new SignInError('email-not-verified')
    return records.write((database) => {
      const identity = identityOf(database, known.subject)
      // The password may have been replaced meanwhile.
      if (identity.passwordHash !== known.passwordHash) {
        throw new SignInError('invalid-credentials')
      }
      return startSession(database, identity, now())
    })
  }

  async function signUpHere(caller: string, email: string, password: string): Promise<SignedIn> {
    const passwordHash = await hashPassword(caller, password)
    const signedIn = await records.write((database) => {
      if (findIdentity(database, email)) return undefined
      const person = { email, passwordHash, verifiedAt: now().getTime() }
      return startSession(database, addIdentity(database, person, now()), now())
    })
    // Whoever knows the password of a taken address is the one who took it.
    return signedIn ?? signIn(caller, email, password)
  }

  return {
    signIn,

    /** Signs in where nobody can answer a mail; anywhere else the address has to be confirmed. */
    async signUp(
      caller: string,
      email: unknown,
      password: unknown,
      locale: unknown,
    ): Promise<SignedIn | undefined> {
      const mailbox = mailboxOf(email)
      checkNewPassword(password)
      guesses.countCaller(caller)
      if (embedded) return signUpHere(caller, mailbox, password)
      mails.allow(caller, mailbox)
      const passwordHash = await hashPassword(caller, password)
      const secret = await records.write((database) => {
        const present = findIdentity(database, mailbox)
        if (present && present.verifiedAt !== null)
          return addLink(database, undefined, 'verify', now())
        // Until it is confirmed the address is nobody's: the latest password counts, and only the
        // link that is mailed with it.
        if (present) {
          endLinksOf(database, present)
          setPasswordHash(database, present, passwordHash)
        }
        const person = { email: mailbox, passwordHash, verifiedAt: null }
        return addLink(database, present ?? addIdentity(database, person, now()), 'verify', now())
      })
      if (secret === undefined) mails.alreadyKnown(mailbox, localeOf(locale))
      else mails.confirm(mailbox, secret, localeOf(locale))
      return undefined
    },
  }
}
