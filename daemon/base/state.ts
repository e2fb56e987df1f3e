/**
 * The file that all processes of the service share about this device. Each table belongs to one
 * module; they lie together so that a change and its signal are one transaction.
 */

import { randomUUID } from 'node:crypto'
import { Refusal } from '@zarvo/basics/refusal'
import { openDatabase, type Database } from '@zarvo/sqlite/database'
import { storageRefusal } from '@zarvo/sqlite/refusals'
import type { Context } from './context.ts'

const FORMAT = [
  `CREATE TABLE device (name TEXT PRIMARY KEY, value TEXT NOT NULL) STRICT;
   CREATE TABLE signals (type TEXT PRIMARY KEY, count INTEGER NOT NULL) STRICT;
   CREATE TABLE stores (
     storeId TEXT PRIMARY KEY,
     kind TEXT NOT NULL CHECK (kind IN ('personal', 'workspace')),
     role TEXT NOT NULL CHECK (role IN ('origin', 'replica')),
     accountId TEXT,
     workspaceId TEXT
   ) STRICT;`,
  `CREATE TABLE browser_passes (
     digest TEXT PRIMARY KEY,
     kind TEXT NOT NULL,
     expiresAt INTEGER NOT NULL
   ) STRICT;`,
  // At most one row: a device belongs to one account at a time.
  `CREATE TABLE account (
     row INTEGER PRIMARY KEY CHECK (row = 1),
     accountId TEXT NOT NULL,
     deviceId TEXT NOT NULL,
     storeId TEXT NOT NULL,
     profile TEXT NOT NULL,
     isRemoved INTEGER NOT NULL
   ) STRICT;`,
]

export function openState({ system }: Context): Database {
  return openDatabase(system.folder.state, FORMAT)
}

/** Saves what this process can do without: answers nothing when the disk takes no change. */
export function saveIfPossible<Result>(state: Database, change: () => Result): Result | undefined {
  try {
    return state.write(change)
  } catch (failure) {
    if (failure instanceof Refusal || storageRefusal(failure)) return undefined
    throw failure
  }
}

/** What is kept about this device under a name. */
export function deviceValue(state: Database, name: string): string | undefined {
  return state.get<{ value: string }>('SELECT value FROM device WHERE name = ?', name)?.value
}

export function keepDeviceValue(state: Database, name: string, value: string): void {
  if (deviceValue(state, name) === value) return
  state.run('INSERT OR REPLACE INTO device VALUES (?, ?)', name, value)
}

/** The id under which everything knows this computer's execution environment; drawn once. */
export function environmentId(state: Database): string {
  const known = () => deviceValue(state, 'environmentId')
  return (
    known() ??
    state.write(() => {
      const drawn = known() ?? randomUUID()
      keepDeviceValue(state, 'environmentId', drawn)
      return drawn
    })
  )
}
