/**
 * What the cloud signs for the relay, and the relay for the cloud, with a secret that the two share.
 * Devices and environments carry tickets without reading them. For programs in Node only, so the
 * index leaves it out.
 */

import { createHmac, randomUUID, timingSafeEqual } from 'node:crypto'
import { fieldsOf } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'

/** `revoked` ends an environment's connection; the others are handed on to it. */
export type RelayNews = 'revoked' | 'keyring' | 'joins' | 'sync' | 'notifications'

/** What is signed, by its use. */
interface TicketContents {
  /** Lets an environment connect, which must show that it holds this public key. */
  connect: { environmentId: string; key: string }
  /** Lets a device open one channel. */
  channel: { environmentId: string; device: string }
  control: { environmentId: string; news: RelayNews }
  /** `isAll` comes from a relay that has just begun: nobody else is connected. */
  presence: { changes: RelayPresence[]; isAll: boolean }
}
export type RelayPresenceReport = TicketContents['presence']
export type TicketUse = keyof TicketContents

export interface RelayPresence {
  environmentId: string
  online: boolean
}

/** Good until a time in milliseconds; whoever takes a ticket takes each nonce once. */
interface TicketLife {
  until: number
  nonce: string
}

export function signTicket<Use extends TicketUse>(
  use: Use,
  content: TicketContents[Use],
  secret: string,
  until: number,
): string {
  const text = JSON.stringify({ v: 1, for: use, ...content, until, nonce: randomUUID() })
  const body = Buffer.from(text).toString('base64url')
  return `${body}.${macOf(body, secret).toString('base64url')}`
}

/** Nothing when this secret signed no such ticket, or it ran out. */
export function readTicket<Use extends TicketUse>(
  use: Use,
  ticket: unknown,
  secret: string,
  now: number,
): (TicketContents[Use] & TicketLife) | undefined {
  if (typeof ticket !== 'string') return undefined
  const [body = '', mac = ''] = ticket.split('.')
  const given = Buffer.from(mac, 'base64url')
  const expected = macOf(body, secret)
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
  // Whoever holds the secret wrote what follows.
  const content = fieldsOf(JSON.parse(Buffer.from(body, 'base64url').toString()))
  if (content.v !== 1 || content.for !== use || !isWhole(content.until, now)) return undefined
  return content as unknown as TicketContents[Use] & TicketLife
}

function macOf(body: string, secret: string): Buffer {
  return createHmac('sha256', secret).update(body).digest()
}
