/** The records by which keys join an account's keyring. */

import { fieldsOf } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import type { SignedRecord } from '@zarvo/contracts/relay'
import { SyncCoreError } from './error.ts'
import {
  ACCOUNT,
  DEVICE,
  environmentIdOk,
  FINGERPRINT,
  keyFingerprint,
  publicKeyFrom,
  type Sign,
} from './identities.ts'
import { readRecord, type RecordForm, recordSignedBy, signRecord } from './signed-record.ts'

/**
 * Counted in UTF-16 units, as `length` does, so an emoji may take two or more.
 */
export const MAX_LABEL = 120

export interface KeyringEntry {
  v: 1
  /** The genesis is an environment that signs itself; every other key is let in by a trusted one. */
  kind: 'genesis' | 'member'
  accountId: string
  /**
   * Base64url of the point. The text stays as written, while the fingerprint comes from the
   * normalised point, so compressed and uncompressed spellings share one fingerprint.
   */
  key: string
  role: 'device' | 'environment'
  label: string
  deviceId?: string
  environmentId?: string
  /** The fingerprint of the key that signs. */
  by: string
  at: string
}

export type KeyringRecord = SignedRecord

export interface ReadEntry {
  entry: KeyringEntry
  fingerprint: string
  record: KeyringRecord
}

const form: RecordForm<KeyringEntry> = {
  tag: 'record',
  name: 'keyring record',
  limit: 4096,
  check: checkEntry,
  canonical: canonicalEntry,
}

/**
 * Checks the shape first, then the key, then the genesis rule. It compares fingerprints but
 * verifies no signature; `keyringRecordSignedBy` is there for that.
 */
function checkEntry(value: unknown): KeyringEntry {
  const { v, kind, accountId, key, role, label, deviceId, environmentId, by, at } = fieldsOf(value)
  if (
    v !== 1 ||
    !isOneOf(['genesis', 'member'], kind) ||
    !matches(ACCOUNT, accountId) ||
    typeof key !== 'string' ||
    !isOneOf(['device', 'environment'], role) ||
    typeof label !== 'string' ||
    label.length > MAX_LABEL ||
    !(deviceId === undefined || matches(DEVICE, deviceId)) ||
    !(environmentId === undefined || environmentIdOk(environmentId)) ||
    (role === 'environment' && environmentId === undefined) ||
    !matches(FINGERPRINT, by) ||
    !isMoment(at)
  ) {
    throw new SyncCoreError('malformed', 'Not a keyring entry')
  }
  // Runs for members too, since decoding is what refuses a text that is no point on P-256.
  const fingerprint = keyFingerprint(publicKeyFrom(key, 'A keyring key'))
  if (kind === 'genesis' && (role !== 'environment' || by !== fingerprint)) {
    throw new SyncCoreError('malformed', 'A genesis entry is an environment that signs itself')
  }
  // Builds a new object, so unknown fields of the input are dropped.
  return { v, kind, accountId, key, role, label, deviceId, environmentId, by, at }
}

export function canonicalEntry(entry: KeyringEntry): string {
  const { kind, accountId, key, role, label, deviceId, environmentId, by, at } = entry
  // The order is fixed here, so equal entries give equal text however their own properties were
  // ordered. A missing id leaves out its property altogether.
  return JSON.stringify({
    v: 1,
    kind,
    accountId,
    key,
    role,
    label,
    ...(deviceId && { deviceId }),
    ...(environmentId && { environmentId }),
    by,
    at,
  })
}

/** `signerKey` must be the key that the entry names as its signer. */
export function signKeyringEntry(
  entry: KeyringEntry,
  sign: Sign,
  signerKey: Uint8Array,
): Promise<KeyringRecord> {
  return signRecord(form, entry, sign, signerKey, {
    signer: 'The entry names another signer',
    size: 'The entry is too large',
  })
}

/**
 * The fingerprint returned is that of the key being let in, not of the signer in `by`.
 */
export function readKeyringRecord(value: unknown): ReadEntry {
  const { content: entry, record } = readRecord(form, value)
  return { entry, fingerprint: keyFingerprint(publicKeyFrom(entry.key)), record }
}

export function keyringRecordSignedBy(record: KeyringRecord, signerKey: Uint8Array): boolean {
  return recordSignedBy(form.tag, record, signerKey)
}

/**
 * The type check comes first because `test` turns other values into text: an array holding one
 * matching string would pass.
 */
export function matches(pattern: RegExp, value: unknown): value is string {
  return typeof value === 'string' && pattern.test(value)
}

/**
 * Accepts whatever `Date.parse` can read, so a date without a time passes, and the text is not
 * rewritten.
 */
export function isMoment(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value))
}
