/** Who takes part in a channel: keys on the curve P-256, their fingerprints, and the ids beside them. */

import { p256 } from '@noble/curves/nist.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { isUuid } from '@zarvo/basics/values'
import { type Bytes, fromBase64url, toBase64url } from './encoding.ts'
import { SyncCoreError } from './error.ts'

export const ACCOUNT = /^account__[0-9a-z]{26}$/
export const DEVICE = /^device__[0-9a-z]{26}$/
export const FINGERPRINT = /^[A-Za-z0-9_-]{43}$/
export const SIGNATURE_BYTES = 64

/** Makes a signature of the message: ECDSA with SHA-256, both numbers in 32 bytes each. */
export type Sign = (message: Bytes) => Promise<Uint8Array>

export function environmentIdOk(value: unknown): value is string {
  return isUuid(value)
}

/** Keys are compared, signed and written as the uncompressed point of 65 bytes. */
export function normalizePublicKey(bytes: Uint8Array): Bytes {
  try {
    return new Uint8Array(p256.Point.fromBytes(bytes).toBytes(false))
  } catch (cause) {
    throw new SyncCoreError('invalid-key', 'A public key is not a point on P-256', cause)
  }
}

export function publicKeyFrom(text: unknown, name = 'A public key'): Bytes {
  return normalizePublicKey(fromBase64url(text, name))
}

/** Names a key in the keyring and wherever people unpair it. */
export function keyFingerprint(publicKey: Uint8Array): string {
  return toBase64url(sha256(normalizePublicKey(publicKey)))
}

/** Browsers make both forms of a signature, so both count. */
export function signatureOk(
  signature: Uint8Array,
  message: Uint8Array,
  publicKey: Uint8Array,
): boolean {
  try {
    return p256.verify(signature, message, publicKey, { lowS: false, prehash: true })
  } catch {
    return false
  }
}

/** Signs, and makes sure that it was done with the key that others will check it by. */
export async function signChecked(
  sign: Sign,
  message: Bytes,
  publicKey: Uint8Array,
): Promise<Uint8Array> {
  const signature = await sign(message)
  if (signature.byteLength !== SIGNATURE_BYTES || !signatureOk(signature, message, publicKey)) {
    throw new SyncCoreError('invalid-key', 'The signer holds another key')
  }
  return signature
}
