/** Tells the cloud which environments are connected: soon after a change, and all of them now and then. */

import { MINUTE } from '@zarvo/basics/time'
import { RELAY_ROUTES } from '@zarvo/contracts/relay'
import { signTicket } from '@zarvo/contracts/relay/tickets'

/** Changes that come together are told together, in milliseconds. */
const GATHER = 50
const PATIENCE = 5000

interface Surroundings {
  secret: string
  cloud: () => string | undefined
  now: () => number
  online: () => string[]
}

export function openPresence({ secret, cloud, now, online }: Surroundings) {
  /** What the cloud has not heard yet. */
  const changes = new Map<string, boolean>()
  let timer: NodeJS.Timeout | undefined
  /** The relay before may have ended without a word. */
  let isFirst = true

  async function report() {
    const origin = cloud()
    if (origin === undefined) return
    const told = new Map([...online().map((id) => [id, true] as const), ...changes])
    const list = isFirst ? told : changes
    const sent = [...list].map(([environmentId, isOnline]) => ({ environmentId, online: isOnline }))
    if (sent.length === 0 && !isFirst) return
    const content = { changes: sent, isAll: isFirst }
    const token = signTicket('presence', content, secret, now() + MINUTE)
    const response = await fetch(new URL(RELAY_ROUTES.presence, origin), {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ token }),
      signal: AbortSignal.timeout(PATIENCE),
    })
    if (!response.ok) return
    isFirst = false
    for (const { environmentId, online: isOnline } of sent) {
      if (changes.get(environmentId) === isOnline) changes.delete(environmentId)
    }
  }

  // A cloud that is away hears of it in the next round.
  const tellSoon = () => {
    timer ??= setTimeout(() => {
      timer = undefined
      report().catch(() => undefined)
    }, GATHER)
  }
  const rounds = setInterval(() => {
    for (const id of online()) changes.set(id, true)
    tellSoon()
  }, MINUTE)
  tellSoon()

  return {
    tell(environmentId: string, isOnline: boolean) {
      changes.set(environmentId, isOnline)
      tellSoon()
    },
    close() {
      clearInterval(rounds)
      clearTimeout(timer)
    },
  }
}
