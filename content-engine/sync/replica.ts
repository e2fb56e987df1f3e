/**
 * A copy of a store that follows its origin. People work in it as in any store, whether the origin can
 * be reached or not. What they do is sent there in order; afterwards the copy reads what changed at the
 * origin, puts back how that has the items which it changed itself, and does once more what was saved
 * meanwhile. Shared documents are never put back: they merge.
 */

import type {
  SyncCommit,
  SyncLogRequest,
  SyncPage,
  SyncPlace,
  SyncSeen,
} from '@zarvo/contracts/cloud/sync'
import { documentVector, hasSharedDocument, savedState } from '../documents/index.ts'
import { keepPeople } from '../people.ts'
import { ContentRefusal } from '../refusal.ts'
import { endOfFeed } from '../store/feed.ts'
import { identityOf, type StoreFile } from '../store/file.ts'
import type { Replica, Viewer } from '../surface.ts'
import { Arrivals } from './arrivals.ts'
import { attentionIn, forgetRefused, refusedCommits } from './attention.ts'
import { keepConfirmed } from './confirmed.ts'
import { knowingly } from './deleted-folder.ts'
import { keepPending, type PendingRow } from './pending.ts'
import { IDS, itemHere, writeSyncItem } from './rows.ts'
import { retryRefused, settle } from './settling.ts'
import { dropUnreadable, dropUntold, isOutdated, PageTaking } from './taking-in.ts'

/** How far the copy has read its origin's feed. */
interface Progress {
  /**
   * Missing until a first page or startOver sets it. While it is missing, answers do not touch it
   * and requests go out without it.
   */
  seen?: SyncSeen
  after: SyncPlace
  /**
   * The `changed` of the place where the last full run ended. It stays the same through a run
   * while `after` moves on, and rises only with the last page.
   */
  since: number
  /** Whether it has read all once; before that it holds only a part. */
  isFilled: boolean
  /** The origin starts over, and whatever it does not tell of is gone. */
  startsOver?: true
  /** Under which the person could read at every page since the last run of them began. */
  policies: string[] | 'all'
  /** Policies that the person may read since, whose items lie before the place above. */
  opened: { policyId: string; after: SyncPlace }[]
}

const START: SyncPlace = { changed: 0, position: 0 }
/**
 * 'all' leaves any list unchanged in `both`, so the policies of the first page are taken as they
 * come and a first run opens none for being new.
 */
const BEGINNING: Progress = {
  after: START,
  since: 0,
  isFilled: false,
  policies: 'all',
  opened: [],
}

/** How a file is marked that a change needs and this device lost: the change then goes without it. */
const NOWHERE = 2

/**
 * The file holds all that has to outlast the process. Only `hasNews` lives in memory: takeIn
 * raises it and settle hands it on and lowers it.
 */
