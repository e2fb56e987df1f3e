/**
 * The vault's key in the keychain of the system, where no copy of the person's files has it. It is
 * fetched once, before anything opens the vault, and every thread that starts afterwards has it too.
 */

import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { getEnvironmentData, setEnvironmentData } from 'node:worker_threads'
import type { System } from '../base/context.ts'
import { within } from '../base/within.ts'
import { KEY_BYTES } from './sealing.ts'

/** The vault's entry in a keychain. */
export interface Keychain {
  /** What people know the keychain by. */
  name: string
  getSecret(): Promise<ArrayLike<number> | null>
  setSecret(secret: Uint8Array): Promise<void>
}

/**
 * Elsewhere a keychain belongs to one session on the desktop, and the service also starts without
 * that: it would find its person signed out.
 */
const NAMES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'macOS Keychain',
  win32: 'Windows Credential Manager',
}

/** The system may ask the person first. In milliseconds. */
const PATIENCE = 30_000

const FETCHED = 'zarvo:vault-key'

/** The key, once it was fetched from a keychain. */
export function fetchedKey(): Uint8Array | undefined {
  return getEnvironmentData(FETCHED) as Uint8Array | undefined
}

/** Answers the name of the keychain that holds the key, or nothing when a file has to do. */
export async function fetchKey(
  system: System,
  open: typeof openKeychain = openKeychain,
): Promise<string | undefined> {
  const { vaultKey } = system.folder
  let name: string | undefined
  let key: Buffer | undefined
  async function fetch() {
    const keychain = await open(system)
    name = keychain?.name
    key = keychain && (await keyIn(keychain, system))
  }
  const isInTime = await within(PATIENCE, fetch().catch(system.log.fault))
  if (!isInTime || !key) return undefined
  setEnvironmentData(FETCHED, key)
  // Only now that the keychain has shown that it keeps what it is given.
  if (readKey(vaultKey)?.equals(key)) rmSync(vaultKey, { force: true })
  return name
}

async function openKeychain({ environment }: System): Promise<Keychain | undefined> {
  const name = NAMES[process.platform]
  // Data that lie elsewhere take their key along.
  if (name === undefined || environment.ZARVO_USER_DATA_DIR) return undefined
  const { AsyncEntry } = await import('@napi-rs/keyring')
  return Object.assign(new AsyncEntry('Zarvo', 'vault'), { name })
}

/** The key that the keychain keeps. One from a file moves there, and that of a new vault is drawn. */
async function keyIn(keychain: Keychain, { folder }: System): Promise<Buffer | undefined> {
  const kept = async () => {
    const secret = await keychain.getSecret()
    return secret?.length === KEY_BYTES ? Buffer.from(secret) : undefined
  }
  const present = await kept()
  if (present) return present
  const isNew = !existsSync(folder.vault)
  const key = readKey(folder.vaultKey) ?? (isNew ? randomBytes(KEY_BYTES) : undefined)
  if (!key) return undefined
  await keychain.setSecret(key)
  return kept()
}

function readKey(file: string): Buffer | undefined {
  try {
    return readFileSync(file)
  } catch {
    // None is there, or none that can be read now and is to be left alone.
    return undefined
  }
}
