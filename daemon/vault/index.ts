/**
 * The vault keeps the secrets that the service uses for the person, such as the session of their
 * account. Values are encrypted with a key in a file of its own, so a copy of the vault alone, as in
 * a backup, gives nothing away.
 */

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { openDatabase } from '@zarvo/sqlite/database'
import type { Context } from '../base/context.ts'
import { writePrivateFile } from '../base/private-file.ts'

const FORMAT = ['CREATE TABLE items (name TEXT PRIMARY KEY, value BLOB NOT NULL) STRICT;']

/** Shows the cloud on this computer that a sign-up comes from the service beside it. */
export const SIGN_UP_KEY = 'cloud-sign-up'

const CIPHER = 'aes-256-gcm'
const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

export interface Vault {
  /** The value, or nothing when there is none that this device can read. */
  secret(name: string): string | undefined
  keep(name: string, value: string): void
  drop(name: string): void
  close(): void
}

export function openVault(context: Context): Vault {
  const { folder, log } = context.system
  const database = openDatabase(folder.vault, FORMAT)
  // Several processes may be the first, and the lock of the database lets one of them draw the key.
  const key = database.write(() => {
    if (!existsSync(folder.vaultKey)) writePrivateFile(folder.vaultKey, randomBytes(KEY_BYTES))
    return readFileSync(folder.vaultKey)
  })

  /** The name is sealed in, so that no value can be passed off as another. */
  function seal(name: string, value: string): Uint8Array {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, key, nonce).setAAD(Buffer.from(name))
    const sealed = [cipher.update(value, 'utf8'), cipher.final()]
    return Buffer.concat([nonce, cipher.getAuthTag(), ...sealed])
  }

  function unseal(name: string, sealed: Uint8Array): string {
    const start = NONCE_BYTES + TAG_BYTES
    const decipher = createDecipheriv(CIPHER, key, sealed.subarray(0, NONCE_BYTES))
    decipher.setAAD(Buffer.from(name)).setAuthTag(sealed.subarray(NONCE_BYTES, start))
    const value = [decipher.update(sealed.subarray(start)), decipher.final()]
    return Buffer.concat(value).toString('utf8')
  }

  return {
    secret(name) {
      const item = database.get<{ value: Uint8Array }>(
        'SELECT value FROM items WHERE name = ?',
        name,
      )
      try {
        return item && unseal(name, item.value)
      } catch {
        log.note(`The vault holds “${name}” under another key.`)
        return undefined
      }
    },
    keep(name, value) {
      database.run('INSERT OR REPLACE INTO items VALUES (?, ?)', name, seal(name, value))
    },
    drop(name) {
      database.run('DELETE FROM items WHERE name = ?', name)
    },
    close: () => database.close(),
  }
}
