/** How environments show that they hold their key. */

import { MINUTE } from '@zarvo/basics/time'
import { isWhole } from '@zarvo/basics/values'
import { fromBase64url, publicKeyFrom, signatureOk, SyncCoreError } from '@zarvo/sync-core'

/** How far the clocks of two computers may be apart. */
const CLOCKS = 15 * MINUTE

/** Whether something was signed just now: what was signed long ago may have fallen into other hands. */
export function isPresent(at: number, now: Date): boolean {
  return isWhole(at, now.getTime() - CLOCKS, now.getTime() + CLOCKS)
}

export function isSignedBy(publicKey: string, message: Uint8Array, signature: unknown): boolean {
  try {
    const bytes = fromBase64url(signature, 'A signature', 64)
    return signatureOk(bytes, message, publicKeyFrom(publicKey))
  } catch (failure) {
    if (failure instanceof SyncCoreError) return false
    throw failure
  }
}
