/**
 * The check that a person asks before the cloud sends an e-mail. Its widget needs an ordinary web page,
 * so the cloud serves one, the window embeds it, and the two exchange these messages.
 */

import { fieldsOf } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'

export const CHALLENGE_ROUTE = '/challenge'

/** Asks the page for its next token after one was used. */
export const CHALLENGE_RESET = { type: 'zarvo-challenge-reset' } as const

const MESSAGE = 'zarvo-challenge'
const STATES = ['expired', 'error', 'off'] as const

export type ChallengeMessage =
  | { type: typeof MESSAGE; state: 'ready'; token: string }
  /** The token has lapsed and the next one follows, the check failed, or this cloud runs none. */
  | { type: typeof MESSAGE; state: (typeof STATES)[number] }

export function challengeUrl(cloud: string, action: string, theme: 'light' | 'dark'): string {
  const url = new URL(CHALLENGE_ROUTE, cloud)
  url.search = new URLSearchParams({ action, theme }).toString()
  return url.href
}

/** Whether a value can travel in a header as it is. */
export function isChallengeToken(value: unknown): value is string {
  return typeof value === 'string' && /^[!-~]{1,2048}$/.test(value)
}

export function parseChallengeMessage(value: unknown): ChallengeMessage | undefined {
  const { type, state, token } = fieldsOf(value)
  if (type !== MESSAGE) return undefined
  if (state === 'ready') return isChallengeToken(token) ? { type, state, token } : undefined
  return isOneOf(STATES, state) ? { type, state } : undefined
}
