/** Files that only the person may read, written so that neither a reader nor a crash finds half of one. */

import { randomUUID } from 'node:crypto'
import {
  closeSync,
  fstatSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { dirname } from 'node:path'

/** Writes or replaces a file as a whole. On return it would survive a crash. */
export function writePrivateFile(path: string, content: string | Uint8Array): void {
  const draft = `${path}.${randomUUID()}`
  try {
    writeSynced(draft, content)
    renameSync(draft, path)
  } catch (failure) {
    // On a full disk, the half of it would only take the room that is left.
    rmSync(draft, { force: true })
    throw failure
  }
  // The new name is only safe once its folder is. Windows keeps it safe by itself and opens no folder.
  if (process.platform !== 'win32') syncFolder(dirname(path))
}

function writeSynced(path: string, content: string | Uint8Array) {
  const file = openSync(path, 'wx', 0o600)
  try {
    writeFileSync(file, content)
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
}

function syncFolder(path: string) {
  const folder = openSync(path, 'r')
  try {
    fsyncSync(folder)
  } finally {
    closeSync(folder)
  }
}

/**
 * Writes over a file that is there, in the room that it has: on a full disk nothing else is possible.
 * Whoever reads it meanwhile may find half of it.
 */
export function writeInPlace(path: string, text: string): void {
  const file = openSync(path, 'r+')
  try {
    writeSync(file, text.padEnd(fstatSync(file).size), 0)
  } finally {
    closeSync(file)
  }
}

/** What a JSON file holds, or nothing when it is missing or does not parse. */
export function readJsonFile(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))
  } catch {
    return undefined
  }
}
