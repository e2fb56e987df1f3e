/**
 * What an open folder remembers beside its files: every text that was to be saved and is not on disk
 * yet, so that no failure and no end of this process loses it; what became of each save, so that a
 * repeated one is done once; and under which session the folder is open.
 */

import { randomUUID } from 'node:crypto'
import { DAY } from '@zarvo/basics/time'
import { joinEntry, relativeEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectFileVersion } from '@zarvo/contracts/daemon/project-files'
import type { SourceRecoveryEntry } from '@zarvo/contracts/daemon/source-recovery'
import { type Database, openDatabase } from '@zarvo/sqlite/database'

const FORMAT = [
  `CREATE TABLE folder (name TEXT PRIMARY KEY, value TEXT NOT NULL) STRICT;
   CREATE TABLE saved (
     operationId TEXT PRIMARY KEY,
     request TEXT NOT NULL,
     revision TEXT NOT NULL,
     source TEXT,
     at INTEGER NOT NULL
   ) STRICT;
   CREATE TABLE retained (
     position INTEGER PRIMARY KEY,
     id TEXT NOT NULL UNIQUE,
     file TEXT NOT NULL,
     state TEXT NOT NULL CHECK (state IN ('writing', 'pending', 'conflict')),
     error TEXT,
     conflictId TEXT,
     body TEXT NOT NULL
   ) STRICT;
   CREATE TABLE versions (
     id TEXT PRIMARY KEY,
     file TEXT NOT NULL,
     at INTEGER NOT NULL,
     source TEXT NOT NULL
   ) STRICT;
   CREATE TABLE drafts (folder TEXT PRIMARY KEY) STRICT;`,
]

/** How long a repeated save is recognised, and a text kept that nobody has to look at any more. */
const REMEMBERED = 7 * DAY
const KEPT = 30 * DAY

/** A text that someone typed into a file. */
export interface TypedText {
  id: string
  file: string
  operationId: string
  /** Stands for everything that the operation asked for. */
  request: string
  typist: string
  /** The text that it began from, and that one's revision. */
  baseline: string
  revision: string
  accepted: string
}

/** What is being put on disk for it, and how. */
export interface Writing {
  text: string
  /** The revision of what it replaces. */
  before: string
  /** The draft that takes the file's place, or the old text that is written over. */
  draft?: string
  old?: string
}

/** Where a text stands that is not on disk yet. */
export type Standing =
  /** Being saved; what is found so later was cut off. */
  | { state: 'writing'; writing?: Writing }
  | { state: 'pending'; error: string }
  /** `disk` is the text that it met there, as the person last saw it; null where there was none. */
  | { state: 'conflict'; conflictId: string; disk: string | null; isReviewed?: true }

export interface Retained {
  typed: TypedText
  standing: Standing
}

/** What a save answers; `source` only where the file got another text than the one typed. */
export interface SaveOutcome {
  revision: string
  source?: string
}

interface EntryRow {
  id: string
  file: string
  state: 'pending' | 'conflict'
  error: string | null
  conflictId: string | null
}

export class Journal {
  readonly #database: Database
  readonly #now: () => number

  constructor(path: string, now: () => Date) {
    this.#database = openDatabase(path, FORMAT)
    this.#now = () => now().getTime()
    this.#database.run('DELETE FROM saved WHERE at < ?', this.#now() - REMEMBERED)
    this.#database.run('DELETE FROM versions WHERE at < ?', this.#now() - KEPT)
  }

