/** The mails about an account, with the links that its pages answer. */

import { type Locale, textsIn } from '../base/texts.ts'
import type { Log } from '../base/log.ts'
import type { SendMail } from '../mail/index.ts'

export interface Letters {
  confirm(to: string, secret: string, locale: Locale): void
  newPassword(to: string, secret: string, locale: Locale): void
  /** Somebody asked for an account with an address that has one. */
  alreadyKnown(to: string, locale: Locale): void
}

/**
 * Nobody waits for a mail to be sent: how long that takes would tell whether an address has an
 * account. One that fails is noted, and the person can ask for it again.
 */
export function lettersFrom(origin: string, send: SendMail, log: Log): Letters {
  function post(to: string, subject: string, text: string) {
    send({ to, subject, text }).catch((failure: unknown) => log.fault(failure))
  }
  function link(path: string, secret: string, locale: Locale) {
    return `${origin}${path}?${new URLSearchParams({ token: secret, locale })}`
  }
  return {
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
