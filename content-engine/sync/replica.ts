/**
 * A copy of a store that follows its origin. People work in it as in any store, whether the origin can
 * be reached or not. What they do is sent there in order; afterwards the copy reads what changed at the
 * origin, puts back how that has the items which it changed itself, and does once more what was saved
 * meanwhile. Shared documents are never put back: they merge.
 */

import { isOneOf } from '@zarvo/basics/values'
import type {
  SyncChange,
  SyncCommit,
  SyncDocuments,
  SyncItem,
  SyncLogRequest,
  SyncPage,
  SyncPlace,
  SyncResult,
  SyncSeen,
  SyncVersion,
} from '@zarvo/contracts/cloud/sync'
import type { SyncProblem } from '@zarvo/contracts/daemon/account'
import type { ContentKind } from '@zarvo/content-domain/resources'
import { Access } from '../access.ts'
import { commitAgain } from '../apply/commit.ts'
import { makesItem } from '@zarvo/content-domain/commands'
import { digestOf } from '@zarvo/basics/node/digest'
import {
  documentText,
  documentVector,
  eraseSharedDocument,
  hasSharedDocument,
  RICH_KINDS,
  savedState,
  takeInDocument,
} from '../documents/index.ts'
import { keepPeople } from '../people.ts'
import { isCarried } from '../queries/shared.ts'
import { eraseFromTrash } from '../queries/trash.ts'
import { ContentRefusal } from '../refusal.ts'
import { endOfFeed } from '../store/feed.ts'
import { identityOf, type StoreFile } from '../store/file.ts'
import { findNode, findNodes } from '../store/items.ts'
import { keepTyped, versionBytes } from '../store/versions.ts'
import type { Replica, Viewer } from '../surface.ts'
import { isPurge, runAgain } from './again.ts'
import { Arrivals } from './arrivals.ts'
import {
  attentionIn,
  forgetRefused,
  keepRefused,
  type Refused,
  refusedCommits,
} from './attention.ts'
import { keepConfirmed } from './confirmed.ts'
import { keepPending } from './pending.ts'
import { itemHere, textField } from './rows.ts'

/** How far the copy has read its origin's feed. */
interface Progress {
  seen?: SyncSeen
  after: SyncPlace
  since: number
  /** Whether it has read all once; before that it holds only a part. */
  isFilled: boolean
  /** The origin starts over, and whatever it does not tell of is gone. */
  startsOver?: true
  policies: string[] | 'all'
  /** Policies that the person may read since, whose items lie before the place above. */
  opened: { policyId: string; after: SyncPlace }[]
}

const START: SyncPlace = { changed: 0, position: 0 }
const BEGINNING: Progress = {
  after: START,
  since: 0,
  isFilled: false,
  policies: 'all',
  opened: [],
}

interface PendingRow {
  operationId: string
  sent: string
  items: string
  answer: string | null
}

