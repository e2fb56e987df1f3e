/**
 * The bytes that are signed, proven and derived from. Each begins with one label and a tag for its use,
 * and every field with its kind and length, so that no two lists of fields give the same bytes: what
 * was signed for one purpose never counts for another.
 */

import { concatBytes } from '@noble/hashes/utils.js'
import { type Bytes, utf8 } from './encoding.ts'

const PAIRING_LABEL = 'zarvo-channel-v1'

export type Tag =
  | 'hello'
  | 'welcome'
  | 'pair'
  | 'keys'
  | 'record'
  | 'removal'
  | 'join'
  /** An environment's answer to the relay's challenge. */
  | 'relay'
  /** An environment's requests to the cloud. */
  | 'cloud'

const KINDS = { text: 1, bytes: 2, whole: 3 } as const

export function transcriptFields(tag: Tag, ...fields: (string | Uint8Array | number)[]): Bytes {
  return new Uint8Array(concatBytes(...[PAIRING_LABEL, tag, ...fields].flatMap(framed)))
}

function framed(field: string | Uint8Array | number): Uint8Array[] {
  if (typeof field === 'string') return [head(KINDS.text, utf8(field)), utf8(field)]
  if (typeof field !== 'number') return [head(KINDS.bytes, field), field]
  const whole = new Uint8Array(8)
  new DataView(whole.buffer).setBigUint64(0, BigInt(field))
  return [head(KINDS.whole, whole), whole]
}

function head(kind: number, content: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(5)
  const view = new DataView(bytes.buffer)
  view.setUint8(0, kind)
  view.setUint32(1, content.byteLength)
  return bytes
}
