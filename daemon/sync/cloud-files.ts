/** Files whose bytes this device may not have: the cloud finds them by their text, and gives them. */

import { digestOf } from '@zarvo/basics/node/digest'
import type { StoreSearchHit } from '@zarvo/contracts/cloud/search'
import type { SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { ContentBytes, Store } from '@zarvo/content-engine'
import { within } from '../base/within.ts'
import { type Link, LinkFailure } from './link.ts'
import type { ContentAnswer } from './questions.ts'

/** What a search waits for the cloud, in milliseconds. */
const SEARCH_PATIENCE = 400

/** Adds to what was found here the files that the cloud finds before the person would wait. */
export async function searchAlsoThere(
  link: Link,
  { storeId, text, kinds, limit, workId }: SyncCommand,
  answer: ContentAnswer,
): Promise<ContentAnswer> {
  const { searched } = answer
  const hasFiles = Array.isArray(kinds) && kinds.includes('file') && Boolean(text)
  if (!hasFiles || typeof searched !== 'object') return answer
  const query = {
    storeId: String(storeId),
    text: String(text),
    kinds: 'file',
    limit: String(limit),
    ...(workId !== undefined && { workId: String(workId) }),
  }
  const known = new Set(searched.hits.map(({ id }) => id))
  let more: StoreSearchHit[] = []
  const search = link.search(query).then(({ hits }) => {
    more = hits.filter(({ id }) => !known.has(id))
  })
  await within(
    SEARCH_PATIENCE,
    search.catch(() => undefined),
  )
  return { searched: { hits: [...searched.hits, ...more].slice(0, Number(limit)) } }
}

/** Takes the bytes of a file's version from the cloud, unless they are here. */
export async function fetchFile(
  link: Link,
  versionId: string,
  copies: readonly Store[],
  held: ContentBytes,
): Promise<NonNullable<SyncStatus['fetched']>> {
  const store = copies.find(({ replica }) => replica.digestOf(versionId))
  const digest = store?.replica.digestOf(versionId)
  if (!store || digest === undefined) return { versionId, done: false, problem: 'not-in-cloud' }
  if (held.has(digest)) return { versionId, done: true }
  try {
    const bytes = await link.download(store.identity.storeId, digest)
    if (digestOf(bytes) !== digest) return { versionId, done: false, problem: 'damaged' }
    held.put(digest, bytes)
    store.replica.fetched(versionId)
    return { versionId, done: true }
  } catch (reason) {
    const isThere = !(reason instanceof LinkFailure && reason.status === 404)
    return { versionId, done: false, problem: isThere ? 'offline' : 'not-in-cloud' }
  }
}
