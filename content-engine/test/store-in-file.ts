import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openDatabase } from '@zarvo/sqlite/database'
import { onTestFinished } from 'vitest'
import { commit } from '../apply/commit.ts'
import type { Transaction } from '../apply/transaction.ts'
import { createStore } from '../index.ts'
import type { StoreFile } from '../store/file.ts'
import { STORE_MIGRATIONS } from '../store/schema.ts'
import type { Store, StoreIdentity, StoreServices } from '../surface.ts'
import { servicesInMemory } from '../testing.ts'

export interface StoreInFile {
  store: Store
  /** The same file through a connection of its own, as another process has it. */
  file: StoreFile
  /** Changes items directly, for what no command of the test's family does. */
  write(work: (transaction: Transaction) => void): void
}

/** A store in a file that goes when the test ends. */
export function storeInFile(
  identity: StoreIdentity,
  given: Partial<StoreServices> = {},
): StoreInFile {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-store-'))
  const path = join(folder, 'store.sqlite')
  const services = servicesInMemory(given)
  const store = createStore(path, identity, services)
  const database = openDatabase(path, STORE_MIGRATIONS)
  onTestFinished(() => {
    store.close()
    database.close()
    rmSync(folder, { recursive: true })
  })
  const file = { database, services, storeId: identity.storeId }
  return {
    store,
    file,
    write(work) {
      const context = { operationId: randomUUID(), viewer: {}, at: new Date() }
      database.write(() => commit(file, context, '', work))
    },
  }
}
