/**
 * One round in which a copy of a store becomes equal with its origin: all that was done here is sent,
 * and then all that changed there is read. It may be cut at any point; the next one goes on from there.
 */

import type {
  SyncAppend,
  SyncAppended,
  SyncCommit,
  SyncDocuments,
  SyncDocumentsRequest,
  SyncLogRequest,
  SyncPage,
  SyncResult,
} from '@zarvo/contracts/cloud/sync'
import { SYNC_LIMITS } from '@zarvo/contracts/cloud/sync-limits'
import type { ContentBytes, Replica, Store } from '@zarvo/content-engine'

/** The way to the store's origin. Whatever fails here is tried again in the next round. */
export interface OriginLink {
  append(request: SyncAppend): Promise<SyncAppended>
  log(request: SyncLogRequest): Promise<SyncPage>
  documents(request: SyncDocumentsRequest): Promise<SyncDocuments>
  upload(storeId: string, digest: string, bytes: Uint8Array): Promise<void>
}

/** The origin's feed is not the one that the copy has followed so far. */
export class OtherRun extends Error {
  constructor(readonly epoch: string) {
    super('other run')
  }
}

/** How often a round may begin again before it is left to the next one. */
const MOST_TURNS = 4

/** `startsOver` hears before the copy lets go of what the origin may never have had from others. */
export async function runRound(
  { replica, identity: { storeId } }: Store,
  link: OriginLink,
  startsOver = () => {},
): Promise<void> {
  for (let turn = 0; turn < MOST_TURNS; turn += 1) {
    try {
      if (replica.isFilled && replica.seen) await sendAll(storeId, replica, link)
      await readAll(replica, link)
      if (replica.settle()) return
    } catch (failure) {
      if (!(failure instanceof OtherRun)) throw failure
      startsOver()
      replica.startOver(failure.epoch)
    }
  }
}

/**
 * Sends the files that changes wait for, beside the rounds: what people write does not wait behind their
 * photos. `sent` hears of each, whose change can go in the next round.
 */
export async function sendFiles(
  { replica, identity: { storeId } }: Store,
  link: OriginLink,
  bytes: ContentBytes,
  sent = () => {},
): Promise<void> {
  for (let digest = replica.lackingUpload; digest !== undefined; digest = replica.lackingUpload) {
    const file = bytes.get(digest)
    if (file) await link.upload(storeId, digest, file)
    replica.uploaded(digest, file !== undefined)
    sent()
  }
}

async function sendAll(storeId: string, replica: Replica, link: OriginLink): Promise<void> {
  /** What the origin could not take by itself. */
  const whole = new Set<string>()
  // Somebody may go on typing all the time, and still has to hear of the others.
  for (let left = replica.pending; left > 0;) {
    const commits = replica.unsent(SYNC_LIMITS.commitsPerAppend, SYNC_LIMITS.appendBytes)
    const { seen } = replica
    if (commits.length === 0 || !seen) return
    const sent = commits.map((commit) =>
      whole.has(commit.operationId) ? replica.withWholeDocuments(commit) : commit,
    )
    const { results } = await link.append({ storeId, seen, commits: sent })
    const answers: { commit: SyncCommit; result: SyncResult }[] = []
    results.forEach((result, place) => {
      const commit = commits[place]
      if (!commit) return
      if (lacksMore(result) && !whole.has(commit.operationId)) {
        whole.add(commit.operationId)
        replica.uploadAgain(commit)
      } else answers.push({ commit, result })
    })
    replica.answered(answers)
    left -= answers.length
    if (results.length === 0) return
  }
}

function lacksMore(result: SyncResult): boolean {
  return 'refused' in result && result.refused.problem === 'missing-document'
}

async function readAll(replica: Replica, link: OriginLink): Promise<void> {
  let isRead = false
  while (!isRead || replica.next.policyId !== undefined) {
    const request = replica.next
    const page = await link.log(request)
    const vectors = replica.vectors(page)
    const documents =
      Object.keys(vectors).length > 0
        ? await link.documents({ storeId: request.storeId, vectors })
        : {}
    replica.takeIn(request, page, documents)
    isRead ||= page.isLast && request.policyId === undefined
  }
  for (;;) {
    const ids = replica.outdated(SYNC_LIMITS.logCommits)
    if (ids.length === 0) return
    const vectors = Object.fromEntries(ids.map((id) => [id, null]))
    replica.renew(ids, await link.documents({ storeId: replica.next.storeId, vectors }))
  }
}
