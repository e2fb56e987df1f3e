/*
 * Runs the upkeep over two stores, one of which has lost its file, and looks at which bytes are
 * left. Both hold the same digest, and no document refers to it, so it can go wherever the store
 * can be read. Bytes are kept in a folder for each store, which lets the two outcomes differ.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { DAY } from '@zarvo/basics/time'
import { openBytes, storePath } from '@zarvo/content-engine'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { expect, test } from 'vitest'
import { addIdentity } from '../accounts/identities.ts'
import { openTables } from '../base/tables.ts'
import { CloudStores } from './index.ts'

test('a store that is missing keeps its own bytes, and no others', () => {
  const folder = temporaryFolder()
  const database = openTables(join(folder, 'cloud.sqlite'), { mustExist: false })
  let time = Date.parse('2027-01-01T09:00:00Z')
  const now = () => new Date(time)
  const bytes = (storeId: string) => openBytes(join(folder, 'bytes', storeId), now)
  const faults: unknown[] = []
  const open = () =>
    new CloudStores({
      folder: join(folder, 'stores'),
      database,
      embedded: false,
      now,
      committed: () => undefined,
      bytes,
      log: { note: () => undefined, fault: (failure) => faults.push(failure) },
    })

  let stores = open()
  const digest = digestOf('seeds')
  const [missing, whole] = ['ada', 'bo'].map((name) => {
    addIdentity(
      database,
      { email: `${name}@zarvo.example`, passwordHash: null, verifiedAt: null },
      now(),
    )
    // The newest row comes first, so this is the account added just above.
    const [account] = database.all<{ id: string }>('SELECT id FROM accounts ORDER BY rowid DESC')
    const { storeId } = stores.personalStoreOf(account!.id)
    bytes(storeId).put(digest, Buffer.from('seeds'))
    return storeId
  }) as [string, string]
  // Closing first empties the set of open stores; the new `CloudStores` then has to go to the disk
  // for each.
  stores.close()
  rmSync(storePath(join(folder, 'stores'), missing))

  stores = open()
  time += 2 * DAY
  // `keepUp` is a generator and does nothing until it is drained.
  Array.from(stores.keepUp())
  stores.close()
  database.close()
  expect([bytes(missing).has(digest), bytes(whole).has(digest)]).toEqual([true, false])
  // Faults are gathered rather than thrown, so the upkeep went on to the whole store after the
  // missing one.
  expect(faults).toHaveLength(2)
})
