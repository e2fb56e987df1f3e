/**
 * The key by which environments know this browser: made at its first use, and never to be taken out.
 * With it lies the keyring that the browser joined.
 */

import { keyFingerprint, type KeyringRecord, type Sign } from '@zarvo/sync-core'
import { type DBSchema, deleteDB, type IDBPDatabase, openDB } from 'idb'

export interface StoredDeviceKey {
  privateKey: CryptoKey
  /** The uncompressed point. */
  publicKey: Uint8Array<ArrayBuffer>
  /** The fingerprint of the keyring's first key. */
  anchor?: string
  /** By which the keyring trusts this key. */
  record?: KeyringRecord
}

export interface DeviceIdentity {
  publicKey: Uint8Array<ArrayBuffer>
  fingerprint: string
  sign: Sign
  anchor?: string
  record?: KeyringRecord
}

export interface DeviceKeyStore {
  load(): Promise<StoredDeviceKey | undefined>
  save(key: StoredDeviceKey): Promise<void>
  /** Never fails: signing out goes on without it. */
  clear(): Promise<void>
}

const ALGORITHM = { name: 'ECDSA', namedCurve: 'P-256' }
const SIGNATURE = { name: 'ECDSA', hash: 'SHA-256' }
const ENTRY = 'device'
/** Two windows that open at once would make two keys. */
const LOCK = 'zarvo-relay-key'

interface KeySchema extends DBSchema {
  keys: { key: string; value: StoredDeviceKey }
}

/** One key for each person who uses this browser. */
export function indexedDeviceKeys(userId: string): DeviceKeyStore {
  const name = `zarvo-relay:${userId}`
  let opened: Promise<IDBPDatabase<KeySchema>> | undefined

  function open(): Promise<IDBPDatabase<KeySchema>> {
    const forget = () => {
      if (opened === opening) opened = undefined
    }
    const opening = openDB<KeySchema>(name, 1, {
      upgrade: (database) => void database.createObjectStore('keys'),
      // Another page signs out: the key would stay for as long as this one held the database.
      blocking(_, __, event) {
        forget()
        ;(event.target as IDBDatabase).close()
      },
      terminated: forget,
    })
    opening.catch(forget)
    return opening
  }

  const database = () => (opened ??= open())
  return {
    load: async () => (await database()).get('keys', ENTRY),
    async save(key) {
      await (await database()).put('keys', key, ENTRY)
    },
    async clear() {
      const present = opened
      opened = undefined
      try {
        ;(await present)?.close()
      } catch {
        // It never opened.
      }
      await new Promise<void>((resolve) => {
        deleteDB(name, { blocked: () => resolve() }).then(resolve, () => resolve())
      })
    },
  }
}

export function memoryDeviceKeys(): DeviceKeyStore {
  let kept: StoredDeviceKey | undefined
  return {
    load: async () => kept,
    save: async (key) => void (kept = key),
    clear: async () => void (kept = undefined),
  }
}

/** This device's identity; its key is made when there is none. */
export async function deviceKey(store: DeviceKeyStore): Promise<DeviceIdentity> {
  const kept = await store.load()
  if (kept) return identityOf(kept)
  const make = async () => {
    const present = await store.load()
    if (present) return identityOf(present)
    const made = await newKey()
    await store.save(made)
    return identityOf(made)
  }
  // Outside of a page nobody else can make one.
  const locks = globalThis.navigator?.locks
  return locks ? locks.request(LOCK, make) : make()
}

export async function rememberMembership(
  store: DeviceKeyStore,
  anchor: string,
  record: KeyringRecord,
): Promise<void> {
  const kept = await store.load()
  if (!kept) throw new Error('This device has no key.')
  await store.save({ ...kept, anchor, record })
}

async function newKey(): Promise<StoredDeviceKey> {
  const keys = await crypto.subtle.generateKey(ALGORITHM, false, ['sign', 'verify'])
  const publicKey = new Uint8Array(await crypto.subtle.exportKey('raw', keys.publicKey))
  return { privateKey: keys.privateKey, publicKey }
}

function identityOf({ privateKey, publicKey, anchor, record }: StoredDeviceKey): DeviceIdentity {
  return {
    publicKey,
    fingerprint: keyFingerprint(publicKey),
    sign: async (message) =>
      new Uint8Array(await crypto.subtle.sign(SIGNATURE, privateKey, message)),
    ...(anchor !== undefined && { anchor }),
    ...(record && { record }),
  }
}
