/**
 * What lets a browser in, one for the next: the link that is printed in the terminal, the cookie
 * that it leaves, and the token in the page's markup, which goes with every call. Each is a random
 * secret of which only the digest is kept, in the state that all processes share. They end with the
 * bridge: whoever takes its port later is sent the cookie by every page that is loaded anew there.
 */

import { randomBytes } from 'node:crypto'
import { digestOf } from '@zarvo/basics/node/digest'
import { DAY, MINUTE } from '@zarvo/basics/time'
import type { Context } from '../base/context.ts'
import { openState, saveIfPossible } from '../base/state.ts'

export const LIFETIMES = { link: 10 * MINUTE, cookie: 30 * DAY, token: DAY / 2 }
export type CredentialKind = keyof typeof LIFETIMES

/** How long an expired credential is told from one that never was. */
const REMEMBERED = 30 * DAY

export type CredentialStanding = 'good' | 'expired' | 'unknown'

export interface Credentials {
  /** One for a bridge that runs in another process fails when the disk does not take it. */
  issue(kind: CredentialKind, isForHere?: boolean): string
  standing(kind: CredentialKind, secret: unknown): CredentialStanding
  /** Ends all of these kinds that were issued so far. */
  end(...kinds: CredentialKind[]): void
  /** Uses up a link; it is good for one browser only. */
  spend(link: string): boolean
}

export function openCredentials(context: Context): Credentials {
  const state = context.use(openState)
  const now = () => context.system.now().getTime()
  /**
   * When the credentials end that the disk did not take, or at 0 those whose end it did not. They
   * count in this process, which as a rule is the bridge itself.
   */
  const unsaved = new Map<string, number>()
  /** Until when those of a kind were issued that have ended, although the disk still has them. */
  const endedUntil = new Map<CredentialKind, number>()

  function standing(kind: CredentialKind, secret: unknown): CredentialStanding {
    if (typeof secret !== 'string') return 'unknown'
    const digest = digestOf(secret)
    const expiresAt =
      unsaved.get(`${kind} ${digest}`) ??
      state.get<{ expiresAt: number }>(
        'SELECT expiresAt FROM browser_passes WHERE digest = ? AND kind = ?',
        digest,
        kind,
      )?.expiresAt
    const issuedAt = (expiresAt ?? 0) - LIFETIMES[kind]
    if (expiresAt === undefined || issuedAt < (endedUntil.get(kind) ?? 0)) return 'unknown'
    return expiresAt > now() ? 'good' : 'expired'
  }

  return {
    standing,
    issue(kind, isForHere = true) {
      const secret = randomBytes(32).toString('hex')
      const digest = digestOf(secret)
      const expiresAt = now() + LIFETIMES[kind]
      const save = () => {
        state.run('DELETE FROM browser_passes WHERE expiresAt < ?', now() - REMEMBERED)
        return state.run('INSERT INTO browser_passes VALUES (?, ?, ?)', digest, kind, expiresAt)
      }
      const isSaved = isForHere ? saveIfPossible(state, save) : state.write(save)
      if (!isSaved) unsaved.set(`${kind} ${digest}`, expiresAt)
      return secret
    },
    end(...kinds) {
      for (const kind of kinds) {
        const isEnded = saveIfPossible(state, () =>
          state.run('DELETE FROM browser_passes WHERE kind = ?', kind),
        )
        if (isEnded === undefined) endedUntil.set(kind, now())
      }
    },
    spend(link) {
      if (standing('link', link) !== 'good') return false
      const digest = digestOf(link)
      const here = `link ${digest}`
      // Two browsers may have followed it at the same moment, and only one has deleted it.
      const spent = unsaved.has(here)
        ? undefined
        : saveIfPossible(state, () =>
            state.run('DELETE FROM browser_passes WHERE digest = ?', digest),
          )
      if (spent === undefined) unsaved.set(here, 0)
      return spent !== 0
    },
  }
}
