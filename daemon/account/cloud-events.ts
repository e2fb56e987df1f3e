/**
 * Keeps in touch with the cloud for as long as somebody is signed in: hears what changed for the
 * account, and notices when the cloud no longer takes the session.
 */

import { createInterface } from 'node:readline'
import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { wait } from '@zarvo/basics/node/wait'
import { Pauses } from '@zarvo/basics/pauses'
import type { AccountProfile } from '@zarvo/contracts/daemon/account'
import type { Context } from '../base/context.ts'
import { openSignals } from '../signals/index.ts'
import { answered, type Cloud, type Secrets } from './cloud.ts'
import { openAccount } from './index.ts'
import type { Membership } from './membership.ts'

/** The cloud gives a sign of life every 20 s; a stream that is silent for longer has been cut. */
const LONGEST_SILENCE = 60_000

/** A line of the stream; `store` and its place go with a change in that. */
type CloudEvent = { type: string } & Record<string, unknown>

export interface CloudEvents {
  /** Listens for the present account, and no longer for the one before. */
  follow(): void
  /**
   * Draws the consequence of an answer's status: a session that has ended at the cloud ends here too,
   * and the person signs in again.
   */
  notice(status: number, asked: Secrets): void
  close(): void
}

export function openCloudEvents(
  context: Context,
  cloud: Cloud,
  membership: Membership,
  /** Hears that somebody else may be signed in now. */
  changed: (secrets?: Secrets) => void,
  /** Hears which store has changed at the cloud; without one, any may have. */
  moved: (change?: object) => void,
): CloudEvents {
  const account = context.use(openAccount)
  const signals = context.use(openSignals)
  let following = new AbortController()

  function follow() {
    following.abort()
    const secrets = membership.secrets()
    changed(secrets)
    if (!secrets) return
    following = new AbortController()
    void listen(secrets, following.signal)
  }

  function notice(status: number, asked: Secrets) {
    // An answer to an earlier session says nothing of the present one.
    if (status !== 401 || membership.secrets()?.session !== asked.session) return
    membership.park()
    follow()
  }

  /** Opens the stream again and again, since it ends with every break in the connection. */
  async function listen(secrets: Secrets, stopped: AbortSignal) {
    const pauses = new Pauses()
    while (!stopped.aborted) {
      let wasHeard = false
      const silent = new AbortController()
      const silence = setTimeout(() => silent.abort(), LONGEST_SILENCE)
      try {
        const signal = AbortSignal.any([stopped, silent.signal])
        const response = await cloud.send('/sync/events', { secrets }, signal)
        notice(response.status, secrets)
        if (response.ok && response.body) {
          pauses.reset()
          wasHeard = true
          // Whatever happened before has to be read. A device that was removed meanwhile is refused
          // here, and told so by the stream.
          await answered(hear({ type: 'account' }, secrets))
          await hear({ type: 'stores' }, secrets)
          const input = Readable.fromWeb(response.body as ReadableStream)
          for await (const line of createInterface({ input })) {
            silence.refresh()
            if (line !== '') await hear(JSON.parse(line) as CloudEvent, secrets)
          }
        }
      } catch {
        // The cloud is away, or was cut off in the middle of a line.
      }
      clearTimeout(silence)
      silent.abort()
      // Whether the cloud is away or only this connection ended shows when it is asked for something.
      if (wasHeard && !stopped.aborted) moved()
      await wait(pauses.next(), stopped)
    }
  }

  async function hear({ type, ...change }: CloudEvent, secrets: Secrets) {
    if (type === 'account') {
      account.keepProfile(await cloud.ask<AccountProfile>('/auth/profile', { secrets }))
    } else if (type === 'stores') {
      signals.raise('sync')
      moved()
    } else if (type === 'store') {
      moved(change)
    } else if (type === 'removed') {
      account.markRemoved()
      following.abort()
    }
  }

  return { follow, notice, close: () => following.abort() }
}
