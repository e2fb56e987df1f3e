/**
 * Encrypts the values of the vault with a key in a keychain or a file of its own, so that a copy of the
 * vault alone, as in a backup, gives nothing away.
 */

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { writePrivateFile } from '@zarvo/basics/node/private-file'

const CIPHER = 'aes-256-gcm'
export const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

export interface Sealing {
  /** `owner` is sealed in, so that no value can be passed off as another. */
  seal(owner: string, value: string): Uint8Array
  /** Nothing when the value was sealed with a key that this device does not have. */
  unseal(owner: string, sealed: Uint8Array): string | undefined
}

/**
 * `fetched` is the key from the keychain. Without one, a key is drawn when the first value is sealed.
 * When that file has gone missing, what was sealed before stays as it is, in case the file comes back,
 * and only a new value gets a new key.
 */
export function openSealing(file: string, fetched?: Uint8Array): Sealing {
  let known: Buffer | undefined

  /** Nothing when there is none yet, or none any more. Fails for one that cannot be read now. */
  function keyInFile(): Buffer | undefined {
    try {
      const found = known ?? readFileSync(file)
      if (found.length === KEY_BYTES) known = found
    } catch (failure) {
      // A new key in its place would take all that it opens.
      if (Object(failure).code !== 'ENOENT') throw failure
    }
    return known
  }

  function drawnKey(): Buffer {
    writePrivateFile(file, randomBytes(KEY_BYTES))
    return keyInFile() as Buffer
  }

  return {
    seal(owner, value) {
      const nonce = randomBytes(NONCE_BYTES)
      const key = fetched ?? keyInFile() ?? drawnKey()
      const cipher = createCipheriv(CIPHER, key, nonce).setAAD(Buffer.from(owner))
      const sealed = [cipher.update(value, 'utf8'), cipher.final()]
      return Buffer.concat([nonce, cipher.getAuthTag(), ...sealed])
    },
    unseal(owner, sealed) {
      // The file holds another key when the keychain was away for some time.
      for (const key of [() => fetched, keyInFile]) {
        const value = opened(key, owner, sealed)
        if (value !== undefined) return value
      }
      return undefined
    },
  }
}

function opened(
  key: () => Uint8Array | undefined,
  owner: string,
  sealed: Uint8Array,
): string | undefined {
  const start = NONCE_BYTES + TAG_BYTES
  try {
    const present = key()
    if (!present) return undefined
    const decipher = createDecipheriv(CIPHER, present, sealed.subarray(0, NONCE_BYTES))
    decipher.setAAD(Buffer.from(owner)).setAuthTag(sealed.subarray(NONCE_BYTES, start))
    const value = [decipher.update(sealed.subarray(start)), decipher.final()]
    return Buffer.concat(value).toString('utf8')
  } catch {
    return undefined
  }
}
