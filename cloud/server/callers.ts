/** Finds out who sends a request, by the secrets in its headers. */

import type { IncomingHttpHeaders } from 'node:http'
import { DEVICE_CREDENTIAL_HEADER } from '@zarvo/contracts/cloud/headers'
import { type Caller, findCaller, sessionLife } from '../accounts/sessions.ts'
import { CallRefusal } from '../base/refusal.ts'
import type { Records } from '../base/records.ts'

export type Identify = (headers: IncomingHttpHeaders) => Promise<Caller>

/** Fails for a caller whose session does not count; one from a removed device still does. */
export function openCallers(records: Records, now: () => Date, embedded: boolean): Identify {
  const life = sessionLife(embedded)
  return async ({ authorization = '', [DEVICE_CREDENTIAL_HEADER]: device }) => {
    const [, session] = /^Bearer (\S+)$/i.exec(authorization) ?? []
    const secrets = session !== undefined && {
      session,
      ...(typeof device === 'string' && { device }),
    }
    const caller =
      secrets && (await records.turn((database) => findCaller(database, secrets, now(), life)))
    if (!caller) throw new CallRefusal('Sign in to Zarvo again.', 401, 'signed-out')
    return caller
  }
}

/** What devices alone may ask, with their credential. */
export function onDevice(caller: Caller): Caller & { deviceId: string } {
  const { deviceId } = onAccount(caller)
  if (deviceId === undefined) {
    throw new CallRefusal('This device does not belong to your account.', 403, 'unknown-device')
  }
  return { ...caller, deviceId }
}

/** A removed device has to hear that it was, and can only sign out. */
export function onAccount(caller: Caller): Caller {
  if (caller.removed) {
    throw new CallRefusal('This device was removed from your account.', 403, 'device-removed')
  }
  return caller
}
