/** Keys and keyrings for the tests of all that speaks over channels. */

import { p256 } from '@noble/curves/nist.js'
import { toBase64url } from './encoding.ts'
import { keyFingerprint, type Sign } from './identities.ts'
import { type KeyringEntry, type KeyringRecord, signKeyringEntry } from './keyring-entries.ts'

export const testAccount = `account__${'0'.repeat(26)}`
export const testEnvironment = '0b5f2b9e-7c1d-4a6f-9a2e-3d4c5b6a7f80'

export interface TestKey {
  publicKey: Uint8Array
  text: string
  fingerprint: string
  sign: Sign
}

/** A key of 32 equal bytes, or a fresh one. */
export function testKey(byte?: number): TestKey {
  const secret = byte ? new Uint8Array(32).fill(byte) : p256.utils.randomSecretKey()
  const publicKey = p256.getPublicKey(secret, false)
  return {
    publicKey,
    text: toBase64url(publicKey),
    fingerprint: keyFingerprint(publicKey),
    sign: (message) => Promise.resolve(p256.sign(message, secret, { lowS: false, prehash: true })),
  }
}

/** The record by which one key lets another in, or by which an environment begins a keyring. */
export function testRecord(
  key: TestKey,
  by: TestKey,
  fields: Partial<KeyringEntry> = {},
): Promise<KeyringRecord> {
  const isGenesis = key === by
  const entry: KeyringEntry = {
    v: 1,
    kind: isGenesis ? 'genesis' : 'member',
    accountId: testAccount,
    key: key.text,
    role: isGenesis ? 'environment' : 'device',
    label: 'A key',
    ...(isGenesis && { environmentId: testEnvironment }),
    by: by.fingerprint,
    at: '2026-01-02T03:04:05.678Z',
    ...fields,
  }
  return signKeyringEntry(entry, by.sign, by.publicKey)
}
