/**
 * Which requests come in at all. Programs send no origin; a browser names the page that asks, and
 * only the cloud's own pages and the phone's app beside it may. A cloud on a person's own computer
 * also has to be asked for by that name: another site could point a name of its own at it.
 */

import type { IncomingHttpHeaders } from 'node:http'
import { CHALLENGE_HEADER, DEVICE_CREDENTIAL_HEADER } from '@zarvo/contracts/cloud/headers'
import { phoneOriginOf } from '@zarvo/contracts/cloud/phone'

export interface OriginCheck {
  /** The headers of the answer, or nothing for a request that is refused. */
  admit(headers: IncomingHttpHeaders): Record<string, string> | undefined
}

const CROSS_ORIGIN = {
  'access-control-allow-methods': 'GET, POST, PUT, DELETE',
  'access-control-allow-headers': [
    'authorization',
    'content-type',
    DEVICE_CREDENTIAL_HEADER,
    CHALLENGE_HEADER,
  ].join(', '),
  'access-control-max-age': '600',
  vary: 'Origin',
}

/** `hosts` are the names that an embedded cloud answers to; one with a public name has none. */
export function openOriginCheck(origin: string, hosts?: string[]): OriginCheck {
  const phone = phoneOriginOf(origin)
  const own = hosts ? hosts.map((host) => `http://${host}`) : [new URL(origin).origin]
  return {
    admit({ host = '', origin: asker }) {
      if (hosts && !hosts.includes(host)) return undefined
      if (asker === undefined || own.includes(asker)) return {}
      if (asker !== phone) return undefined
      return { 'access-control-allow-origin': asker, ...CROSS_ORIGIN }
    },
  }
}
