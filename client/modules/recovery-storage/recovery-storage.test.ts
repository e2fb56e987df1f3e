/*
 * Runs the opening and upgrading of recovery databases against an in-memory IndexedDB. A test
 * usually stores one record with one format, opens the same database with another, and reads the
 * keys to see which steps ran and whether the record survived.
 */
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test } from 'vitest'
import { openRecoveryDatabase, type RecoveryFormat, recoveryUpgrade } from './index.ts'

// All formats here share the database name 'notes', so each test needs an empty factory.
beforeEach(() => void (globalThis.indexedDB = new IDBFactory()))

/** Every step notes itself among the records, so a test sees which ones ran. */
function format(baseline: number, ...versions: number[]): RecoveryFormat {
  // The last version is the current one: format(2, 3, 4) writes version 4 and upgrades from 2,
  // while format(5) has no steps and writes 5.
  return {
    name: 'notes',
    label: 'Note storage',
    baseline,
    migrations: versions.map((version) => ({
      version,
      async up(_database, transaction) {
        // The key is the step's version, so a step to 3 leaves the key 3.
        await transaction.objectStore('steps').put('ran', version)
      },
    })),
    create: (database) => void database.createObjectStore('steps'),
  }
}

async function store(saved: RecoveryFormat): Promise<void> {
  const database = await openRecoveryDatabase(saved)
  await database.put('steps', 'kept', 'record')
  database.close()
}

async function keysAfter(opened: RecoveryFormat): Promise<IDBValidKey[]> {
  const database = await openRecoveryDatabase(opened)
  const keys = await database.getAllKeys('steps')
  database.close()
  return keys
}

test('a new database is built in the current format, without its history', async () => {
  // Keys 3 and 4 would show here if a new database went through the steps.
  expect(await keysAfter(format(2, 3, 4))).toEqual([])
})

// IndexedDB sorts numbers before strings, which puts 'record' last.
test.each([
  [2, [3, 4, 'record']],
  [3, [4, 'record']],
  [4, ['record']],
])('a database of version %i runs the steps it lacks', async (version, keys) => {
  await store(format(version))
  expect(await keysAfter(format(2, 3, 4))).toEqual(keys)
})

/**
 * The step to 2 succeeds and writes its key before the step to 3 throws, so there is something to
 * roll back.
 */
const failing: RecoveryFormat = {
  ...format(1, 2),
  migrations: [
    ...format(1, 2).migrations,
    {
      version: 3,
      up() {
        throw new Error('no room')
      },
    },
  ],
}

test.each([
  ['is too old', format(1), format(2, 3), 'Note storage predates its first supported format.'],
  ['is too new', format(5), format(4), 'Note storage was saved by a newer Zarvo.'],
  ['cannot be upgraded', format(1), failing, 'Upgrading Note storage failed: no room.'],
])('a database that %s is refused and left as it was', async (_case, saved, opened, sentence) => {
  await store(saved)
  await expect(openRecoveryDatabase(opened)).rejects.toThrow(sentence)
  // Opening with the older format works only if the version was left alone too, and a key 2 would
  // betray a half-done upgrade.
  expect(await keysAfter(saved)).toEqual(['record'])
})

test('migrations with a gap are refused whatever is stored', () => {
  // The gap is found before the stored version is looked at, so even 0 and 9 throw.
  for (const stored of [0, 1, 2, 9]) {
    expect(() => recoveryUpgrade(format(2, 3, 5), stored)).toThrow(
      'Note storage migrations are out of order.',
    )
  }
})

test('an open window makes way for a newer format, one that does not is named', async () => {
  const older = await openRecoveryDatabase(format(1))
  const newer = await openRecoveryDatabase(format(1, 2))
  // The older connection closed itself when the newer one asked for version 2.
  expect(() => older.transaction('steps')).toThrow()
  newer.close()

  // A plain connection has no handler that closes it, so it blocks the upgrade to 3.
  const request = indexedDB.open('notes', 2)
  const stubborn = await new Promise<IDBDatabase>((resolve) => {
    request.addEventListener('success', () => resolve(request.result))
  })
  await expect(openRecoveryDatabase(format(1, 2, 3))).rejects.toThrow(
    'Close other Zarvo windows so Note storage can be upgraded.',
  )
  stubborn.close()
})