  /** Names the folder's state as far as people's drafts go: one begun under another is never saved. */
  get generation(): string {
    const known = this.#database.get<{ value: string }>(
      `SELECT value FROM folder WHERE name = 'generation'`,
    )
    return known?.value ?? this.renew()
  }

  /** Begins a new generation, or goes back to an earlier one. */
  renew(generation: string = randomUUID()): string {
    this.#database.run(`INSERT OR REPLACE INTO folder VALUES ('generation', ?)`, generation)
    return generation
  }

  /** What became of a save, if it is one that was done. */
  outcome(operationId: string): (SaveOutcome & { request: string }) | undefined {
    const row = this.#database.get<{ request: string; revision: string; source: string | null }>(
      'SELECT request, revision, source FROM saved WHERE operationId = ?',
      operationId,
    )
    return row && { ...row, source: row.source ?? undefined }
  }

  retain(typed: TypedText, standing: Standing): void {
    this.#database.run(
      `INSERT INTO retained (id, file, state, error, conflictId, body) VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET (file, state, error, conflictId, body) =
         (excluded.file, excluded.state, excluded.error, excluded.conflictId, excluded.body)`,
      typed.id,
      typed.file,
      standing.state,
      standing.state === 'pending' ? standing.error : null,
      standing.state === 'conflict' ? standing.conflictId : null,
      JSON.stringify({ typed, standing } satisfies Retained),
    )
  }

  /** The text is on disk, or the person wants it there no more. */
  settle({ id, operationId, request }: TypedText, outcome: SaveOutcome): void {
    const { revision, source = null } = outcome
    this.#database.write(() => {
      this.#database.run('DELETE FROM retained WHERE id = ?', id)
      this.#database.run(
        'INSERT OR REPLACE INTO saved VALUES (?, ?, ?, ?, ?)',
        operationId,
        request,
        revision,
        source,
        this.#now(),
      )
    })
  }

  /** What waits for the person. */
  entries(): SourceRecoveryEntry[] {
    const rows = this.#database.all<EntryRow>(
      `SELECT id, file, state, error, conflictId FROM retained WHERE state != 'writing'
       ORDER BY position`,
    )
    return rows.map(({ id, file, state, error, conflictId }) => ({
      id,
      state,
      method: 'save',
      files: [file],
      ...(error !== null && { error }),
      ...(conflictId !== null && { conflictId }),
    }))
  }

  retained(id: string): Retained | undefined {
    return this.#read('id = ?', id)[0]
  }

  retainedFor(file: string): Retained[] {
    return this.#read('file = ?', file)
  }

  /** A file or folder has another name, and so have the texts that wait for it. */
  rename(from: string, to: string): void {
    for (const { id } of this.entries()) {
      const { typed, standing } = this.retained(id) ?? {}
      const path = typed && relativeEntry(typed.file, from)
      if (typeof path !== 'string' || !typed || !standing) continue
      this.retain({ ...typed, file: joinEntry(to, path) }, standing)
    }
  }

  /** What was being saved when an earlier process ended. */
  cutOff(): Retained[] {
    return this.#read('state = ?', 'writing')
  }

  #read(condition: string, value: string): Retained[] {
    const sql = `SELECT body FROM retained WHERE ${condition} ORDER BY position`
    return this.#database.all<{ body: string }>(sql, value).map(({ body }) => JSON.parse(body))
  }

  /** Keeps a text that is about to give way to another. */
  keepVersion(file: string, source: string): void {
    const version = [randomUUID(), file, this.#now(), source]
    this.#database.run('INSERT INTO versions VALUES (?, ?, ?, ?)', ...version)
  }

  versions(file: string): ProjectFileVersion[] {
    const rows = this.#database.all<{ id: string; at: number; source: string }>(
      'SELECT id, at, source FROM versions WHERE file = ? ORDER BY at DESC',
      file,
    )
    return rows.map(({ id, at, source }) => ({ id, savedAt: new Date(at).toISOString(), source }))
  }

  /** Notes a folder that drafts are about to lie in, where one may be left behind. */
  expectDrafts(folder: string): void {
    this.#database.run('INSERT OR IGNORE INTO drafts VALUES (?)', folder)
  }

  /** The folders in which drafts may have been left. */
  draftFolders(): string[] {
    const rows = this.#database.all<{ folder: string }>('SELECT folder FROM drafts')
    return rows.map(({ folder }) => folder)
  }

  forgetDrafts(): void {
    this.#database.run('DELETE FROM drafts')
  }

  close(): void {
    this.#database.close()
  }
}
