// Lets one process at a time do a piece of work, however many begin it.
import { setTimeout as pause } from 'node:timers/promises'
import { DatabaseSync } from '@photostructure/sqlite'

const SQLITE_BUSY = 5

/** Works while it holds the lock in `file`, which is free at once when its holder dies. */
export async function alone(file, work) {
  const lock = new DatabaseSync(file)
  try {
    while (!taken(lock)) await pause(50)
    return await work()
  } finally {
    lock.close()
  }
}

function taken(lock) {
  try {
    lock.exec('BEGIN EXCLUSIVE')
    return true
  } catch (failure) {
    if (failure.errcode === SQLITE_BUSY) return false
    throw failure
  }
}
