/**
 * What an environment signs for the relay and for the cloud. Neither ever sees its bytes signed as they
 * came: they could be those of a keyring record.
 */

import { type Bytes, utf8 } from './encoding.ts'
import { transcriptFields } from './fields.ts'

export function relayChallenge(environmentId: string, challenge: Uint8Array): Bytes {
  return transcriptFields('relay', environmentId, challenge)
}

/** `at` is the time of the request in milliseconds, so that an old one cannot be sent again. */
export function cloudRequest(
  environmentId: string,
  method: string,
  at: number,
  body: Uint8Array,
): Bytes {
  return transcriptFields('cloud', environmentId, method, at, body)
}

/** Shows that whoever enrols an environment holds its key, for this account and no other. */
export function enrolmentRequest(environmentId: string, accountId: string, at: number): Bytes {
  return cloudRequest(environmentId, 'enroll', at, utf8(accountId))
}
