/**
 * How often passwords may be tried. Whoever tries too often waits for a minute, and as a rule nobody
 * else does: a person can sign in while a stranger guesses at their password.
 */

import { MINUTE } from '@zarvo/basics/time'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import { RateLimit } from '../base/rate-limit.ts'

const BY_ONE_AT_AN_ADDRESS = 10
/** Many people may share one caller, such as an office. */
const BY_ONE = 60
/** Against many who guess together. */
const AT_AN_ADDRESS = 100

export function openGuesses(now: () => Date) {
  const pairs = new RateLimit(BY_ONE_AT_AN_ADDRESS, MINUTE, now)
  const callers = new RateLimit(BY_ONE, MINUTE, now)
  const addresses = new RateLimit(AT_AN_ADDRESS, MINUTE, now)
  const pair = (caller: string, mailbox: string) => `${caller} ${mailbox}`

  return {
    /** Counts a guess. One that is refused takes nothing from what others may do. */
    count(caller: string, mailbox: string): void {
      const isAllowed =
        pairs.take(pair(caller, mailbox)) && callers.take(caller) && addresses.take(mailbox)
      if (!isAllowed) throw new SignInError('rate-limited')
    },
    /** Counts what costs as much as a guess does. */
    countCaller(caller: string): void {
      if (!callers.take(caller)) throw new SignInError('rate-limited')
    },
    /** The person is in, and may mistype the next time as often as anybody. */
    forget(caller: string, mailbox: string): void {
      pairs.forget(pair(caller, mailbox))
    },
  }
}
