/**
 * What lets a browser in, one for the next: the link that is printed in the terminal, the cookie
 * that it leaves, and the token in the page's markup, which goes with every call. Each is a random
 * secret of which only the digest is kept, in the state that all processes share.
 */

import { randomBytes } from 'node:crypto'
import { digestOf } from '@zarvo/basics/node/digest'
import { DAY } from '@zarvo/basics/time'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'

export const LIFETIMES = { link: 10 * 60_000, cookie: 30 * DAY, token: DAY / 2 }
export type CredentialKind = keyof typeof LIFETIMES

/** How long an expired credential is told from one that never was. */
const REMEMBERED = 30 * DAY

export type CredentialStanding = 'good' | 'expired' | 'unknown'

export interface Credentials {
  issue(kind: CredentialKind): string
  standing(kind: CredentialKind, secret: unknown): CredentialStanding
  /** Shuts out all open pages, until they are loaded anew. */
  endTokens(): void
  /** Uses up a link; it is good for one browser only. */
  spend(link: string): boolean
}

export function openCredentials(context: Context): Credentials {
  const state = context.use(openState)
  const now = () => context.system.now().getTime()

  return {
    issue(kind) {
      const secret = randomBytes(32).toString('hex')
      state.write(() => {
        state.run('DELETE FROM browser_passes WHERE expiresAt < ?', now() - REMEMBERED)
        const expiresAt = now() + LIFETIMES[kind]
        state.run('INSERT INTO browser_passes VALUES (?, ?, ?)', digestOf(secret), kind, expiresAt)
      })
      return secret
    },
    standing(kind, secret) {
      if (typeof secret !== 'string') return 'unknown'
      const credential = state.get<{ expiresAt: number }>(
        'SELECT expiresAt FROM browser_passes WHERE digest = ? AND kind = ?',
        digestOf(secret),
        kind,
      )
      if (!credential) return 'unknown'
      return credential.expiresAt > now() ? 'good' : 'expired'
    },
    endTokens: () => void state.run(`DELETE FROM browser_passes WHERE kind = 'token'`),
    spend(link) {
      const spent = state.run(
        `DELETE FROM browser_passes WHERE digest = ? AND kind = 'link' AND expiresAt > ?`,
        digestOf(link),
        now(),
      )
      return spent === 1
    },
  }
}
