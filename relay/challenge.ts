/** Lets an environment in that holds its key, whoever got hold of its ticket. */

import { createPublicKey, randomBytes, verify } from 'node:crypto'
import { once } from 'node:events'
import { RELAY_LIMITS } from '@zarvo/contracts/relay'
import { relayChallenge } from '@zarvo/sync-core'
import type { WebSocket } from 'ws'

/** `key` is the public key of the ticket, an uncompressed point. */
export async function proveKey(
  socket: WebSocket,
  environmentId: string,
  key: string,
): Promise<boolean> {
  const challenge = randomBytes(32)
  socket.send(challenge.toString('base64url'))
  const signal = AbortSignal.timeout(RELAY_LIMITS.authMs)
  const answer = await once(socket, 'message', { signal }).catch(() => [])
  const signature = Buffer.from(String(answer[0]), 'base64url')
  const signed = relayChallenge(environmentId, challenge)
  return verify('sha256', signed, { key: keyOf(key), dsaEncoding: 'ieee-p1363' }, signature)
}

function keyOf(point: string) {
  const bytes = Buffer.from(point, 'base64url')
  const [x, y] = [bytes.subarray(1, 33), bytes.subarray(33)].map((part) =>
    part.toString('base64url'),
  )
  return createPublicKey({ key: { kty: 'EC', crv: 'P-256', x, y }, format: 'jwk' })
}