export function replicaOver(file: StoreFile): Replica {
  const { database, storeId } = file
  let hasNews = false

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
    // In any other store the account comes from the people table, where takeIn writes `page.me`.
    // Until such a page came, accountId may be undefined.
    const identity = identityOf(database)
    if (identity.kind === 'personal') return { accountId: identity.accountId }
    return { accountId: database.get<{ id: string }>('SELECT accountId AS id FROM people')?.id }
  }

  /** Windows hear of what came as they hear of any change. */
  function announcing(work: () => void) {
    // The feed's end is compared before and after, so work that adds nothing to the feed is not
    // announced. When the work throws, nothing is announced either.
    const before = endOfFeed(database)
    database.write(work)
    const sequence = endOfFeed(database)
    if (sequence > before) file.services.committed({ storeId, sequence })
  }

  const commitOf = ({ sent }: PendingRow) => JSON.parse(sent) as SyncCommit
  // A change waits only while a file of it has isThere = 0. One marked NOWHERE no longer holds it
  // back.
  const unanswered = () =>
    database.iterate<PendingRow & { isWaiting: number }>(
      `SELECT *, EXISTS (
          SELECT 1 FROM uploads WHERE operationId = pending.operationId AND isThere = 0
        ) AS isWaiting
        FROM pending WHERE isOver = 0 AND answer IS NULL ORDER BY place`,
    )

  return {
    get isFilled() {
      return progress().isFilled
    },

    get seen() {
      return progress().seen
    },

    // Answers the oldest changes that may go now. A change that waits for a file does not stop the
    // others, unless they name an item that is held with it.
    unsent(limit, bytes) {
      const commits: SyncCommit[] = []
      const held = new Set<string>()
      let size = 0
      for (const row of unanswered()) {
        // Holding spreads. If A waits and changes x, B names x and changes y, and C names only y,
        // then B is held for x and C for y, while a D that names neither still goes.
        if (row.isWaiting || (held.size > 0 && row.sent.match(IDS)?.some((id) => held.has(id)))) {
          const items = JSON.parse(row.items) as string[]
          // Whole items that join say nothing of what builds on them.
          if (items.length === 0) break
          for (const id of items) held.add(id)
          continue
        }
        size += row.sent.length
        // The first change goes even when it alone is over the size, or it would never leave. With
        // a size of 100 and changes of 60, 30 and 20, the sum reaches 110 at the third, so two go.
        if (commits.length === limit || (commits.length > 0 && size > bytes)) break
        commits.push(commitOf(row))
      }
      return commits
    },

    // Puts the full saved state of each document in place of what the change noted of it. Items
    // without a saved state are left out, and a commit without commands comes back as it was.
    withWholeDocuments(commit) {
      if (!('commands' in commit)) return commit
      const documents = Object.fromEntries(
        commit.commands.flatMap(({ id }) => {
          const state = savedState(file, id)
          return state ? [[id, Buffer.from(state).toString('base64')]] : []
        }),
      )
      return { ...commit, documents, isWhole: true }
    },

    // The rows stay, answered but not over, until settle reads the answers. From here on they no
    // longer count as unsent.
    answered(answers) {
      database.write(() => {
        const known = progress()
        let { seen } = known
        for (const { commit, result } of answers) {
          const sql = 'UPDATE pending SET answer = ? WHERE operationId = ?'
          database.run(sql, JSON.stringify(result), commit.operationId)
          // `seen` only moves forward: from 7, answers with 9 and then 8 leave it at 9.
          if (seen && 'sequence' in result && result.sequence > seen.sequence) {
            seen = { epoch: seen.epoch, ...result }
          }
        }
        keepProgress({ ...known, ...(seen && { seen }) })
      })
    },

    get lackingUpload() {
      return database.get<{ digest: string }>(
        `SELECT digest FROM uploads JOIN pending USING (operationId)
          WHERE isThere = 0 AND isOver = 0 AND answer IS NULL ORDER BY place LIMIT 1`,
      )?.digest
    },

    // Goes by digest, so one upload serves each change that needs the same bytes.
    uploaded(digest, isThere) {
      const state = isThere ? 1 : NOWHERE
      database.run('UPDATE uploads SET isThere = ? WHERE digest = ?', state, digest)
    },

    // Files marked NOWHERE keep that mark, so this device is not asked again for what it lost.
    uploadAgain({ operationId }) {
      const sql = 'UPDATE uploads SET isThere = 0 WHERE operationId = ? AND isThere = 1'
      database.run(sql, operationId)
    },

    get next() {
      const { seen, after, since, opened } = progress()
      const request = { storeId, ...(seen && { seen }) }
      // Opened policies are read before the feed goes on. They ask with since 0, because their
      // items may have changed long before the point that the copy has read to.
      const [first] = opened
      if (first) return { ...request, ...first, since: 0 }
      return { ...request, after, since }
    },

    vectors(page) {
      const lacking = page.items
        .filter(({ id, isShared }) => isShared && !hasSharedDocument(file, id))
        .map(({ id }) => id)
      // null tells that there is nothing here to build on. An outdated document counts as that
      // too, since PageTaking erases it before it takes in what comes.
      const vectors = [...page.documents, ...lacking].map((id) => {
        const vector = isOutdated(file, id) ? undefined : documentVector(file, id)
        return [id, vector ? Buffer.from(vector).toString('base64') : null] as const
      })
      return Object.fromEntries(vectors)
    },

    outdated: (limit) =>
      database
        .all<{ id: string }>(
          'SELECT itemId AS id FROM documents WHERE changed = -1 ORDER BY itemId LIMIT ?',
          limit,
        )
        .map(({ id }) => id),

    renew(ids, documents) {
      announcing(() => {
        const arrivals = new Arrivals(file)
        new PageTaking(file, arrivals).takeDocuments(documents)
        // Those that the person may no longer read stay away with their items.
        for (const id of ids) {
          // Without this, `outdated` would name them again and settle would go on answering false.
          database.run('UPDATE documents SET changed = 0 WHERE itemId = ? AND changed = -1', id)
        }
        arrivals.finish()
      })
    },

    takeIn(request, page, documents) {
      // Pages that bring only documents or versions do not count as news, so they do not make
      // settle try lost changes again.
      hasNews ||= page.items.length + page.gone.length > 0
      announcing(() => {
        const arrivals = new Arrivals(file)
        new PageTaking(file, arrivals).take(page, documents)
        // Read before keepProgress, as the last page of a run drops `startsOver` from what is
        // kept.
        const before = progress()
        const after = progressAfter(before, request, page)
        if (page.me) keepPeople(file, [page.me])
        // Only the end of the main feed shows what is missing. A page asked for under one policy
        // says nothing of the rest, and must not remove anything for being absent.
        if (page.isLast && request.policyId === undefined) {
          if (before.startsOver) dropUntold(file, arrivals)
          dropUnreadable(file, arrivals, page)
        }
        // Kept in the same write as the page's contents, so the place never runs ahead of what was
        // written down.
        keepProgress(after)
        arrivals.finish()
      })
    },

    // Answers whether no document has to be read whole any more. `hasNews` is lowered only after
    // the work, so it still stands if that throws.
    settle() {
      announcing(() => settle(file, viewer(), hasNews))
      hasNews = false
      return database.get('SELECT 1 FROM documents WHERE changed = -1') === undefined
    },

    // Marks all that is here as not told of, and all changes that are still kept as unsent.
    // Nothing is removed until the last page has come, when dropUntold takes what still bears the
    // mark.
    startOver(epoch) {
      database.write(() => {
        database.run('UPDATE items SET changed = -1 WHERE erased = 0')
        database.run('UPDATE confirmed SET isUntold = 1')
        // Takes the items of changes that are over as well, since those are sent again too.
        const sent = 'SELECT DISTINCT item.value AS id FROM pending, json_each(items) AS item'
        keepConfirmed(
          file,
          database.all<{ id: string }>(sent).map(({ id }) => id),
        )
        // Has to run before the answers are emptied, as they alone tell which changes the origin
        // once had.
        database.run('UPDATE pending SET isAgain = 1 WHERE answer IS NOT NULL')
        database.run('UPDATE pending SET answer = NULL, isOver = 0')
        // This clears NOWHERE too, so each file is looked for once more.
        database.run('UPDATE uploads SET isThere = 0')
        // What others wrote may have been refused since.
        database.run('UPDATE documents SET changed = -1')
        const { isFilled } = progress()
        // `isFilled` is carried over because the items stay readable here while the origin is read
        // anew.
        const seen = { epoch, sequence: 0, mark: '' }
        keepProgress({ ...BEGINNING, seen, isFilled, startsOver: true })
      })
    },

    // What is deleted here can no longer be sent again by startOver, so `before` bounds how old a
    // change may be and still be restored to the origin.
    forgetSent(before) {
      database.write(() => {
        const old = 'SELECT operationId FROM pending WHERE isOver = 1 AND savedAt < ?'
        const time = before.toISOString()
        // Uploads go first: the inner query finds them through the pending rows that the next line
        // deletes.
        database.run(`DELETE FROM uploads WHERE operationId IN (${old})`, time)
        database.run('DELETE FROM pending WHERE isOver = 1 AND savedAt < ?', time)
      })
    },

    get pending() {
      const sql = 'SELECT count(*) AS count FROM pending WHERE isOver = 0 AND answer IS NULL'
      return database.get<{ count: number }>(sql)?.count ?? 0
    },

    // An item with several changes is listed once, at the place of its oldest. Its title is empty
    // when the item is not here.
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

    // True also when nothing is refused any more. One refusal among the commits ends them all with
    // false, before retryRefused forgets any, while other failures are thrown on.
    retry(itemId, commitId) {
      const refused = refusedCommits(file, itemId, commitId)
      if (!refused) return true
      try {
        announcing(() => {
          const arrivals = new Arrivals(file)
          retryRefused(file, arrivals, viewer(), refused.commits.map(knowingly))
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
        // settle deleted the pending rows of refused changes but left their uploads, which a retry
        // still finds. When the change is given up, they have to go as well.
        for (const { operationId } of refused.commits) {
          database.run('DELETE FROM uploads WHERE operationId = ?', operationId)
        }
      })
    },

    both(itemId, commitId) {
      const refused = refusedCommits(file, itemId, commitId)
      return refused && { ...refused, current: itemHere(file, itemId) }
    },

    // Noted with no items, so pendingItems does not list them, and unsent stops at one that has to
    // wait. A commit whose operationId is already kept is passed over.
    send(commits) {
      database.write(() => {
        const savedAt = file.services.clock().toISOString()
        for (const commit of commits) keepPending(file, commit, [], savedAt)
      })
    },

    allUnsent: () => [...unanswered()].map(commitOf),

    digestOf: (versionId) =>
      database.get<{ digest: string }>('SELECT digest FROM versions WHERE id = ?', versionId)
        ?.digest,

    // Writes the item just as it stands, because writing it derives anew what depends on its file,
    // whose bytes are here by now.
    fetched(versionId) {
      database.write(() => {
        const version = database.get<{ itemId: string }>(
          'SELECT itemId FROM versions WHERE id = ?',
          versionId,
        )
        const item = version && itemHere(file, version.itemId)
        if (item) writeSyncItem(file, item)
      })
    },

    clear() {
      // The file stays: other processes may have it open.
      database.write(() => {
        new Arrivals(file).clear()
        database.run(`DELETE FROM meta WHERE key = 'progress'`)
      })
      // VACUUM cannot run inside a transaction, so it follows the write. It rebuilds the file
      // without the pages that the deleted rows left, and the checkpoint cuts the log to nothing.
      database.exec('VACUUM; PRAGMA wal_checkpoint(TRUNCATE)')
    },
  }
}

