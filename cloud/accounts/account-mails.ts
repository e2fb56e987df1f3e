/** The mails about an account, with the links that its pages answer. */

import type { Locale } from '@zarvo/basics/locale'
import type { Log } from '@zarvo/basics/log'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import { textsIn } from '../base/texts.ts'
import { RateLimit } from '../base/rate-limit.ts'
import type { SendMail } from '../mail/index.ts'

const MAILS = 5
const QUARTER_OF_AN_HOUR = 15 * 60_000

interface Services {
  /** The cloud's own address, to which the links lead. */
  origin: string
  send: SendMail
  now: () => Date
  log: Log
}

export interface AccountMails {
  /** Counts a mail that somebody asks for, and fails when the address has had its share. */
  allow(to: string): void
  confirm(to: string, secret: string, locale: Locale): void
  newPassword(to: string, secret: string, locale: Locale): void
  /** Somebody asked for an account with an address that has one. */
  alreadyKnown(to: string, locale: Locale): void
}

/**
 * Mails leave after the answer: how long one takes would tell whether an address has an account. One
 * that fails is noted, and the person can ask for it again.
 */
export function openAccountMails({ origin, send, now, log }: Services): AccountMails {
  const mails = new RateLimit(MAILS, QUARTER_OF_AN_HOUR, now)

  function post(to: string, subject: string, text: string) {
    setImmediate(() => {
      send({ to, subject, text }).catch((failure: unknown) => log.fault(failure))
    })
  }
  function link(path: string, secret: string, locale: Locale) {
    return `${origin}${path}?${new URLSearchParams({ token: secret, locale })}`
  }
  return {
    allow(to) {
      if (!mails.take(to)) throw new SignInError('rate-limited')
    },
    confirm(to, secret, locale) {
      const { confirmSubject, confirmMail } = textsIn(locale)
      post(to, confirmSubject, confirmMail(link('/auth/verify', secret, locale)))
    },
    newPassword(to, secret, locale) {
      const { passwordSubject, passwordMail } = textsIn(locale)
      post(to, passwordSubject, passwordMail(link('/auth/password', secret, locale)))
    },
    alreadyKnown(to, locale) {
      const { knownSubject, knownMail } = textsIn(locale)
      post(to, knownSubject, knownMail)
    },
  }
}
