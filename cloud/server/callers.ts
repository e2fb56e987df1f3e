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
