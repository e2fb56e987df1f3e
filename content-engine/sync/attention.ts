/** Changes of this device that the origin refused, each kept with the item that it was meant for. */

import { jsonObject } from '@zarvo/basics/json'
import { commandsOf, type SyncCommit, type SyncItem } from '@zarvo/contracts/cloud/sync'
import type { SyncAttention, SyncProblem } from '@zarvo/contracts/daemon/account'
import type { StoreFile } from '../store/file.ts'

export interface Refused {
  commit: SyncCommit
  problem: SyncProblem
  /** 1 when the origin had the change before a backup replaced that. */
  isAgain: number
}

interface Entry {
  itemId: string
  commitId: string
  problem: SyncProblem
  title: string
  item: string | null
  commits: string
}

/** The items that a change was about. */
export function idsOf(commit: SyncCommit): string[] {
  if ('purge' in commit) return [commit.purge]
  return [...new Set(commandsOf(commit).map(({ id }) => id))]
}

/**
 * Many changes of one item, as when somebody typed in it, are one entry under the first of them. Those
 * that were refused together are kept at once: an hour of typing is thousands, and each time the whole
 * entry is written anew. `yours` gives an item as the person had left it.
 */
export function keepRefused(
  { database }: StoreFile,
  refused: readonly Refused[],
  yours: (id: string) => SyncItem | undefined,
): void {
  const byItem = new Map<string, { first: Refused; own: SyncCommit[] }>()
  for (const first of refused) {
    const { commit } = first
    for (const id of idsOf(commit)) {
      const known = byItem.get(id)
      if (known) known.own.push(commit)
      else byItem.set(id, { first, own: [commit] })
    }
  }
  for (const [id, { first, own }] of byItem) {
    const known = database.get<Entry>('SELECT * FROM attention WHERE itemId = ?', id)
    const commits = known ? (JSON.parse(known.commits) as SyncCommit[]) : []
    const item = yours(id)
    database.run(
      `INSERT INTO attention (itemId, commitId, problem, title, item, commits, isAgain)
        VALUES (?, ?, ?, ?, ?, ?, ?)
        ON CONFLICT DO UPDATE SET title = excluded.title, commits = excluded.commits`,
      id,
      known?.commitId ?? first.commit.operationId,
      known?.problem ?? first.problem,
      known?.title || item?.title || '',
      known?.item ?? (item ? JSON.stringify(item) : null),
      JSON.stringify([...commits, ...own]),
      first.isAgain,
    )
  }
}

export function attentionIn({ database }: StoreFile): SyncAttention[] {
  return database
    .all<Entry>('SELECT * FROM attention ORDER BY rowid')
    .map(({ itemId, commitId, title, problem }) => ({
      id: itemId,
      commitId,
      title,
      problem,
      from: 'this-device' as const,
    }))
}

/** What waits for the person under one item; nothing when it no longer does. */
export function refusedCommits(
  { database }: StoreFile,
  itemId: string,
  commitId: string,
): { commits: SyncCommit[]; item: SyncItem | undefined } | undefined {
  const entry = database.get<Entry>(
    'SELECT * FROM attention WHERE itemId = ? AND commitId = ?',
    itemId,
    commitId,
  )
  if (!entry) return undefined
  const item: unknown = JSON.parse(entry.item ?? 'null')
  return {
    commits: JSON.parse(entry.commits) as SyncCommit[],
    item: jsonObject(item) ? (item as unknown as SyncItem) : undefined,
  }
}

/** Forgets refused changes, under every item that they were about. */
export function forgetRefused({ database }: StoreFile, gone: readonly SyncCommit[]): void {
  const ids = new Set(gone.map(({ operationId }) => operationId))
  for (const entry of database.all<Entry>('SELECT * FROM attention')) {
    const commits = JSON.parse(entry.commits) as SyncCommit[]
    const rest = commits.filter(({ operationId }) => !ids.has(operationId))
    if (rest.length === commits.length) continue
    const key = [entry.itemId, entry.commitId]
    if (rest.length === 0) {
      database.run('DELETE FROM attention WHERE itemId = ? AND commitId = ?', ...key)
    } else {
      database.run(
        'UPDATE attention SET commits = ? WHERE itemId = ? AND commitId = ?',
        JSON.stringify(rest),
        ...key,
      )
    }
  }
}
