/**
 * Opening SQLite files. Every file of the service, the cloud and the content engine goes through
 * `openDatabase`, so that all of them survive a crash right after an answer, wait for one another
 * in the same way, and are never touched by a program older than their format.
 */

import {
  closeSync,
  existsSync,
  openSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { pathToFileURL } from 'node:url'
import {
  DatabaseSync,
  type DatabaseSyncInstance,
  type StatementSyncInstance,
} from '@photostructure/sqlite'
import { Refusal } from '@zarvo/basics/refusal'
import {
  MissingFileError,
  NewerFormatError,
  sqliteCodeOf,
  storageRefusal,
  unwritable,
} from './refusals.ts'

export type SqlValue = string | number | null | Uint8Array

/** One step of a file's format: SQL, or a function for steps that have to work on the rows. */
export type Migration = string | ((database: Database) => void)

export interface OpenOptions {
  /** Refuses to make the file: an empty one would only hide that the real one is missing. */
  mustExist?: boolean
}

/** How long one process waits for another's write before it gives up. */
const BUSY_TIMEOUT = 10_000

const SQLITE_BUSY = 5
/** Read-only, input or output failed, disk full, cannot open: what a file says that takes no change. */
const CANNOT_WRITE: (number | undefined)[] = [8, 10, 13, 14]

const IN_MEMORY = ':memory:'

/** Why a file is only read, and how it is opened for writing again. */
interface ReadOnly {
  reason: Error
  reopen: () => Database
  /** Whether others have written to the file since. */
  isOutdated: () => boolean
}

/** One open file. Statements are prepared once and kept; values are always bound, never spliced. */
export class Database {
  #connection: DatabaseSyncInstance
  #statements = new Map<string, StatementSyncInstance>()
  #readOnly?: ReadOnly

  constructor(
    connection: DatabaseSyncInstance,
    /** The newest format that this program knows. */
    readonly newestFormat: number,
    readOnly?: ReadOnly,
  ) {
    this.#connection = connection
    this.#readOnly = readOnly
  }

  /** The connection itself, for libraries that bring their own way of asking and keep it. */
  get connection(): DatabaseSyncInstance {
    this.#renew(true)
    return this.#connection
  }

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
    this.#renew()
    return this.#connection.prepare(sql).iterate(...values) as IterableIterator<Row>
  }

  /** Runs one changing statement, alone as a transaction, and answers how many rows it changed. */
  run(sql: string, ...values: SqlValue[]): number {
    const run = () => this.#prepared(sql).run(...values).changes
    return this.#connection.isTransaction ? run() : this.write(run)
  }

  /** Runs SQL that takes no values, of any number of statements. */
  exec(sql: string): void {
    this.#connection.exec(sql)
  }

  /**
   * Runs `work` as one writing transaction. The write lock is taken first, so what `work` reads
   * and checks still holds when it writes; whatever it throws takes all of it back.
   */
  write<Result>(work: () => Result): Result {
    this.#renew(true)
    return this.#transaction('BEGIN IMMEDIATE', work)
  }

  /** Runs several reads over one unchanging state; inside a transaction they simply join it. */
  read<Result>(work: () => Result): Result {
    if (this.#connection.isTransaction) return work()
    this.#renew()
    return this.#transaction('BEGIN', work)
  }

  /** Writes a copy of the whole file to `path`, where half of one never lies. */
  copyTo(path: string): void {
    const draft = `${path}.${process.pid}.draft`
    try {
      // An empty file is there to be filled, and has the rights that the copy is to have.
      writeFileSync(draft, '', { mode: 0o600 })
      this.#connection.prepare('VACUUM INTO ?').run(draft)
      renameSync(draft, path)
    } catch (failure) {
      rmSync(draft, { force: true })
      throw failure
    }
  }

  /** To the system the file is open until its statements have been garbage-collected. */
  close(): void {
    this.#statements.clear()
    this.#connection.close()
  }

  /**
   * Opens a file that was only read for writing, as soon as that is possible. Whoever only reads goes
   * on as long as nobody else writes.
   */
  #renew(toWrite = false): void {
    const readOnly = this.#readOnly
    if (!readOnly || this.#connection.isTransaction) return
    if (!toWrite && !readOnly.isOutdated()) return
    const renewed = readOnly.reopen()
    this.close()
    this.#connection = renewed.#connection
    this.#statements = renewed.#statements
    this.#readOnly = renewed.#readOnly
    if (toWrite && this.#readOnly) throw this.#readOnly.reason
  }

  /**
   * A newer version may have changed the format since the file was opened, while older processes were
   * still at work: what they wrote would be lost to it, or worse.
   */
  #transaction<Result>(begin: string, work: () => Result): Result {
    this.#connection.exec(begin)
    try {
      if (this.format > this.newestFormat) throw new NewerFormatError()
      const result = work()
      this.#connection.exec('COMMIT')
      return result
    } catch (error) {
      // A full disk makes SQLite roll back by itself.
      if (this.#connection.isTransaction) this.#connection.exec('ROLLBACK')
      throw error
    }
  }

  #prepared(sql: string): StatementSyncInstance {
    this.#renew()
    const known = this.#statements.get(sql)
    if (known) return known
    const statement = this.#connection.prepare(sql)
    this.#statements.set(sql, statement)
    return statement
  }
}

/** Whether a failure only says that another process held the file for too long. */
export function isBusy(error: unknown): boolean {
  return sqliteCodeOf(error) === SQLITE_BUSY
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
  try {
    return openToWrite(path, migrations, options)
  } catch (failure) {
    const reopen = () => openDatabase(path, migrations, options)
    const database = openToRead(path, migrations.length, failure, reopen)
    if (database) return database
    if (failure instanceof Refusal) throw failure
    // Whoever reads the log wants to know which file it is about.
    throw Object.assign(new Error(`${path}: ${String(failure)}`), failure)
  }
}

function openToWrite(
  path: string,
  migrations: readonly Migration[],
  { mustExist = false }: OpenOptions,
): Database {
  const inMemory = path === IN_MEMORY
  // Merely opening an empty file would throw away the journal beside it.
  if (mustExist && !statSync(path, { throwIfNoEntry: false })?.size) throw new MissingFileError()
  // SQLite gives its side files the rights of the main one, so only the person can read them too.
  if (!inMemory) makePrivateFile(path)
  const connection = new DatabaseSync(path, { timeout: BUSY_TIMEOUT })
  const database = new Database(connection, migrations.length)
  try {
    const { format } = database
    if (format > migrations.length) throw new NewerFormatError()
    // One without tables is what is left when the real one could not be written.
    if (mustExist && format === 0) throw new MissingFileError()
    if (!inMemory) useWriteAheadLog(database)
    database.exec('PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON')
    migrate(database, path, migrations)
    return database
  } catch (error) {
    database.close()
    throw error
  }
}

/**
 * Opens a file as it lies, which takes no room on a full disk and no right to write. Nothing while it
 * was not written back from its journal, or would have to be brought to a newer format first.
 */
function openToRead(
  path: string,
  format: number,
  failure: unknown,
  reopen: () => Database,
): Database | undefined {
  const journalSize = () => statSync(`${path}-wal`, { throwIfNoEntry: false })?.size ?? 0
  const isUnwritable = CANNOT_WRITE.includes(sqliteCodeOf(failure))
  if (!isUnwritable || !existsSync(path) || journalSize() > 0) return undefined
  const written = statSync(path).mtimeMs
  const connection = new DatabaseSync(`${pathToFileURL(path).href}?immutable=1`, { readOnly: true })
  const database = new Database(connection, format, {
    reason: storageRefusal(failure) ?? unwritable(failure),
    reopen,
    isOutdated: () => journalSize() > 0 || statSync(path).mtimeMs !== written,
  })
  if (database.format === format) return database
  database.close()
  return undefined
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

/** Keeps a copy of the file in its former format beside it, in place of an earlier one. */
function migrate(database: Database, path: string, migrations: readonly Migration[]): void {
  const { format } = database
  if (format === migrations.length) return
  if (format > 0 && path !== IN_MEMORY) database.copyTo(`${path}.before-upgrade`)
  database.write(() => {
    // Another process may have migrated the file since it was looked at.
    for (const migration of migrations.slice(database.format)) {
      if (typeof migration === 'string') database.exec(migration)
      else migration(database)
    }
    database.exec(`PRAGMA user_version = ${migrations.length}`)
  })
}
