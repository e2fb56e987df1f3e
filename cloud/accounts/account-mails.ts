/** The mails about an account, with the links that its pages answer. */

import { setImmediate as turn } from 'node:timers/promises'
import type { Locale } from '@zarvo/basics/locale'
import type { Log } from '@zarvo/basics/log'
import { MINUTE } from '@zarvo/basics/time'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import { textsIn } from '../base/texts.ts'
import { RateLimit } from '../base/rate-limit.ts'
import type { MailFile } from '@zarvo/contracts/daemon/account'
import type { Mail, SendMail } from '../mail/index.ts'

/** How many mails one caller may ask for in a minute. People ask again for what is slow to arrive. */
const BY_ONE_TO_AN_ADDRESS = 3
/** Many people may share one caller, such as an office. */
const BY_ONE = 60
/** More than one caller may ask for, so that a stranger does not keep a person from theirs. */
const TO_AN_ADDRESS = 6

interface Services {
  /** The cloud's own address, to which the links lead. */
  origin: string
  send: SendMail
  now: () => Date
  log: Log
}

export interface AccountMails {
  /** Counts a mail that a caller asks for. Who asks too often waits for a minute. */
  allow(caller: string, to: string): void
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
  const pairs = new RateLimit(BY_ONE_TO_AN_ADDRESS, MINUTE, now)
  const callers = new RateLimit(BY_ONE, MINUTE, now)
  const addresses = new RateLimit(TO_AN_ADDRESS, MINUTE, now)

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
    allow(caller, to) {
      // What a caller is refused takes nothing from the others.
      const isAllowed = pairs.take(`${caller} ${to}`) && callers.take(caller) && addresses.take(to)
      if (!isAllowed) throw new SignInError('rate-limited')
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