/**
 * Works out where to read on. A page under an opened policy changes only that policy's part, and
 * leaves the place in the main feed alone.
 */
function progressAfter(before: Progress, request: SyncLogRequest, page: SyncPage): Progress {
  const { policyId } = request
  const { seen, next: after, isLast, policies } = page
  if (policyId !== undefined) {
    const rest = before.opened.filter((opened) => opened.policyId !== policyId)
    const isOpen = policies === 'all' || policies.includes(policyId)
    // An unfinished policy goes back to the front with its new place, so `next` continues with it.
    if (isOpen) return { ...before, opened: isLast ? rest : [{ policyId, after }, ...rest] }
    // Taken out of `policies` too, so that a later run which ends with it readable opens it again
    // from the start.
    return { ...before, opened: rest, policies: both(before.policies, policies) }
  }
  // A page leaves out what may not be read just then, though it may be again by the last one.
  const steady = both(before.policies, policies)
  if (!isLast) return { ...before, seen, after, policies: steady }
  // Whatever is readable now but was not at every page may have been skipped. With [A, B] before,
  // a page with [A] and a last one with [A, B, C], steady is [A], so B and C are read from START.
  const opened = (policies === 'all' ? [] : policies)
    .filter((id) => steady !== 'all' && !steady.includes(id))
    .map((id) => ({ policyId: id, after: START }))
  // Built without `before`, which ends `startsOver`. A run that ends at changed 42 makes the next
  // one ask since 42.
  return { seen, after, since: after.changed, isFilled: true, policies, opened }
}

/**
 * What both allow, with 'all' as no limit: [a, b] and [b, c] give [b], while 'all' and [a] give
 * [a].
 */
function both(one: Progress['policies'], other: Progress['policies']): Progress['policies'] {
  if (one === 'all') return other
  return other === 'all' ? one : one.filter((id) => other.includes(id))
}
