/** The content stores that this cloud keeps: a file for each, which the content engine reads. */

import { randomUUID } from 'node:crypto'
import { mkdirSync, readdirSync } from 'node:fs'
import type { Log } from '@zarvo/basics/log'
import {
  type Bytes,
  bytesInUse,
  type CommittedChange,
  createStore,
  keepUpStores,
  openStore,
  type Store,
  storePath,
  type StoreServices,
  waitingStore,
} from '@zarvo/content-engine'
import type { Database } from '@zarvo/sqlite/database'

interface Services {
  folder: string
  database: Database
  /** The folder also holds what the person wrote on this computer before having an account. */
  embedded: boolean
  now: () => Date
  committed: (change: CommittedChange) => void
  /** The bytes of files; a cloud by itself keeps those of each store apart. */
  bytes: (storeId: string) => Bytes
  log: Log
}

/** How many stores stay open: each holds files and memory, and opens again in a moment. */
const KEPT_OPEN = 200

export class CloudStores {
  readonly #services: Services
  readonly #open = new Map<string, Store>()
  readonly #unreadable = new Set<string>()

  constructor(services: Services) {
    this.#services = services
    mkdirSync(services.folder, { recursive: true, mode: 0o700 })
  }

  /** The personal store of an account. It is made, or taken over, at the first call. */
  personalStoreOf(accountId: string, deviceId = ''): { storeId: string; isNew: boolean } {
    const { database, now } = this.#services
    const known = database.get<{ id: string }>(
      `SELECT id FROM sync_stores WHERE account_id = ? AND kind = 'personal'`,
      accountId,
    )
    if (known) return { storeId: known.id, isNew: false }
    const { storeId } = (this.#unclaimed(accountId) ?? this.#create(accountId)).identity
    database.run(
      `INSERT INTO sync_stores (id, account_id, kind, created_by, created_at)
       VALUES (?, ?, 'personal', ?, ?)`,
      storeId,
      accountId,
      deviceId,
      now().getTime(),
    )
    return { storeId, isNew: true }
  }

  /** A store that an account sees; nothing for any other. */
  storeFor(accountId: string, storeId: string): Store | undefined {
    const known = this.#services.database.get(
      'SELECT 1 FROM sync_stores WHERE id = ? AND account_id = ?',
      storeId,
      accountId,
    )
    return known ? this.#opened(storeId) : undefined
  }

  /** The accounts that see a store. */
  accountsOf(storeId: string): string[] {
    return this.#services.database
      .all<{ id: string }>('SELECT account_id AS id FROM sync_stores WHERE id = ?', storeId)
      .map(idOf)
  }

  /** Lets go of what nobody will look for, in steps between which others can be served. */
  *keepUp(): Generator<undefined> {
    const { database, folder, bytes, now, log } = this.#services
    const ids = database.all<{ id: string }>('SELECT id FROM sync_stores').map(idOf)
    yield* keepUpStores({
      path: folder,
      storeIds: ids,
      open: (id) => this.#opened(id),
      now: now(),
      fault: (failure) => log.fault(failure),
    })
    const files = readdirSync(folder)
    for (const id of ids) {
      yield
      try {
        const own = files.filter((name) => name.startsWith(id))
        bytes(id).dropAllBut(bytesInUse(folder, [id], own))
      } catch (failure) {
        log.fault(failure)
      }
    }
  }

  /** Where the change feed of each store that an account sees ends. */
  positionsOf(accountId: string): Map<string, number> {
    const { database, log } = this.#services
    const positions = new Map<string, number>()
    const ids = database
      .all<{ id: string }>('SELECT id FROM sync_stores WHERE account_id = ?', accountId)
      .map(idOf)
    for (const id of ids.filter((storeId) => !this.#unreadable.has(storeId))) {
      try {
        positions.set(id, this.#opened(id).sequence)
      } catch (failure) {
        // Noted once: this is asked at every change.
        this.#unreadable.add(id)
        log.fault(failure)
      }
    }
    return positions
  }

  close(): void {
    for (const store of this.#open.values()) store.close()
    this.#open.clear()
  }

  #create(accountId: string): Store {
    const storeId = randomUUID()
    const identity = { kind: 'personal', storeId, role: 'origin', accountId } as const
    return this.#keep(
      storeId,
      createStore(this.#pathOf(storeId), identity, this.#engineServices(storeId)),
    )
  }

  /**
   * The personal store that waits for its first account, so that whoever signs up on a computer
   * keeps what they wrote there before. A store that is the account's already, of which only the
   * row was lost in a crash, counts too.
   */
  #unclaimed(accountId: string): Store | undefined {
    const { folder, database, embedded, log } = this.#services
    if (!embedded) return undefined
    const waiting = waitingStore(folder, {
      claimed: database.all<{ id: string }>('SELECT id FROM sync_stores').map(idOf),
      open: (storeId) => this.#opened(storeId),
      fault: (failure) => log.fault(failure),
      accountId,
    })
    waiting?.adopt(accountId)
    return waiting
  }

  #opened(storeId: string): Store {
    return this.#keep(
      storeId,
      this.#open.get(storeId) ?? openStore(this.#pathOf(storeId), this.#engineServices(storeId)),
    )
  }

  /** Those that were asked last stay open. */
  #keep(storeId: string, store: Store): Store {
    this.#open.delete(storeId)
    this.#open.set(storeId, store)
    for (const [id, oldest] of this.#open) {
      if (this.#open.size <= KEPT_OPEN) break
      oldest.close()
      this.#open.delete(id)
    }
    return store
  }

  #pathOf(storeId: string): string {
    return storePath(this.#services.folder, storeId)
  }

  #engineServices(storeId: string): StoreServices {
    const { now, committed, bytes, log } = this.#services
    return {
      bytes: bytes(storeId),
      // Plugins live on devices, which tell what a change needs of them.
      declarations: () => ({ recordTypes: [], predicates: [] }),
      clock: now,
      committed,
      fault: (failure) => log.fault(failure),
    }
  }
}

function idOf({ id }: { id: string }): string {
  return id
}
