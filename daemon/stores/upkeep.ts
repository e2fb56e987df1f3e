/**
 * Lets go of what nobody will look for: what was in the trash for thirty days, copies of stores that
 * are as old, and bytes that no store and no copy names.
 */

import { existsSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { DAY } from '@zarvo/basics/time'
import { namedBytes, type Store } from '@zarvo/content-engine'

const COPIES_KEPT = 30 * DAY

/** What lies beside a store or a copy while it is open or being written. */
const SIDE_FILE = /(?:-wal|-shm|-journal|\.draft)$/

/**
 * Empties a store's trash, after a copy of the store was put beside it. Large stores may have
 * something due every hour, so there is one copy a day, and what comes due after it waits for the
 * next: no erased item is in no copy.
 */
export function emptyTrash(store: Store, path: string, now: Date): void {
  const copy = `${path}.before-erase-${now.toISOString().slice(0, 10)}`
  if (existsSync(copy)) return
  store.eraseExpired(() => {
    store.copyTo(copy)
    utimesSync(copy, now, now)
  })
}

export function dropOldCopies(folder: string, now: Date): void {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    const isCopy = name.includes('.sqlite.')
    if (isCopy && now.getTime() - statSync(path).mtimeMs > COPIES_KEPT) rmSync(path)
  }
}

/**
 * The digests that any file of the folder names. The files count, not the list of stores, which may
 * be lost; when one of them cannot be read, nobody knows what it names, and this fails.
 */
export function bytesInUse(folder: string): Set<string> {
  const files = readdirSync(folder).filter((name) => !SIDE_FILE.test(name))
  return new Set(files.flatMap((name) => namedBytes(join(folder, name))))
}
