/**
 * What the keyring keeps: a text in its one written form, with the signature of a key. Both travel as
 * base64url, and it is that text of the body which is signed.
 */

import { sha256 } from '@noble/hashes/sha2.js'
import { fieldsOf } from '@zarvo/basics/json'
import type { SignedRecord } from '@zarvo/contracts/relay'
import { fromBase64url, fromUtf8, toBase64url, utf8 } from './encoding.ts'
import { SyncCoreError } from './error.ts'
import { transcriptFields } from './fields.ts'
import {
  keyFingerprint,
  type Sign,
  signatureOk,
  signChecked,
  SIGNATURE_BYTES,
} from './identities.ts'

/** One kind of record: how it is checked and written. */
export interface RecordForm<Content> {
  tag: 'record' | 'removal'
  name: string
  /** The longest body, in characters. */
  limit: number
  check(value: unknown): Content
  /** Its compact JSON text, with its members in their order and no others. */
  canonical(content: Content): string
}

export async function signRecord<Content extends { by: string }>(
  form: RecordForm<Content>,
  content: Content,
  sign: Sign,
  signerKey: Uint8Array,
  refusals: { signer: string; size: string },
): Promise<SignedRecord> {
  const checked = form.check(content)
  if (keyFingerprint(signerKey) !== checked.by) {
    throw new SyncCoreError('invalid-key', refusals.signer)
  }
  const body = toBase64url(utf8(form.canonical(checked)))
  if (body.length > form.limit) throw new SyncCoreError('too-large', refusals.size)
  const signature = await signChecked(sign, signedBytes(form.tag, body), signerKey)
  return { body, signature: toBase64url(signature) }
}

/** Checks the form only: whether the signature counts is for the whole keyring to say. */
export function readRecord<Content>(
  form: RecordForm<Content>,
  value: unknown,
): { content: Content; record: SignedRecord } {
  const { body, signature } = fieldsOf(value)
  if (typeof body !== 'string' || typeof signature !== 'string' || body.length > form.limit) {
    throw new SyncCoreError('malformed', `Not a ${form.name}`)
  }
  const bytes = fromBase64url(body, `A ${form.name}`)
  let text: string
  let written: unknown
  try {
    text = fromUtf8(bytes)
    written = JSON.parse(text)
  } catch (cause) {
    throw new SyncCoreError('malformed', `Not a ${form.name}`, cause)
  }
  const content = form.check(written)
  if (form.canonical(content) !== text) {
    throw new SyncCoreError('malformed', `A ${form.name} is not in its canonical form`)
  }
  fromBase64url(signature, 'A keyring signature', SIGNATURE_BYTES)
  return { content, record: { body, signature } }
}

export function recordSignedBy(
  tag: RecordForm<unknown>['tag'],
  { body, signature }: SignedRecord,
  signerKey: Uint8Array,
): boolean {
  const bytes = fromBase64url(signature, 'A keyring signature', SIGNATURE_BYTES)
  return signatureOk(bytes, signedBytes(tag, body), signerKey)
}

/** Names one record of a key among others of the same key. */
export function keyringRecordHash(record: SignedRecord): string {
  return toBase64url(sha256(utf8(record.body)))
}

function signedBytes(tag: RecordForm<unknown>['tag'], body: string) {
  return transcriptFields(tag, utf8(body))
}
