import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/**
 * The identity that follows from a list of texts: the same texts give the same id on every device
 * and in every process, so that things made apart from one another turn out to be one thing.
 * Stored content depends on it; what it gives may never change.
 */
export function derivedId(...texts: string[]): string {
  const bytes = sha256(utf8ToBytes(JSON.stringify(texts))).slice(0, 16)
  // Version 4 and its variant, the form that every content identity has.
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80
  const hex = bytesToHex(bytes)
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    hex.slice(12, 16),
    hex.slice(16, 20),
    hex.slice(20),
  ].join('-')
}
