/**
 * Opening SQLite files. Every file of the service, the cloud and the content engine goes through
 * `openDatabase`, so that all of them survive a crash right after an answer, wait for one another
 * in the same way, and are never touched by a program older than their format.
 */

import { closeSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import {
  DatabaseSync,
  type DatabaseSyncInstance,
  type StatementSyncInstance,
} from '@photostructure/sqlite'
import { Refusal } from '@zarvo/basics/refusal'

export type SqlValue = string | number | null | Uint8Array

/** One step of a file's format: SQL, or a function for steps that have to work on the rows. */
export type Migration = string | ((database: Database) => void)

export interface OpenOptions {
  /**
   * Keeps a copy of a file before its format changes. By default the copy lies beside the file,
   * with `.before-upgrade` after its name, and replaces an earlier one.
   */
  beforeUpgrade?: (database: Database, path: string) => void
}

/** How long one process waits for another's write before it gives up. */
const BUSY_TIMEOUT = 10_000

const SQLITE_BUSY = 5

/** A file whose format is newer than this program knows; it is refused and left as it is. */
export class NewerFormatError extends Refusal {
  constructor() {
    super('This data was saved by a newer version of Zarvo. Update Zarvo to open it.')
    this.name = 'NewerFormatError'
  }
}

/** One open file. Statements are prepared once and kept; values are always bound, never spliced. */
export class Database {
  readonly #statements = new Map<string, StatementSyncInstance>()

  constructor(
    /** The connection itself, for libraries that bring their own way of asking. */
    readonly connection: DatabaseSyncInstance,
    /** The newest format that this program knows. */
    readonly newestFormat: number,
  ) {}

  get format(): number {
    return this.get<{ user_version: number }>('PRAGMA user_version')?.user_version ?? 0
  }

  /** The first row, or nothing. The caller names the shape of the columns it selects. */
  get<Row>(sql: string, ...values: SqlValue[]): Row | undefined {
    return this.#prepared(sql).get(...values) as Row | undefined
  }

  all<Row>(sql: string, ...values: SqlValue[]): Row[] {
    return this.#prepared(sql).all(...values) as Row[]
  }

  /**
   * Rows one after the other, for a caller that may stop at any. The statement is prepared for this
   * walk alone, since asking the same one again meanwhile would end the walk.
   */
  iterate<Row>(sql: string, ...values: SqlValue[]): IterableIterator<Row> {
    return this.connection.prepare(sql).iterate(...values) as IterableIterator<Row>
  }

  /** Runs one changing statement, alone as a transaction, and answers how many rows it changed. */
  run(sql: string, ...values: SqlValue[]): number {
    const run = () => this.#prepared(sql).run(...values).changes
    return this.connection.isTransaction ? run() : this.write(run)
  }

  /** Runs SQL that takes no values, of any number of statements. */
  exec(sql: string): void {
    this.connection.exec(sql)
  }

  /**
   * Runs `work` as one writing transaction. The write lock is taken first, so what `work` reads
   * and checks still holds when it writes; whatever it throws takes all of it back.
   */
  write<Result>(work: () => Result): Result {
    return this.#transaction('BEGIN IMMEDIATE', work)
  }

  /** Runs several reads over one unchanging state; inside a transaction they simply join it. */
  read<Result>(work: () => Result): Result {
    return this.connection.isTransaction ? work() : this.#transaction('BEGIN', work)
  }

  /** Writes a copy of the whole file to `path`, where half of one never lies. */
  copyTo(path: string): void {
    const draft = `${path}.${process.pid}.draft`
    try {
      // An empty file is there to be filled, and has the rights that the copy is to have.
      writeFileSync(draft, '', { mode: 0o600 })
      this.connection.prepare('VACUUM INTO ?').run(draft)
      renameSync(draft, path)
    } catch (failure) {
      rmSync(draft, { force: true })
      throw failure
    }
  }

  close(): void {
    this.#statements.clear()
    this.connection.close()
  }

  /**
   * A newer version may have changed the format since the file was opened, while older processes were
   * still at work: what they wrote would be lost to it, or worse.
   */
  #transaction<Result>(begin: string, work: () => Result): Result {
    this.connection.exec(begin)
    try {
      if (this.format > this.newestFormat) throw new NewerFormatError()
      const result = work()
      this.connection.exec('COMMIT')
      return result
    } catch (error) {
      // A full disk makes SQLite roll back by itself.
      if (this.connection.isTransaction) this.connection.exec('ROLLBACK')
      throw error
    }
  }

  #prepared(sql: string): StatementSyncInstance {
    const known = this.#statements.get(sql)
    if (known) return known
    const statement = this.connection.prepare(sql)
    this.#statements.set(sql, statement)
    return statement
  }
}

