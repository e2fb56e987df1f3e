/** Where the relay and an environment's own port take channels, and how sockets to them behave. */

import { fieldsOf } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'

/** `connect` and `channel` are sockets and take a `ticket` in their query; the others are posted to. */
export const RELAY_ROUTES = {
  /** An environment's one connection. */
  connect: '/environments/:id/connect',
  /** A device's channel to an environment. */
  channel: '/environments/:id/channel',
  /** What the cloud tells an environment through the relay. */
  control: '/environments/:id/control',
  /** Served by the cloud: which environments are connected. */
  presence: '/relay/presence',
} as const

export const RELAY_LIMITS = {
  /** The largest frame either side sends; on an environment's connection it also names its channel. */
  frameBytes: 262_144,
  /** Open at once on one environment. */
  channels: 32,
  ticketSeconds: 300,
  controlSeconds: 60,
  heartbeatMs: 30_000,
  /** How long an environment has to answer the relay's challenge. */
  authMs: 10_000,
} as const

/** The only text frames of a channel. The relay answers by itself. */
export const RELAY_HEARTBEAT = { ping: 'ping', pong: 'pong' } as const

export const RELAY_CLOSE = {
  /** The environment is not connected. */
  offline: 4404,
  /** The ticket or the challenge's signature did not check. */
  unauthorized: 4401,
  /** The environment was removed. */
  revoked: 4403,
  /** Another connection took over. */
  replaced: 4409,
  /** Too many channels are open on the environment. */
  busy: 4429,
  /** A frame broke the protocol. */
  invalid: 4400,
  /** The environment refused: who hears this gives up for good. */
  closed: 4000,
} as const

/** An environment takes channels from its own computer there, without the relay. */
export const DIRECT_CHANNEL_HOST = '127.0.0.1'

export function relayPath(route: keyof typeof RELAY_ROUTES, environmentId: string): string {
  return RELAY_ROUTES[route].replace(':id', () => encodeURIComponent(environmentId))
}

/** The address of a socket on the relay, whose own address is one for ordinary requests. */
export function relaySocketUrl(
  relay: string,
  route: 'connect' | 'channel',
  environmentId: string,
  ticket: string,
): string {
  const base = relay.replace(/^http/, 'ws').replace(/\/$/, '')
  return `${base}${relayPath(route, environmentId)}?ticket=${encodeURIComponent(ticket)}`
}

export function directChannelUrl(port: number, environmentId: string): string {
  return `ws://${DIRECT_CHANNEL_HOST}:${port}${relayPath('channel', environmentId)}`
}

/** The port that an environment's status names, if it does. */
export function parseDirectPort(status: unknown): number | undefined {
  const { port } = fieldsOf(fieldsOf(status).direct)
  return isWhole(port, 1, 65_535) ? port : undefined
}
