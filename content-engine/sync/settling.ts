/**
 * After the last page of its origin, a copy is what the origin has, and on it what the origin does not
 * have yet.
 */

import { isOneOf } from '@zarvo/basics/values'
import { makesItem } from '@zarvo/content-domain/commands'
import {
  commandsOf,
  type SyncCommit,
  type SyncItem,
  type SyncResult,
} from '@zarvo/contracts/cloud/sync'
import { Access } from '../access.ts'
import { commitAgain } from '../apply/commit.ts'
import { eraseFromTrash } from '../queries/trash.ts'
import type { StoreFile } from '../store/file.ts'
import type { Viewer } from '../surface.ts'
import { runAgain } from './again.ts'
import { Arrivals } from './arrivals.ts'
import { forgetRefused, keepRefused, type Refused, refusedCommits } from './attention.ts'
import { keepConfirmed } from './confirmed.ts'
import { keepPending, type PendingRow } from './pending.ts'
import { refusalOf } from './refusal-of.ts'
import { withText } from './taking-in.ts'

/** `hasNews` tells whether the origin told of anything since the last time. */
export function settle(file: StoreFile, viewer: Viewer, hasNews: boolean): void {
  const { database } = file
  const arrivals = new Arrivals(file)
  const rows = database.all<PendingRow>('SELECT * FROM pending WHERE isOver = 0 ORDER BY place')
  const refused: Refused[] = []
  for (const row of rows) {
    const result = JSON.parse(row.answer ?? 'null') as SyncResult | null
    if (!result || !('refused' in result)) continue
    const commit = JSON.parse(row.sent) as SyncCommit
    refused.push({ commit, problem: result.refused.problem, isAgain: row.isAgain })
  }

  putBack(file, arrivals)
  for (const { commit } of refused) readAnew(file, commit)
  database.run('UPDATE pending SET isOver = 1 WHERE isOver = 0 AND answer IS NOT NULL')

  for (const row of rows) {
    if (row.answer !== null) continue
    const commit = JSON.parse(row.sent) as SyncCommit
    const problem = refusalOf(file, () => tryAgain(file, arrivals, viewer, commit))?.problem
    if (!problem) continue
    refused.push({ commit, problem, isAgain: row.isAgain })
    readAnew(file, commit)
  }
  keepRefused(file, refused, (id) => arrivals.note(id).item)
  for (const { commit } of refused) {
    database.run('DELETE FROM pending WHERE operationId = ?', commit.operationId)
  }
  if (hasNews) tryLostAgain(file, arrivals, viewer)
  arrivals.finish()
}

const WRITES_TEXT = ['update-document', 'set-page', 'set-overview', 'replace-file'] as const

/** What the origin refused to write into a document is in it here, and only goes with all of it. */
function readAnew({ database }: StoreFile, commit: SyncCommit): void {
  const commands = commandsOf(commit).filter(({ type }) => isOneOf(WRITES_TEXT, type))
  for (const { id } of commands) {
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

/** Does a change once more on what is here by now; answers which items it changed. */
export function tryAgain(
  file: StoreFile,
  arrivals: Arrivals,
  viewer: Viewer,
  commit: SyncCommit,
): string[] {
  if ('purge' in commit) {
    arrivals.note(commit.purge)
    eraseFromTrash({ file, access: new Access(file, viewer) }, commit.purge)
    return [commit.purge]
  }
  // It shows once the origin has it.
  if ('joins' in commit) return []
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

/** Does refused changes once more, and notes them to be sent. */
export function retryRefused(
  file: StoreFile,
  arrivals: Arrivals,
  viewer: Viewer,
  commits: readonly SyncCommit[],
): void {
  makeRoom(arrivals, commits)
  for (const commit of commits) {
    const changed = tryAgain(file, arrivals, viewer, commit)
    keepPending(file, commit, changed, file.services.clock().toISOString())
  }
  forgetRefused(file, commits)
}

/**
 * When a backup has replaced the origin, all devices send again what it lost. Changes may come before
 * those that they stand on, and fit once the others have come.
 */
function tryLostAgain(file: StoreFile, arrivals: Arrivals, viewer: Viewer): void {
  const lost = file.database.all<{ itemId: string; commitId: string }>(
    'SELECT itemId, commitId FROM attention WHERE isAgain = 1 ORDER BY rowid',
  )
  for (const { itemId, commitId } of lost) {
    const refused = refusedCommits(file, itemId, commitId)
    if (refused) refusalOf(file, () => retryRefused(file, arrivals, viewer, refused.commits))
  }
}

/** An item that the origin never took is made anew: the empty row that told windows of it has to go. */
function makeRoom(arrivals: Arrivals, commits: readonly SyncCommit[]): void {
  const made = commits.flatMap(commandsOf).filter(({ type }) => makesItem(type))
  for (const { id } of made) {
    arrivals.note(id)
    arrivals.file.database.run('DELETE FROM items WHERE id = ? AND erased = 1', id)
  }
}