/** Whether a failure only says that another process held the file for too long. */
export function isBusy(error: unknown): boolean {
  return error instanceof Error && 'sqliteCode' in error && error.sqliteCode === SQLITE_BUSY
}

/**
 * Opens the file at `path` (`:memory:` for none), makes it when it is missing, and brings it to
 * the format that `migrations` end in. Migration n leads from format n to n + 1: never change one
 * that was released, add another.
 */
export function openDatabase(
  path: string,
  migrations: readonly Migration[],
  options: OpenOptions = {},
): Database {
  const inMemory = path === ':memory:'
  // SQLite gives its side files the rights of the main one, so only the person can read them too.
  if (!inMemory) makePrivateFile(path)
  const connection = new DatabaseSync(path, { timeout: BUSY_TIMEOUT })
  const database = new Database(connection, migrations.length)
  try {
    if (database.format > migrations.length) throw new NewerFormatError()
    if (!inMemory) useWriteAheadLog(database)
    database.exec('PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON')
    migrate(database, path, migrations, options.beforeUpgrade ?? keepCopy)
    return database
  } catch (error) {
    database.close()
    throw error
  }
}

/** Looks into a file as it lies, whichever known format it has: it is neither made nor changed. */
export function lookInto<Result>(
  path: string,
  { length: newest }: readonly Migration[],
  look: (database: Database) => Result,
): Result {
  const connection = new DatabaseSync(path, { readOnly: true, timeout: BUSY_TIMEOUT })
  const database = new Database(connection, newest)
  try {
    return database.read(() => look(database))
  } finally {
    database.close()
  }
}

/**
 * Makes an empty file unless there is one. A file that exists is not even opened: closing it again
 * would free the locks that this process holds on it.
 */
export function makePrivateFile(path: string): void {
  try {
    closeSync(openSync(path, 'wx', 0o600))
  } catch (failure) {
    if (!(failure instanceof Error && 'code' in failure && failure.code === 'EEXIST')) throw failure
  }
}

/**
 * Changing the journal mode does not wait for other processes as everything else does, so several
 * that open a new file at the same moment take turns here.
 */
function useWriteAheadLog(database: Database): void {
  const mode = database.get<{ journal_mode: string }>('PRAGMA journal_mode')
  if (mode?.journal_mode === 'wal') return
  const deadline = performance.now() + BUSY_TIMEOUT
  for (;;) {
    try {
      database.exec('PRAGMA journal_mode = WAL')
      return
    } catch (error) {
      if (!isBusy(error) || performance.now() > deadline) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 5)
    }
  }
}

function migrate(
  database: Database,
  path: string,
  migrations: readonly Migration[],
  beforeUpgrade: (database: Database, path: string) => void,
): void {
  const { format } = database
  if (format === migrations.length) return
  if (format > 0) beforeUpgrade(database, path)
  database.write(() => {
    // Another process may have migrated the file since it was looked at.
    for (const migration of migrations.slice(database.format)) {
      if (typeof migration === 'string') database.exec(migration)
      else migration(database)
    }
    database.exec(`PRAGMA user_version = ${migrations.length}`)
  })
}

function keepCopy(database: Database, path: string): void {
  if (path !== ':memory:') database.copyTo(`${path}.before-upgrade`)
}