export function replicaOver(file: StoreFile): Replica {
  const { database, storeId } = file

  function progress(): Progress {
    const row = database.get<{ value: string }>(`SELECT value FROM meta WHERE key = 'progress'`)
    return row ? (JSON.parse(row.value) as Progress) : BEGINNING
  }

  function keepProgress(value: Progress) {
    const sql = `INSERT OR REPLACE INTO meta (key, value) VALUES ('progress', ?)`
    database.run(sql, JSON.stringify(value))
  }

  /** Changes here are made as the person whose copy it is. */
  function viewer(): Viewer {
    const identity = identityOf(database)
    if (identity.kind === 'personal') return { accountId: identity.accountId }
    return { accountId: database.get<{ id: string }>('SELECT accountId AS id FROM people')?.id }
  }

  /** Windows hear of what came as they hear of any change. */
  function announcing(work: () => void) {
    const before = endOfFeed(database)
    database.write(work)
    const sequence = endOfFeed(database)
    if (sequence > before) file.services.committed({ storeId, sequence })
  }

  const commitOf = ({ sent }: PendingRow) => JSON.parse(sent) as SyncCommit
  const unanswered = (rest = '') =>
    database.iterate<PendingRow>(
      `SELECT * FROM pending WHERE isOver = 0 AND answer IS NULL ORDER BY place ${rest}`,
    )

  return {
    get isFilled() {
      return progress().isFilled
    },

    get seen() {
      return progress().seen
    },

    unsent(limit, bytes) {
      const commits: SyncCommit[] = []
      let size = 0
      for (const row of unanswered(`LIMIT ${limit}`)) {
        size += row.sent.length
        if (commits.length > 0 && size > bytes) break
        commits.push(commitOf(row))
      }
      return commits
    },

    withWholeDocuments(commit) {
      if (isPurge(commit)) return commit
      const documents = Object.fromEntries(
        commit.commands.flatMap(({ id }) => {
          const state = savedState(file, id)
          return state ? [[id, Buffer.from(state).toString('base64')]] : []
        }),
      )
      return { ...commit, documents, isWhole: true }
    },

    answered(answers) {
      database.write(() => {
        const known = progress()
        let { seen } = known
        for (const { commit, result } of answers) {
          const { operationId } = commit
          const sql = 'UPDATE pending SET answer = ? WHERE operationId = ?'
          database.run(sql, JSON.stringify(result), operationId)
          if (isPurge(commit) || !('sequence' in result) || !seen) continue
          const { sequence } = result
          if (sequence > seen.sequence) seen = { epoch: seen.epoch, sequence, operationId }
        }
        keepProgress({ ...known, ...(seen && { seen }) })
      })
    },

    lackingUploads: (commits) =>
      database
        .all<{ digest: string }>(
          `SELECT DISTINCT digest FROM uploads
            WHERE isThere = 0 AND operationId IN (SELECT value FROM json_each(?))`,
          JSON.stringify(commits.map(({ operationId }) => operationId)),
        )
        .map(({ digest }) => digest),

    uploaded(digest) {
      database.run('UPDATE uploads SET isThere = 1 WHERE digest = ?', digest)
    },

    uploadAgain({ operationId }) {
      database.run('UPDATE uploads SET isThere = 0 WHERE operationId = ?', operationId)
    },

    get next() {
      const { seen, after, since, opened } = progress()
      const request = { storeId, ...(seen && { seen }) }
      const [first] = opened
      if (first) return { ...request, ...first, since: 0 }
      return { ...request, after, since }
    },

    vectors(page) {
      const lacking = page.items
        .filter(({ id, isShared }) => isShared && !hasSharedDocument(file, id))
        .map(({ id }) => id)
      const vectors = [...page.documents, ...lacking].map((id) => {
        const vector = documentVector(file, id)
        return [id, vector ? Buffer.from(vector).toString('base64') : null] as const
      })
      const anew = database
        .all<{ itemId: string }>('SELECT itemId FROM documents WHERE changed = -1')
        .map(({ itemId }) => [itemId, null] as const)
      return Object.fromEntries([...vectors, ...anew])
    },

    takeIn(request, page, documents) {
      announcing(() => {
        const arrivals = new Arrivals(file)
        new PageTaking(file, arrivals).take(page, documents)
        const before = progress()
        const after = progressAfter(before, request, page)
        if (page.me) keepPeople(file, [page.me])
        if (page.isLast && request.policyId === undefined) {
          if (before.startsOver) dropUntold(file, arrivals)
          dropUnreadable(file, arrivals, page.policies, viewer())
        }
        keepProgress(after)
        arrivals.finish()
      })
    },

    settle() {
      announcing(() => settle(file, viewer()))
      return database.get('SELECT 1 FROM documents WHERE changed = -1') === undefined
    },

    startOver(epoch) {
      database.write(() => {
        database.run('UPDATE pending SET answer = NULL, isOver = 0')
        database.run('UPDATE uploads SET isThere = 0')
        database.run('UPDATE items SET changed = -1 WHERE erased = 0')
        database.run('UPDATE confirmed SET isUntold = 1')
        const { isFilled, policies } = progress()
        const seen = { epoch, sequence: 0, operationId: '' }
        keepProgress({ ...BEGINNING, seen, isFilled, policies, startsOver: true })
      })
    },

    forgetSent(before) {
      database.write(() => {
        const old = 'SELECT operationId FROM pending WHERE isOver = 1 AND savedAt < ?'
        const time = before.toISOString()
        database.run(`DELETE FROM uploads WHERE operationId IN (${old})`, time)
        database.run('DELETE FROM pending WHERE isOver = 1 AND savedAt < ?', time)
      })
    },

    get pending() {
      const sql = 'SELECT count(*) AS count FROM pending WHERE isOver = 0 AND answer IS NULL'
      return database.get<{ count: number }>(sql)?.count ?? 0
    },

    pendingItems: (limit) =>
      database.all<{ id: string; title: string }>(
        `SELECT item.value AS id, coalesce(items.title, '') AS title
          FROM pending, json_each(pending.items) AS item LEFT JOIN items ON items.id = item.value
          WHERE isOver = 0 AND answer IS NULL GROUP BY item.value ORDER BY min(place) LIMIT ?`,
        limit,
      ),

    get attention() {
      return attentionIn(file)
    },

    retry(itemId, commitId) {
      const refused = refusedCommits(file, itemId, commitId)
      if (!refused) return true
      try {
        announcing(() => {
          const arrivals = new Arrivals(file)
          makeRoom(file, refused.commits)
          for (const commit of refused.commits) {
            const changed = tryAgain(file, arrivals, viewer(), commit)
            keepPending(file, commit, changed, file.services.clock().toISOString())
          }
          forgetRefused(file, refused.commits)
          arrivals.finish()
        })
        return true
      } catch (failure) {
        if (failure instanceof ContentRefusal) return false
        throw failure
      }
    },

    giveUp(itemId, commitId) {
      database.write(() => {
        const refused = refusedCommits(file, itemId, commitId)
        if (!refused) return
        forgetRefused(file, refused.commits)
        for (const { operationId } of refused.commits) {
          database.run('DELETE FROM uploads WHERE operationId = ?', operationId)
        }
      })
    },

    both(itemId, commitId) {
      const refused = refusedCommits(file, itemId, commitId)
      return refused && { ...refused, current: itemHere(file, itemId) }
    },

    allUnsent: () => [...unanswered()].map(commitOf),

    digestOf: (versionId) =>
      database.get<{ digest: string }>('SELECT digest FROM versions WHERE id = ?', versionId)
        ?.digest,

    clear() {
      // The file stays: other processes may have it open.
      database.write(() => {
        new Arrivals(file).clear()
        database.run(`DELETE FROM meta WHERE key = 'progress'`)
      })
      database.exec('VACUUM; PRAGMA wal_checkpoint(TRUNCATE)')
    },
  }
}

