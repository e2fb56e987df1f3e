/*
 * Exercises `openDatabase` and `Database` against real SQLite files, with one in-memory case.
 * Before each test `folder` and `path` are set anew, and the test builds the state it needs by
 * opening, closing or spoiling the file at `path`. The length of the migration list passed in
 * stands for the program's version, so opening one path with lists of different length plays an
 * older and a newer program meeting. Outcomes are read back through the rows, the files on disk
 * and the refusals thrown.
 */
import { spawn } from 'node:child_process'
import { existsSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Refusal } from '@zarvo/basics/refusal'
import { beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'
import { type Database, openDatabase } from './database.ts'
import { NewerFormatError, storageRefusal } from './refusals.ts'

let folder: string
let path: string

beforeEach(() => {
  folder = temporaryFolder()
  path = join(folder, 'some.sqlite')
})

const FIRST = 'CREATE TABLE words (word TEXT NOT NULL)'

test('a file is brought to the newest format, after a copy of it was kept', () => {
  const old = openDatabase(path, [FIRST])
  old.run('INSERT INTO words VALUES (?)', 'kept')
  old.close()
  expect(statSync(path).mode & 0o777).toBe(0o600)

  const migrations = [
    FIRST,
    'ALTER TABLE words ADD COLUMN length INTEGER',
    (database: ReturnType<typeof openDatabase>) => {
      // Runs inside the transaction that `migrate` holds, so `run` joins it instead of beginning
      // another.
      database.run('UPDATE words SET length = length(word)')
    },
  ]
  const present = openDatabase(path, migrations)
  expect(present.all('SELECT * FROM words')).toEqual([{ word: 'kept', length: 4 }])
  present.close()

  // The copy is still at format 1, which equals this list's length, so opening it migrates nothing
  // and shows the old single column.
  const copy = openDatabase(`${path}.before-upgrade`, [FIRST])
  expect(copy.all('SELECT * FROM words')).toEqual([{ word: 'kept' }])
  copy.close()

  expect(() => openDatabase(path, [FIRST])).toThrow(NewerFormatError)
  openDatabase(path, migrations).close()
})

test('an open file takes nothing more once a newer version has changed its format', () => {
  const older = openDatabase(path, [FIRST])
  openDatabase(path, [FIRST, 'ALTER TABLE words ADD COLUMN length INTEGER']).close()
  // Each of these begins a transaction, which finds format 2 in the file against the 1 that
  // `older` knows. The bare `all` further down begins none and still answers.
  const uses = [
    () => older.run('INSERT INTO words VALUES (?)', 'late'),
    () => older.write(() => older.run('INSERT INTO words VALUES (?)', 'late')),
    () => older.read(() => older.all('SELECT * FROM words')),
  ]
  for (const use of uses) expect(use).toThrow(NewerFormatError)
  expect(older.all('SELECT * FROM words')).toEqual([])
  older.close()
})

test('a file that takes no change is read as it lies, and written again once it does', () => {
  const words = () => all.map((database) => database.all('SELECT word FROM words'))
  const first = openDatabase(path, [FIRST])
  first.run('INSERT INTO words VALUES (?)', 'kept')
  // Leaving WAL mode writes the journal back into the main file. `openToRead` gives nothing while
  // the `-wal` file has content.
  first.exec('PRAGMA journal_mode = DELETE; PRAGMA journal_mode = WAL')
  first.close()
  // As on a full disk or in a read-only folder, the files that writing needs cannot be made.
  rmSync(`${path}-shm`, { force: true })
  // The link's target lies in a folder that does not exist, so SQLite can't create the file
  // through it.
  symlinkSync(join(folder, 'nowhere/at all'), `${path}-shm`)
  const all = [openDatabase(path, [FIRST]), openDatabase(path, [FIRST])]
  const [one, other] = all as [Database, Database]
  expect(words()).toEqual([[{ word: 'kept' }], [{ word: 'kept' }]])
  expect(() => one.run('INSERT INTO words VALUES (?)', 'lost')).toThrow('may not write')
  // What would have to be changed first is not read at all.
  expect(() => openDatabase(path, [FIRST, 'SELECT 1'])).toThrow()

  // Now `one` can reopen for writing. Its change makes `isOutdated` true for `other`, which
  // reopens at its next read.
  rmSync(`${path}-shm`)
  one.run('UPDATE words SET word = ?', 'changed')
  expect(words()).toEqual([[{ word: 'changed' }], [{ word: 'changed' }]])
  for (const database of [one, other]) database.close()
})

test('what lies with the disk or a file has its sentence, and no file is made in its place', () => {
  const open = () => openDatabase(path, [FIRST], { mustExist: true })
  const said = (use: () => unknown) => {
    try {
      use()
    } catch (failure) {
      // A statement's failure comes straight from SQLite and gets its sentence only through
      // `storageRefusal`.
      return failure instanceof Refusal ? failure.message : storageRefusal(failure)?.message
    }
  }
  expect(said(open)).toMatch('missing')
  expect(existsSync(path)).toBe(false)
  writeFileSync(path, '')
  // SQLite would discard this journal on opening the empty main file, so the refusal has to come
  // before any connection.
  writeFileSync(`${path}-wal`, 'changes')
  expect(said(open)).toMatch('missing')
  expect(readFileSync(`${path}-wal`, 'utf8')).toBe('changes')
  rmSync(`${path}-wal`)
  writeFileSync(path, 'no database'.repeat(1000))
  expect(said(open)).toMatch('damaged')
  expect(readFileSync(path, 'utf8')).toMatch(/^no database/)
  rmSync(path)

  const full = openDatabase(path, [FIRST])
  // SQLite won't go below the pages already in use, so this forbids growth, and the long word
  // needs more pages.
  full.exec('PRAGMA max_page_count = 1')
  expect(said(() => full.run('INSERT INTO words VALUES (?)', 'x'.repeat(10_000)))).toMatch('full')
  full.close()
})

test('a migration that fails leaves the file in its old format', () => {
  openDatabase(path, [FIRST]).close()
  // The first statement succeeds before the second fails, so the rollback must undo the column
  // too. The one-value insert below would fail with two columns.
  const half = 'ALTER TABLE words ADD COLUMN half TEXT; SELECT nothing FROM nowhere'
  expect(() => openDatabase(path, [FIRST, half])).toThrow()
  const database = openDatabase(path, [FIRST])
  database.run('INSERT INTO words VALUES (?)', 'still one column')
  database.close()
})

test('a failing transaction takes back all it wrote', () => {
  const database = openDatabase(':memory:', [FIRST])
  const attempt = () =>
    database.write(() => {
      database.run('INSERT INTO words VALUES (?)', 'lost')
      throw new Error('Stop.')
    })
  expect(attempt).toThrow('Stop.')
  expect(database.all('SELECT * FROM words')).toEqual([])
  database.close()
})

test('processes that open a new file at the same moment all get it and lose no write', async () => {
  const program = join(folder, 'writer.ts')
  writeFileSync(
    program,
    `import { openDatabase } from ${JSON.stringify(join(import.meta.dirname, 'database.ts'))}
    const database = openDatabase(${JSON.stringify(path)}, [${JSON.stringify(FIRST)}])
    for (let n = 0; n < 20; n++) {
      database.write(() => database.run('INSERT INTO words VALUES (?)', String(n)))
    }
    database.close()`,
  )
  const root = join(import.meta.dirname, '..')
  const exits = Array.from({ length: 8 }, () => {
    const child = spawn(process.execPath, ['scripts/run.mjs', program], {
      cwd: root,
      stdio: 'inherit',
    })
    // A child killed by a signal resolves to null, which fails the comparison with 0 as well.
    return new Promise((resolve) => child.once('exit', resolve))
  })
  expect(await Promise.all(exits)).toEqual(Array(8).fill(0))
  const database = openDatabase(path, [FIRST])
  // Eight processes with 20 inserts each make 160.
  expect(database.get('SELECT count(*) AS count FROM words')).toEqual({ count: 160 })
  database.close()
})
