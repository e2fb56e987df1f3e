/** The journal's database, which every window of this device shares. */
import type { IDBPObjectStore } from 'idb'
import {
  DiskFull,
  isDiskFull,
  openRecoveryDatabase,
  type RecoveryDatabase,
  type RecoveryFormat,
} from '../recovery-storage/index.ts'

/** Keys are texts; values are plain data and are kept as they are given. */
export interface ContentJournal {
  get(key: string): Promise<unknown>
  /** The entries whose keys begin with the prefix, by key. */
  entries(prefix: string): Promise<[key: string, value: unknown][]>
  /** Resolves once the entry would survive a crash. */
  put(key: string, value: unknown): Promise<void>
  /** Given a value, it removes the entry only if that is still what it has. */
  remove(key: string, value?: string): Promise<void>
}

const ENTRIES = 'drafts'

export const contentDraftsFormat: RecoveryFormat = {
  name: 'zarvo-content-drafts',
  label: 'Draft storage',
  baseline: 1,
  migrations: [],
  create: (database) => void database.createObjectStore(ENTRIES),
}

type Mode = 'readonly' | 'readwrite'
type Entries<Access extends Mode> = IDBPObjectStore<
  unknown,
  [typeof ENTRIES],
  typeof ENTRIES,
  Access
>

export class IndexedContentJournal implements ContentJournal {
  #database?: Promise<RecoveryDatabase>

  /** The open database. After a failure the next call tries again. */
  open(): Promise<RecoveryDatabase> {
    this.#database ??= openRecoveryDatabase(contentDraftsFormat).catch((failure: unknown) => {
      this.#database = undefined
      throw failure
    })
    return this.#database
  }

  get(key: string): Promise<unknown> {
    return this.#run('readonly', (entries) => entries.get(key))
  }

  async entries(prefix: string): Promise<[string, unknown][]> {
    const range = IDBKeyRange.bound(prefix, `${prefix}\uffff`)
    const [keys, values] = await this.#run('readonly', (entries) =>
      Promise.all([entries.getAllKeys(range), entries.getAll(range) as Promise<unknown[]>]),
    )
    return keys.map((key, index) => [String(key), values[index]])
  }

  async put(key: string, value: unknown): Promise<void> {
    await this.#run('readwrite', async (entries) => {
      // By itself it would only commit if the page lived until the answer came.
      const commit = async () => entries.transaction.commit()
      await Promise.all([entries.put(value, key), commit()])
    })
  }

  async remove(key: string, value?: string): Promise<void> {
    await this.#run('readwrite', async (entries) => {
      if (value === undefined || (await entries.get(key)) === value) await entries.delete(key)
    })
  }

  /** Answers once the transaction is complete, which for a change means durably stored. */
  async #run<Access extends Mode, Value>(
    mode: Access,
    ask: (entries: Entries<Access>) => Promise<Value>,
  ): Promise<Value> {
    const transaction = await this.#transaction(mode)
    const asked = ask(transaction.store)
    // A failed request aborts its transaction, whose failure is the one to report.
    asked.catch(() => undefined)
    try {
      await transaction.done
    } catch (failure) {
      if (isDiskFull(failure)) throw new DiskFull(failure)
      if (!(failure instanceof Error) || failure.name === 'AbortError') {
        throw new Error('Draft storage failed. Keep this window open.', { cause: failure })
      }
      throw failure
    }
    return asked
  }

  async #transaction<Access extends Mode>(mode: Access) {
    const begin = (database: RecoveryDatabase) =>
      database.transaction(ENTRIES, mode, { durability: 'strict' })
    const database = await this.open()
    try {
      return begin(database)
    } catch {
      // The connection was closed, most likely for a newer version in another window.
      this.#database = undefined
      return begin(await this.open())
    }
  }
}

/** What everything in this page shares: the connection of another one would stay open with the page. */
export const pageJournal: ContentJournal = new IndexedContentJournal()
