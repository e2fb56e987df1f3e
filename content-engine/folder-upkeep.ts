/**
 * Lets go of what nobody will look for in a folder of stores: what was in the trash for thirty days,
 * copies of stores that are as old, and bytes that no store and no copy names.
 */

import { existsSync, readdirSync, rmSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { DAY } from '@zarvo/basics/time'
import { storePath } from './folder.ts'
import type { Store, StoreServices } from './surface.ts'
import { trashTime } from './trash-time.ts'
import { namedBytes } from './upkeep.ts'

const COPIES_KEPT = 30 * DAY

/** Copies that Zarvo made, whole or not. What the person put beside them is theirs. */
const COPY = /\.sqlite\.before-/
/** Any file that may hold a store, but not what lies beside one that is open or being written. */
const STORE = /\.sqlite(?!.*(?:-wal|-shm|-journal|\.draft)$)/

interface Folder {
  path: string
  /** The stores that are known to lie there. */
  storeIds: readonly string[]
  open(storeId: string): Store
  now: Date
  fault: StoreServices['fault']
}

/**
 * Lets go of what nobody will look for in the stores of a folder, and of old copies beside them. That may
 * take long: it stops before each store, for whoever has others to serve.
 */
export function* keepUpStores({ path, storeIds, open, now, fault }: Folder): Generator<undefined> {
  const time = trashTime(path, now)
  for (const storeId of storeIds) {
    yield
    try {
      const store = open(storeId)
      store.forgetTouched()
      emptyTrash(store, storePath(path, storeId), time)
    } catch (failure) {
      fault(failure)
    }
  }
  dropOldCopies(path, time)
}

/**
 * Empties a store's trash, after a copy of the store was put beside it. Large stores may have
 * something due every hour, so there is one copy a day, and what comes due after it waits for the
 * next: no erased item is in no copy.
 */
function emptyTrash(store: Store, path: string, time: Date): void {
  const copy = `${path}.before-erase-${time.toISOString().slice(0, 10)}`
  if (existsSync(copy)) return
  store.eraseExpired(time, () => {
    store.copyTo(copy)
    utimesSync(copy, time, time)
  })
}

function dropOldCopies(folder: string, time: Date): void {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    if (COPY.test(name) && time.getTime() - statSync(path).mtimeMs > COPIES_KEPT) rmSync(path)
  }
}

/**
 * The digests that any of these files of the folder names, be it on the list of stores or not: that can
 * be lost. When one cannot be read or is away, nobody knows what it names, and this fails.
 */
export function bytesInUse(
  folder: string,
  listed: readonly string[],
  files = readdirSync(folder),
): Set<string> {
  const present = files.filter((name) => STORE.test(name))
  const paths = new Set([
    ...present.map((name) => join(folder, name)),
    ...listed.map((storeId) => storePath(folder, storeId)),
  ])
  return new Set([...paths].flatMap(namedBytes))
}
