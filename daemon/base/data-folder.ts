/**
 * The folder in which the service keeps everything, and where each thing lies in it. Only the person
 * may read it: people's notes, their secrets and the token of the running host are all in there.
 */

import { accessSync, chmodSync, constants, lstatSync, mkdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { Refusal } from '@zarvo/basics/refusal'
import { isLocked } from '@zarvo/sqlite/lock'
import { storageRefusal, unwritable } from '@zarvo/sqlite/refusals'

export interface DataFolder {
  root: string
  /** This device's identity, the signed-in account, the held stores and the signal counters. */
  state: string
  /** What plugins and the window keep about plugins. */
  plugins: string
  /** The registry of saved agent sessions and terminals. */
  bindings: string
  /** Secrets, encrypted with a key that a keychain or the file beside them holds. */
  vault: string
  vaultKey: string
  /** One file for each content store. */
  stores: string
  /** Copies of what would otherwise be lost. Nothing here goes by itself. */
  backups: string
  /** The bytes of files, shared by all stores and named by their digest. */
  bytes: string
  /** One file for each folder that was opened: what of its files is not on disk yet. */
  hosts: string
  /** Held while a file of the person's is being written. */
  locks: string
  /** Takes the room that deleting needs on a full disk. */
  reserve: string
  /** How to reach the running host; there while one takes requests. */
  hostDescriptor: string
  hostLock: string
  startLock: string
  /** Held by the one process that serves browsers. */
  webLock: string
  /** Held by whoever finds out whether there is one, or starts it. */
  webStartLock: string
  /** Rewritten at every signal, so that other processes notice. */
  bell: string
  /** What matters only while something runs, such as which programs do. */
  run: string
  /** The accounts, keys and mail of the servers that run embedded in the service. */
  cloud: string
  log: string
}

/** The part of a process's system that decides where the data lies. */
export interface FolderSettings {
  platform: NodeJS.Platform
  environment: Readonly<Record<string, string | undefined>>
  home: string
}

/** Where the data lies on this computer; `ZARVO_USER_DATA_DIR` moves all of it, as in tests. */
export function dataFolderPath({ platform, environment, home }: FolderSettings): string {
  if (environment.ZARVO_USER_DATA_DIR) return join(environment.ZARVO_USER_DATA_DIR, 'service')
  if (platform === 'darwin') return join(home, 'Library', 'Application Support', 'Zarvo', 'service')
  if (platform === 'win32') {
    return join(environment.LOCALAPPDATA || join(home, 'AppData', 'Local'), 'Zarvo', 'service')
  }
  return join(environment.XDG_DATA_HOME || join(home, '.local', 'share'), 'zarvo')
}

/** Makes the folder when it is missing and closes it to everyone else. */
export function openDataFolder(root: string): DataFolder {
  makePrivateFolder(root)
  const present = meetingPlace(root)
  const folder: DataFolder = {
    root,
    state: join(root, 'state.sqlite'),
    plugins: join(root, 'plugins.sqlite'),
    bindings: join(root, 'bindings.sqlite'),
    vault: join(root, 'vault.sqlite'),
    vaultKey: join(root, 'vault.key'),
    stores: join(root, 'stores'),
    backups: join(root, 'backups'),
    bytes: join(root, 'bytes'),
    hosts: join(root, 'hosts'),
    locks: join(present, 'run', 'locks'),
    reserve: join(root, 'reserve'),
    hostDescriptor: join(present, 'host.json'),
    hostLock: join(present, 'host.lock'),
    startLock: join(present, 'start.lock'),
    webLock: join(present, 'web.lock'),
    webStartLock: join(present, 'web-start.lock'),
    bell: join(present, 'bell'),
    run: join(present, 'run'),
    cloud: join(root, 'cloud'),
    log: join(present, 'log'),
  }
  const { stores, bytes, hosts, locks, bell, run, log } = folder
  for (const inner of [stores, bytes, hosts, run, locks, bell, log]) {
    try {
      makePrivateFolder(inner)
    } catch {
      // A disk that takes nothing more keeps nobody from what there is. Whoever needs this says so.
    }
  }
  return folder
}

function makePrivateFolder(path: string): void {
  try {
    mkdirSync(path, { recursive: true, mode: 0o700 })
  } catch (failure) {
    throw (
      storageRefusal(failure) ??
      new Refusal(`Zarvo cannot use “${path}” as its folder.`, { cause: failure })
    )
  }
}

function isWritable(path: string): boolean {
  try {
    chmodSync(path, 0o700)
    accessSync(path, constants.W_OK)
    return true
  } catch {
    return false
  }
}

/**
 * Where running processes find one another. While the data can only be read that is elsewhere, and
 * stays there until the host that was started meanwhile has ended.
 */
function meetingPlace(root: string): string {
  const elsewhere = join(tmpdir(), `zarvo-${digestOf(root).slice(0, 16)}`)
  if (isWritable(root) && !(isOwn(elsewhere) && isLocked(join(elsewhere, 'host.lock')))) return root
  makePrivateFolder(elsewhere)
  if (!isOwn(elsewhere)) throw unwritable(undefined)
  return elsewhere
}

/** Anybody may have made a folder among the temporary ones. */
function isOwn(path: string): boolean {
  const found = lstatSync(path, { throwIfNoEntry: false })
  if (!found || !process.getuid) return found !== undefined
  return found.uid === process.getuid() && (found.mode & 0o077) === 0
}
