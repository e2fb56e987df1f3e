/**
 * The code that two people, or one person at two screens, compare before a key joins the keyring. It
 * has sixty bits: with fewer, a dishonest cloud could search for a key of its own with the same code.
 * For the same reason it says nothing of the keyring: a cloud that may choose both the key that one
 * screen shows and the keyring that the other believes in would meet itself after half as many bits.
 */

import { sha256 } from '@noble/hashes/sha2.js'
import { transcriptFields } from './fields.ts'
import { normalizePublicKey } from './identities.ts'

/** Crockford's digits: none of them is read as another. */
const DIGITS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

export function joinCode(accountId: string, publicKey: Uint8Array): string {
  const hash = sha256(transcriptFields('join', accountId, normalizePublicKey(publicKey)))
  const bits = Array.from(hash.subarray(0, 8), (byte) => byte.toString(2).padStart(8, '0')).join('')
  const digits = Array.from({ length: 12 }, (_, at) =>
    DIGITS.charAt(Number.parseInt(bits.slice(at * 5, at * 5 + 5), 2)),
  )
  return [0, 4, 8].map((at) => digits.slice(at, at + 4).join('')).join('-')
}
