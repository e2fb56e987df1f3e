/** How bytes and records travel as texts. */

import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { SyncCoreError } from './error.ts'

export type Bytes = Uint8Array<ArrayBuffer>

const ALPHABET = /^[A-Za-z0-9_-]*$/

const encoder = new TextEncoder()
// A byte order mark stays, or two different messages would read the same.
const decoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

export function utf8(text: string): Bytes {
  return encoder.encode(text)
}

/** Throws when the bytes are not UTF-8. */
export function fromUtf8(bytes: Uint8Array): string {
  return decoder.decode(bytes)
}

export function toBase64url(bytes: Uint8Array): string {
  let binary = ''
  for (const byte of bytes) binary += String.fromCharCode(byte)
  return btoa(binary).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
}

/** `name` is the subject of the sentence that refuses the text; `length` is how many bytes it must hold. */
export function fromBase64url(text: unknown, name: string, length?: number): Bytes {
  if (typeof text !== 'string' || !ALPHABET.test(text) || text.length % 4 === 1) {
    throw new SyncCoreError('malformed', `${name} is not base64url`)
  }
  const binary = atob(text.replaceAll('-', '+').replaceAll('_', '/'))
  if (length !== undefined && binary.length !== length) {
    throw new SyncCoreError('malformed', `${name} must be ${length} bytes`)
  }
  return Uint8Array.from(binary, (character) => character.charCodeAt(0))
}

/** The record in a message. `what` is what was expected. */
export function readJson(bytes: Uint8Array, what: string): JsonObject {
  let value: unknown
  try {
    value = JSON.parse(fromUtf8(bytes))
  } catch (cause) {
    throw new SyncCoreError('malformed', `Not a ${what}`, cause)
  }
  if (!jsonObject(value)) throw new SyncCoreError('malformed', `Not a ${what}`)
  return value
}
