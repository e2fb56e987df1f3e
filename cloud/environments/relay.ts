/** The cloud's side of the relay: who may reach it, and what environments hear through it. */

import type { Log } from '@zarvo/basics/log'
import { RELAY_LIMITS, relayPath } from '@zarvo/contracts/relay'
import {
  readTicket,
  type RelayNews,
  type RelayPresenceReport,
  signTicket,
} from '@zarvo/contracts/relay/tickets'

export interface RelaySettings {
  /** Where devices reach the relay; nothing while it is not known. */
  address: () => string | undefined
  /** What cloud and relay sign for each other with. */
  secret: string
}

export interface Relay {
  /** What an environment or a device needs to reach the relay; nothing without a relay. */
  connectTicket(environment: { id: string; publicKey: string }): RelayAccess | undefined
  channelTicket(environmentId: string, device: string): RelayAccess | undefined
  /** Tells an environment that is connected. One that is away reads everything when it comes back. */
  tell(environmentId: string, news: RelayNews): void
  /** What the relay reports, when it is the relay that does. */
  presence(token: unknown): RelayPresenceReport | undefined
}

interface RelayAccess {
  relay: string
  ticket: string
}

interface Surroundings {
  now: () => Date
  fetch: typeof fetch
  log: Log
}

/** How long the relay may take to hear of something. */
const PATIENCE = 5000

export function openRelay(
  settings: RelaySettings | undefined,
  { now, fetch, log }: Surroundings,
): Relay {
  const after = (seconds: number) => now().getTime() + seconds * 1000

  function access(sign: (secret: string, until: number) => string): RelayAccess | undefined {
    const relay = settings?.address()
    if (!settings || relay === undefined) return undefined
    return { relay, ticket: sign(settings.secret, after(RELAY_LIMITS.ticketSeconds)) }
  }

  async function send(relay: string, environmentId: string, token: string) {
    await fetch(new URL(relayPath('control', environmentId), relay), {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ token }),
      signal: AbortSignal.timeout(PATIENCE),
    })
  }

  return {
    connectTicket: ({ id: environmentId, publicKey: key }) =>
      access((secret, until) => signTicket('connect', { environmentId, key }, secret, until)),
    channelTicket: (environmentId, device) =>
      access((secret, until) => signTicket('channel', { environmentId, device }, secret, until)),
    tell(environmentId, news) {
      const relay = settings?.address()
      if (!settings || relay === undefined) return
      const until = after(RELAY_LIMITS.controlSeconds)
      const token = signTicket('control', { environmentId, news }, settings.secret, until)
      send(relay, environmentId, token).catch(() => log.note('the relay could not be reached'))
    },
    presence: (token) =>
      settings && readTicket('presence', token, settings.secret, now().getTime()),
  }
}
