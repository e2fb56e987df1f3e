/** The mails about an account, with the links that its pages answer. */

import { setImmediate as turn } from 'node:timers/promises'
import type { Locale } from '@zarvo/basics/locale'
import type { Log } from '@zarvo/basics/log'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import { textsIn } from '../base/texts.ts'
import { RateLimit } from '../base/rate-limit.ts'
import type { MailFile } from '@zarvo/contracts/daemon/account'
import type { Mail, SendMail } from '../mail/index.ts'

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
  /** The file of the mail that is on its way to an address, if it becomes one. */
  written(to: string): Promise<MailFile | undefined>
}

/**
 * Mails leave after the answer: how long one takes would tell whether an address has an account. One
 * that fails is noted, and the person can ask for it again.
 */
export function openAccountMails({ origin, send, now, log }: Services): AccountMails {
  const mails = new RateLimit(MAILS, QUARTER_OF_AN_HOUR, now)

  const underway = new Map<string, Promise<MailFile | undefined>>()

  function post(to: string, subject: string, text: string) {
    const sending = sendLater({ to, subject, text })
    underway.set(to, sending)
    void sending.then(() => {
      if (underway.get(to) === sending) underway.delete(to)
    })
  }
  async function sendLater(mail: Mail): Promise<MailFile | undefined> {
    await turn()
    try {
      const path = await send(mail)
      return path === undefined ? undefined : { path, text: mail.text }
    } catch (failure) {
      log.fault(failure)
      return undefined
    }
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
    written: async (to) => underway.get(to),
  }
}
