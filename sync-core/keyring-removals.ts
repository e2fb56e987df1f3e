/**
 * The records by which keys leave the keyring. Each says which of the others stay, since those that a
 * removed key let in would otherwise leave with it.
 */

import { fieldsOf, jsonObjects } from '@zarvo/basics/json'
import type { SignedRecord } from '@zarvo/contracts/relay'
import { SyncCoreError } from './error.ts'
import { ACCOUNT, FINGERPRINT, type Sign } from './identities.ts'
import { isMoment, matches } from './keyring-entries.ts'
import {
  keyringRecordHash,
  readRecord,
  type RecordForm,
  recordSignedBy,
  signRecord,
} from './signed-record.ts'

/**
 * Bounds the removed and the kept keys separately, so one removal may name up to 2000 in all.
 */
const MAX_REMOVAL_KEYS = 1000

/** A key that stays, and the record by which it is trusted. */
export interface KeptKey {
  fingerprint: string
  /**
   * The hash of that record, not the record itself; `removalKeep` fills it in.
   */
  record: string
}

export interface KeyringRemoval {
  v: 1
  kind: 'removal'
  accountId: string
  removed: string[]
  keep: KeptKey[]
  by: string
  at: string
}

export interface ReadRemoval {
  removal: KeyringRemoval
  record: SignedRecord
}

const form: RecordForm<KeyringRemoval> = {
  tag: 'removal',
  name: 'keyring removal',
  limit: 65_536,
  check: checkRemoval,
  canonical: canonicalRemoval,
}

export function checkRemoval(value: unknown): KeyringRemoval {
  const { v, kind, accountId, removed, keep, by, at } = fieldsOf(value)
  // Taken before `keep` is known to be an array. A result shorter than `keep` is refused below, so
  // no item disappears unnoticed.
  const kept = jsonObjects(keep)
  if (
    v !== 1 ||
    kind !== 'removal' ||
    !matches(ACCOUNT, accountId) ||
    !isFingerprints(removed) ||
    !Array.isArray(keep) ||
    keep.length > MAX_REMOVAL_KEYS ||
    kept.length < keep.length ||
    !kept.every((item): item is JsonKept => isKept(item)) ||
    !matches(FINGERPRINT, by) ||
    !isMoment(at)
  ) {
    throw new SyncCoreError('malformed', 'Not a keyring removal')
  }
  // The two lists must not overlap: removing A while keeping B and A throws, while keeping B alone
  // passes. An empty `keep` is allowed.
  const gone = new Set(removed)
  if (kept.some(({ fingerprint }) => gone.has(fingerprint))) {
    throw new SyncCoreError('malformed', 'A removal keeps none of the keys it removes')
  }
  return { v, kind, accountId, removed, keep: kept, by, at }
}

function canonicalRemoval(content: KeyringRemoval): string {
  const { accountId, removed, by, at } = content
  // Kept items may still carry extra properties from the input; this reduces them to two, in a
  // fixed order, before they become part of the text.
  const keep = content.keep.map(({ fingerprint, record }) => ({ fingerprint, record }))
  return JSON.stringify({ v: 1, kind: 'removal', accountId, removed, keep, by, at })
}

/** `signerKey` must be the key that the removal names as its signer. */
export function signKeyringRemoval(
  removal: KeyringRemoval,
  sign: Sign,
  signerKey: Uint8Array,
): Promise<SignedRecord> {
  return signRecord(form, removal, sign, signerKey, {
    signer: 'The removal names another signer',
    size: 'The removal keeps too many keys',
  })
}

export function readKeyringRemoval(value: unknown): ReadRemoval {
  const { content: removal, record } = readRecord(form, value)
  return { removal, record }
}

export function keyringRemovalSignedBy(record: SignedRecord, signerKey: Uint8Array): boolean {
  return recordSignedBy(form.tag, record, signerKey)
}

/** What a removal of some keys keeps: every other trusted key. */
export function removalKeep(
  trusted: ReadonlyMap<string, { record: SignedRecord }>,
  removing: readonly string[],
): KeptKey[] {
  // With A, B and C trusted and B being removed, this gives A and C in the order of the map. A
  // fingerprint in `removing` that is not trusted changes nothing.
  return [...trusted]
    .filter(([fingerprint]) => !removing.includes(fingerprint))
    .map(([fingerprint, { record }]) => ({ fingerprint, record: keyringRecordHash(record) }))
}

/**
 * A type guard must narrow to a subtype of its parameter, and the interface `KeptKey` alone has no
 * index signature to fit `Record<string, unknown>`.
 */
type JsonKept = Record<string, unknown> & KeptKey

/**
 * Both values have the same form, 43 base64url characters, so one pattern serves for the key's
 * fingerprint and the record's hash.
 */
function isKept(item: Record<string, unknown>): item is JsonKept {
  return matches(FINGERPRINT, item.fingerprint) && matches(FINGERPRINT, item.record)
}

/**
 * A removal must name at least one key. The length is checked before the items, so an overlong
 * list is refused without being walked.
 */
function isFingerprints(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length >= 1 &&
    value.length <= MAX_REMOVAL_KEYS &&
    value.every((fingerprint) => matches(FINGERPRINT, fingerprint))
  )
}
