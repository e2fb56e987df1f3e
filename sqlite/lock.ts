/**
 * Locks between processes. Each is an otherwise empty database file held in an exclusive
 * transaction: the system frees it at the instant its holder dies, however that happens.
 *
 * A lock file must never be opened in any other way: on some systems, closing a second handle of a
 * file frees the locks that the same process holds on it.
 */

import { setTimeout as pause } from 'node:timers/promises'
import { DatabaseSync, type DatabaseSyncInstance } from '@photostructure/sqlite'
import { isBusy, makePrivateFile } from './database.ts'

export interface Lock {
  release(): void
}

/** The held lock files: one that nothing refers to would be closed, and its lock with it. */
const held = new Set<DatabaseSyncInstance>()

/** Takes the lock when nobody holds it. */
export function tryLock(path: string): Lock | undefined {
  makePrivateFile(path)
  const file = new DatabaseSync(path)
  let taken = false
  try {
    // Without a journal, which would be a file: on a full disk the host must still be found and ended.
    taken = attempt(file, 'PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
  } finally {
    if (!taken) file.close()
  }
  if (!taken) return
  held.add(file)
  return {
    release() {
      held.delete(file)
      file.close()
    },
  }
}

/** Waits until the lock is free, at most so many milliseconds and not once that is pointless. */
export async function takeLock(
  path: string,
  patience: number,
  pointless = () => false,
): Promise<Lock | undefined> {
  const end = performance.now() + patience
  for (;;) {
    const lock = tryLock(path)
    if (lock || performance.now() >= end || pointless()) return lock
    await pause(20 + Math.random() * 30)
  }
}

/** Whether some process holds the lock right now. */
export function isLocked(path: string): boolean {
  makePrivateFile(path)
  const file = new DatabaseSync(path)
  try {
    return !attempt(file, 'SELECT 1 FROM sqlite_schema')
  } finally {
    file.close()
  }
}

/** Runs SQL, and tells apart whether it ran or met another process's lock. */
function attempt(file: DatabaseSyncInstance, sql: string): boolean {
  try {
    file.exec(sql)
    return true
  } catch (failure) {
    if (isBusy(failure)) return false
    throw failure
  }
}