function progressAfter(before: Progress, request: SyncLogRequest, page: SyncPage): Progress {
  const { policyId } = request
  if (policyId !== undefined) {
    const rest = before.opened.filter((opened) => opened.policyId !== policyId)
    const opened = page.isLast ? rest : [{ policyId, after: page.next }, ...rest]
    return { ...before, opened }
  }
  const { seen, next: after, isLast, policies } = page
  if (!isLast) return { ...before, seen, after }
  const known = new Set(before.policies)
  const isNew = before.isFilled && before.policies !== 'all' && policies !== 'all'
  const opened = (isNew ? policies : [])
    .filter((id) => !known.has(id))
    .map((id) => ({ policyId: id, after: START }))
  return { seen, after, since: after.changed, isFilled: true, policies, opened }
}

/** Writes one page of the origin's log down. */
class PageTaking {
  /** What shared documents say that changed. */
  readonly #texts = new Map<string, string>()

  constructor(
    readonly file: StoreFile,
    readonly arrivals: Arrivals,
  ) {}

  take(page: SyncPage, documents: SyncDocuments): void {
    const { database } = this.file
    const kinds = new Map(page.items.map(({ id, kind }) => [id, kind as ContentKind]))
    for (const [id, change] of Object.entries(documents)) this.#merge(id, change, kinds.get(id))
    for (const item of page.items) {
      if (this.#confirm(item.id, item)) continue
      this.arrivals.write(withText(this.file, item, this.#texts.get(item.id)))
    }
    for (const id of page.gone) if (!this.#confirm(id, undefined)) this.arrivals.remove(id)
    for (const version of page.versions) this.#keepVersion(version)
    for (const [id, text] of this.#texts) this.#keepText(id, text)
    database.run('UPDATE documents SET changed = 0 WHERE changed = -1')
  }

  /** An item that changed here too is only put in its place once all has been read. */
  #confirm(id: string, item: SyncItem | undefined): boolean {
    const sql = 'UPDATE confirmed SET item = ?, isUntold = 0 WHERE id = ?'
    return this.file.database.run(sql, item ? JSON.stringify(item) : null, id) > 0
  }

  #merge(id: string, change: string, told: ContentKind | undefined): void {
    const { database, storeId } = this.file
    const kind = told ?? findNode(database, storeId, id)?.node.kind
    if (!kind) return
    if (database.get('SELECT 1 FROM documents WHERE itemId = ? AND changed = -1', id)) {
      eraseSharedDocument(this.file, id)
    }
    this.#texts.set(id, takeInDocument(this.file, { id, kind }, Buffer.from(change, 'base64')))
  }

  #keepVersion({ id, itemId, number, changed, digest, mediaType, size, createdAt }: SyncVersion) {
    const { database } = this.file
    // Versions that only this copy has are counted anew.
    database.run(
      `UPDATE versions SET number = 1 + (SELECT max(number) FROM versions WHERE itemId = ?)
        WHERE itemId = ? AND number = ? AND changed = 0 AND id <> ?`,
      itemId,
      itemId,
      number,
      id,
    )
    database.run(
      `DELETE FROM versions WHERE itemId = ?
        AND ((number = ? AND id <> ?) OR (id = ? AND digest <> ?))`,
      itemId,
      number,
      id,
      id,
      digest,
    )
    database.run(
      `INSERT INTO versions (id, itemId, number, digest, mediaType, size, createdAt, changed)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?)
        ON CONFLICT (id) DO UPDATE SET number = excluded.number, changed = excluded.changed`,
      id,
      itemId,
      number,
      digest,
      mediaType,
      size,
      createdAt,
      changed,
    )
  }

  /** A text that people write together is in its document, wherever else it is kept. */
  #keepText(id: string, text: string): void {
    const item = itemHere(this.file, id)
    if (!item) return
    if (isOneOf(RICH_KINDS, item.kind)) {
      this.arrivals.write(withText(this.file, item, text))
      return
    }
    const bytes = Buffer.from(text)
    const version = this.file.database.get<{ id: string }>(
      'SELECT id FROM versions WHERE itemId = ? AND digest = ? ORDER BY number DESC',
      id,
      digestOf(bytes),
    )
    if (version && !versionBytes(this.file, version.id)) keepTyped(this.file, version.id, bytes)
  }
}

/** The item with what its shared document says here, which may be more than the origin knows. */
function withText(file: StoreFile, item: SyncItem, told?: string): SyncItem {
  const { isShared, ...whole } = item
  if (!isOneOf(RICH_KINDS, item.kind)) return whole
  if (!isShared && told === undefined && !hasSharedDocument(file, item.id)) return item
  const field = textField(item.kind)
  const present = told === undefined ? itemHere(file, item.id)?.fields[field] : undefined
  const editorState = told ?? documentText(file, { id: item.id, kind: item.kind })
  const text = present ?? (editorState !== undefined && { version: 1, editorState })
  return { ...whole, fields: { ...item.fields, ...(text && { [field]: text }) } }
}

/** After the last page: what the origin has, and on it what it does not have yet. */
function settle(file: StoreFile, viewer: Viewer): void {
  const { database } = file
  const arrivals = new Arrivals(file)
  const rows = database.all<PendingRow>('SELECT * FROM pending WHERE isOver = 0 ORDER BY place')
  const yours = new Map<string, SyncItem | undefined>()
  const refused: Refused[] = []
  for (const row of rows) {
    const result = JSON.parse(row.answer ?? 'null') as SyncResult | null
    if (!result || !('refused' in result)) continue
    const commit = JSON.parse(row.sent) as SyncCommit
    refused.push({ commit, problem: result.refused.problem })
    for (const id of idsIn(commit)) yours.set(id, itemHere(file, id))
  }

  putBack(file, arrivals)
  for (const one of refused) {
    refuse(file, one, (id) => yours.get(id))
    readAnew(file, one.commit)
  }
  database.run('UPDATE pending SET isOver = 1 WHERE isOver = 0 AND answer IS NOT NULL')

  for (const row of rows) {
    if (row.answer !== null) continue
    const commit = JSON.parse(row.sent) as SyncCommit
    const present = new Map(idsIn(commit).map((id) => [id, arrivals.note(id).item]))
    const problem = problemOf(file, () => tryAgain(file, arrivals, viewer, commit))
    if (problem) refuse(file, { commit, problem }, (id) => present.get(id))
  }
  arrivals.finish()
}

function idsIn(commit: SyncCommit): string[] {
  return isPurge(commit) ? [commit.purge] : commit.commands.map(({ id }) => id)
}

function refuse(
  file: StoreFile,
  refused: Refused,
  yours: (id: string) => SyncItem | undefined,
): void {
  keepRefused(file, refused, yours)
  file.database.run('DELETE FROM pending WHERE operationId = ?', refused.commit.operationId)
}

const WRITES_TEXT = ['update-document', 'set-page', 'set-overview', 'replace-file'] as const

/** What the origin refused to write into a document is in it here, and only goes with all of it. */
function readAnew({ database }: StoreFile, commit: SyncCommit): void {
  const commands = isPurge(commit) ? [] : commit.commands
  for (const { id } of commands.filter(({ type }) => isOneOf(WRITES_TEXT, type))) {
    const sql = `UPDATE documents SET changed = -1
      WHERE itemId = ? AND EXISTS (SELECT 1 FROM items WHERE id = itemId AND erased = 0)`
    database.run(sql, id)
  }
}

/** Puts the items that changed here back to how the origin has them. */
function putBack(file: StoreFile, arrivals: Arrivals): void {
  const { database } = file
  const kept = database.all<{ id: string; item: string | null }>('SELECT id, item FROM confirmed')
  for (const { id, item } of kept) {
    const confirmed = item === null ? undefined : (JSON.parse(item) as SyncItem)
    if (!confirmed) {
      arrivals.remove(id)
      continue
    }
    if (confirmed.kind === 'file') {
      database.run('DELETE FROM versions WHERE itemId = ? AND changed = 0', id)
    }
    arrivals.write(withText(file, confirmed))
  }
  database.run('DELETE FROM confirmed')
}

function problemOf(file: StoreFile, work: () => unknown): SyncProblem | undefined {
  const { database } = file
  database.exec('SAVEPOINT change')
  try {
    work()
    database.exec('RELEASE change')
    return undefined
  } catch (failure) {
    if (!(failure instanceof ContentRefusal)) throw failure
    database.exec('ROLLBACK TO change; RELEASE change')
    return failure.problem
  }
}

/** Does a change once more on what is here by now; answers which items it changed. */
function tryAgain(
  file: StoreFile,
  arrivals: Arrivals,
  viewer: Viewer,
  commit: SyncCommit,
): string[] {
  if (isPurge(commit)) {
    arrivals.note(commit.purge)
    eraseFromTrash({ file, access: new Access(file, viewer) }, commit.purge)
    return [commit.purge]
  }
  const { operationId, by, sync, documents, declared } = commit
  const again = { documents, declared, refusesGaps: false }
  const context = { operationId, viewer, by, sync, at: new Date(commit.at), again }
  const ids: string[] = []
  commitAgain(
    file,
    context,
    (transaction) => runAgain(transaction, commit),
    (changed) => {
      for (const { node } of changed) {
        ids.push(node.id)
        arrivals.note(node.id)
      }
      keepConfirmed(file, ids)
    },
  )
  return ids
}

/** An item that the origin never took is made anew: the empty row that told windows of it has to go. */
function makeRoom({ database }: StoreFile, commits: readonly SyncCommit[]): void {
  const made = commits
    .flatMap((commit) => (isPurge(commit) ? [] : (commit as SyncChange).commands))
    .filter(({ type }) => makesItem(type))
  for (const { id } of made) database.run('DELETE FROM items WHERE id = ? AND erased = 1', id)
}

/** What a store that starts over did not tell of is not in it any more. */
function dropUntold(file: StoreFile, arrivals: Arrivals): void {
  const { database, storeId } = file
  database.run('UPDATE confirmed SET item = NULL, isUntold = 0 WHERE isUntold = 1')
  const untold = findNodes(
    database,
    storeId,
    'WHERE changed < 0 AND erased = 0 AND id NOT IN (SELECT id FROM confirmed)',
  )
  for (const { node } of untold) arrivals.remove(node.id)
}

/** What lies under policies that the person may no longer read. */
function dropUnreadable(
  file: StoreFile,
  arrivals: Arrivals,
  policies: readonly string[] | 'all',
  viewer: Viewer,
): void {
  if (policies === 'all') return
  const { database, storeId } = file
  const readable = JSON.stringify(policies)
  const hidden = `policyId NOT IN (SELECT value FROM json_each(?))`
  const reading = { file, access: new Access(file, viewer) }
  for (const { node } of findNodes(database, storeId, `WHERE erased = 0 AND ${hidden}`, readable)) {
    if (isCarried(reading, node)) continue
    const known = database.run('UPDATE confirmed SET item = NULL WHERE id = ?', node.id)
    if (known === 0) arrivals.remove(node.id)
  }
}
