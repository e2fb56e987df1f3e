/**
 * Encrypts the values of the vault with a key in a file of its own, so that a copy of the vault alone, as
 * in a backup, gives nothing away.
 */

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { writePrivateFile } from '../base/private-file.ts'

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

export interface Sealing {
  /** `owner` is sealed in, so that no value can be passed off as another. */
  seal(owner: string, value: string): Uint8Array
  /** Nothing when the value was sealed with a key that this device does not have. */
  unseal(owner: string, sealed: Uint8Array): string | undefined
}

/**
 * The key is drawn when the first value is sealed. When its file has gone missing, what was sealed
 * before stays as it is, in case the file comes back, and only a new value gets a new key.
 */
export function openSealing(file: string): Sealing {
  let known: Buffer | undefined

  function key(): Buffer | undefined {
    try {
      const found = known ?? readFileSync(file)
      if (found.length === KEY_BYTES) known = found
    } catch {
      // There is none yet, or none any more.
    }
    return known
  }

  function drawnKey(): Buffer {
    writePrivateFile(file, randomBytes(KEY_BYTES))
    return key() as Buffer
  }

  return {
    seal(owner, value) {
      const nonce = randomBytes(NONCE_BYTES)
      const cipher = createCipheriv(CIPHER, key() ?? drawnKey(), nonce).setAAD(Buffer.from(owner))
      const sealed = [cipher.update(value, 'utf8'), cipher.final()]
      return Buffer.concat([nonce, cipher.getAuthTag(), ...sealed])
    },
    unseal(owner, sealed) {
      const start = NONCE_BYTES + TAG_BYTES
      const present = key()
      if (!present) return undefined
      try {
        const decipher = createDecipheriv(CIPHER, present, sealed.subarray(0, NONCE_BYTES))
        decipher.setAAD(Buffer.from(owner)).setAuthTag(sealed.subarray(NONCE_BYTES, start))
        const value = [decipher.update(sealed.subarray(start)), decipher.final()]
        return Buffer.concat(value).toString('utf8')
      } catch {
        return undefined
      }
    },
  }
}
