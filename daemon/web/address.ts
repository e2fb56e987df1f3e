/**
 * Where browsers find the bridge. Cookies go to every port of a host name, and what a page keeps
 * belongs to its address: so the bridge has a name that no other server answers to, and both the name
 * and the port stay the same from one start to the next. With another port comes another name, since
 * pages that were left open still ask the old port, whoever has that, and would bring it the cookie.
 */

import { randomBytes } from 'node:crypto'
import type { Database } from '@zarvo/sqlite/database'
import { deviceValue, keepDeviceValue, saveIfPossible } from '../base/state.ts'

export const LOOPBACK = '127.0.0.1'
export const USUAL_PORT = 47_600

export function keptPort(state: Database): number {
  return Number(deviceValue(state, 'webPort') ?? USUAL_PORT)
}

/**
 * The bridge's own name at a port, which browsers lead to this computer by themselves. One that the
 * disk does not take would be another in every process: the plain address serves until it does.
 */
export function ownHost(state: Database, port: number): string {
  const name = `webHost ${port}`
  const known = () => deviceValue(state, name)
  const draw = () => {
    const host = known() ?? `zarvo-${randomBytes(8).toString('hex')}.localhost`
    keepDeviceValue(state, name, host)
    return host
  }
  return known() ?? saveIfPossible(state, draw) ?? LOOPBACK
}
