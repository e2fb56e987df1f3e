/**
 * The folder in which the service keeps everything, and where each thing lies in it. Only the person
 * may read it: people's notes, their secrets and the token of the running host are all in there.
 */

import { chmodSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'

export interface DataFolder {
  root: string
  /** This device's identity, the signed-in account, the held stores and the signal counters. */
  state: string
  /** What plugins and the window keep about plugins. */
  plugins: string
  /** The registry of saved agent sessions and terminals. */
  bindings: string
  /** Secrets, encrypted with a key that lies beside them in a file of its own. */
  vault: string
  vaultKey: string
  /** One file for each content store. */
  stores: string
  /** The bytes of files, shared by all stores and named by their digest. */
  bytes: string
  /** One file for each folder that was opened: what of its files is not on disk yet. */
  hosts: string
  /** Held while a file of the person's is being written. */
  locks: string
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
  const folder: DataFolder = {
    root,
    state: join(root, 'state.sqlite'),
    plugins: join(root, 'plugins.sqlite'),
    bindings: join(root, 'bindings.sqlite'),
    vault: join(root, 'vault.sqlite'),
    vaultKey: join(root, 'vault.key'),
    stores: join(root, 'stores'),
    bytes: join(root, 'bytes'),
    hosts: join(root, 'hosts'),
    locks: join(root, 'run', 'locks'),
    hostDescriptor: join(root, 'host.json'),
    hostLock: join(root, 'host.lock'),
    startLock: join(root, 'start.lock'),
    webLock: join(root, 'web.lock'),
    webStartLock: join(root, 'web-start.lock'),
    bell: join(root, 'bell'),
    run: join(root, 'run'),
    cloud: join(root, 'cloud'),
    log: join(root, 'log'),
  }
  mkdirSync(root, { recursive: true, mode: 0o700 })
  chmodSync(root, 0o700)
  const { stores, bytes, hosts, locks, bell, run, log } = folder
  for (const inner of [stores, bytes, hosts, run, locks, bell, log]) {
    mkdirSync(inner, { recursive: true, mode: 0o700 })
  }
  return folder
}
