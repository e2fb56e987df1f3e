/**
 * Tells the cloud of sessions that ended on this device, however long it cannot be reached: the
 * secrets are kept until it has heard.
 */

import { wait } from '@zarvo/basics/node/wait'
import { Pauses } from '@zarvo/basics/pauses'
import { Queue } from '@zarvo/basics/queue'
import type { Context } from '../base/context.ts'
import { openVault } from '../vault/index.ts'
import { answered, type Cloud, type Secrets } from './cloud.ts'

/** Where the vault keeps them. */
export const ENDED = 'ended-sessions'

export interface PendingSignOuts {
  add(secrets: Secrets): void
  /** Whether a session is over here, and the cloud yet has to hear. */
  has(session: string): boolean
  close(): void
}

export function openPendingSignOuts(context: Context, cloud: Cloud): PendingSignOuts {
  const vault = context.use(openVault)
  const stopping = new AbortController()
  const turns = new Queue()

  const waiting = (): Secrets[] => JSON.parse(vault.secret(ENDED) ?? '[]')
  const keep = (list: Secrets[]) => {
    if (list.length > 0) vault.keep(ENDED, JSON.stringify(list))
    else vault.drop(ENDED)
  }

  /** What the cloud refuses has ended there already. */
  async function tell(secrets: Secrets): Promise<void> {
    if (secrets.device !== undefined) await answered(cloud.call('signOutDevice', secrets))
    await answered(cloud.ask('/auth/sign-out', { method: 'POST', secrets }))
  }

  async function tellAll() {
    const pauses = new Pauses()
    while (!stopping.signal.aborted) {
      const [next] = waiting()
      if (!next) return
      try {
        await tell(next)
        keep(waiting().filter(({ session }) => session !== next.session))
      } catch {
        await wait(pauses.next(), stopping.signal)
      }
    }
  }

  function begin() {
    turns.run(tellAll).catch((failure: unknown) => context.system.log.fault(failure))
  }

  begin()
  return {
    add(secrets) {
      keep([...waiting(), secrets])
      begin()
    },
    has: (ended) => waiting().some(({ session }) => session === ended),
    close: () => stopping.abort(),
  }
}
