/**
 * What devices ask for their copies of stores. Bodies and answers are JSON that is packed, but for the
 * bytes of files; each store says by itself what the account may read and do in it.
 */

import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { digestOf } from '@zarvo/basics/node/digest'
import { fieldsOf } from '@zarvo/basics/json'
import { parseStoreSearchQuery, type StoreSearchInput } from '@zarvo/contracts/cloud/search'
import {
  isDigest,
  OTHER_RUN,
  parseSyncAppend,
  parseSyncDocumentsRequest,
  parseSyncLogRequest,
  SYNC_ROUTES,
  type SyncAppended,
  type SyncSeen,
} from '@zarvo/contracts/cloud/sync'
import { SYNC_LIMITS } from '@zarvo/contracts/cloud/sync-limits'
import { type Bytes, ContentRefusal, type Store, type Viewer } from '@zarvo/content-engine'
import { onDevice } from '../accounts/sessions.ts'
import { CallRefusal } from '../base/refusal.ts'
import type { Records } from '../base/records.ts'
import type { CloudStores } from '../stores/index.ts'
import type { Identify } from './callers.ts'
import { type Answer, type LargeExchange, parseBody, type Routes } from './web-server.ts'

interface Services {
  records: Records
  stores: CloudStores
  /**
   * `startCloud` gives either one shared holder for every id or one opened in a folder named by
   * the id, so the id has to belong to a store that was found first.
   */
  bytes: (storeId: string) => Bytes
  identify: Identify
}

/** Room for the names of fields and for what base64 adds. */
const BODY_BYTES = 2 * SYNC_LIMITS.appendBytes + SYNC_LIMITS.blobBytes

/**
 * Packs on Node's thread pool, so a large answer doesn't hold up other requests.
 */
const pack = promisify(gzip)

/**
 * Gives a single route for all paths below `/sync/`. It is a large one, so that `answer` learns
 * who asks before it takes in a body.
 */
export function syncRoutes({ records, stores, bytes, identify }: Services): Routes {
  type Ask = (
    body: unknown,
    storeOf: (storeId: string) => Promise<Store>,
    viewer: Viewer,
  ) => Promise<unknown>

  // Keyed by the full path. An ask gives either what is to be packed as JSON or an `OtherRun`,
  // which `answer` turns into a 409.
  const asks: Record<string, Ask> = {
    async [SYNC_ROUTES.append](body, storeOf, viewer) {
      const { storeId, seen, commits } = checked(parseSyncAppend, body)
      const store = await storeOf(storeId)
      // Checked before anything is unpacked or appended, so commits of a device that followed
      // another run leave this store as it is.
      const otherRun = otherRunOf(store, seen)
      if (otherRun) return otherRun
      // Bytes are looked up only after `storeOf` has found the store for this account.
      const unpacked = commits.map((commit) => unpackedCommit(commit, bytes(storeId)))
      return { results: store.origin.append(unpacked, viewer) } satisfies SyncAppended
    },
    async [SYNC_ROUTES.log](body, storeOf, viewer) {
      const request = checked(parseSyncLogRequest, body)
      const store = await storeOf(request.storeId)
      // An `OtherRun` takes the place of the log: entries of this run would not continue what the
      // device has.
      return otherRunOf(store, request.seen) ?? store.origin.log(request, viewer)
    },
    async [SYNC_ROUTES.documents](body, storeOf, viewer) {
      const { storeId, vectors } = checked(parseSyncDocumentsRequest, body)
      return (await storeOf(storeId)).origin.documents(vectors, viewer)
    },
    async [SYNC_ROUTES.search](body, storeOf, viewer) {
      // The id names the store and is no part of the query. The query is parsed first, so one that
      // can't be searched for opens no store.
      const { storeId, ...query } = fieldsOf(body)
      const found = parseStoreSearchQuery(query as StoreSearchInput)
      if (!found) throw new CallRefusal('This can’t be searched for.')
      return { hits: (await storeOf(String(storeId))).search(found, viewer) }
    },
  }

  async function answer(exchange: LargeExchange): Promise<Answer> {
    const { method, url, headers } = exchange
    const { accountId, deviceId } = onDevice(await identify(headers))
    const viewer = { accountId, deviceId }
    // Both the asks and the paths of bytes get their store here, always for the account that was
    // identified and never for one named in the body.
    const storeOf = async (storeId: string) => {
      const store = await records.turn(() => stores.storeFor(accountId, storeId))
      if (!store) throw new CallRefusal('This content isn’t on this device any more.', 404)
      return store
    }
    const ask = asks[url.pathname]
    if (method === 'POST' && ask) {
      // The limit holds twice, for the bytes as sent and for what they unpack to.
      const body = parseBody((await exchange.read(BODY_BYTES)).toString('utf8'))
      const found = await ask(body, storeOf, viewer).catch(refuse)
      // This has to come before packing, or the device would get the epoch as an ordinary answer
      // with status 200.
      if (found instanceof OtherRun) {
        return { status: 409, json: { code: OTHER_RUN, epoch: found.epoch } }
      }
      // Level 1 favours speed over size. The answer is packed whatever the request says it
      // accepts.
      return {
        bytes: await pack(JSON.stringify(found), { level: 1 }),
        headers: { 'content-type': 'application/json', 'content-encoding': 'gzip' },
      }
    }
    // For `/sync/bytes/s1/abc` this gives `s1` and `abc`, and `isDigest` then judges the second. A
    // path that doesn't match leaves both undefined and ends in the 404, as does a GET for one of
    // the asks.
    const [, storeId, digest] = /^\/sync\/bytes\/([^/]+)\/([^/]+)$/.exec(url.pathname) ?? []
    if (storeId === undefined || !isDigest(digest)) {
      throw new CallRefusal('There is nothing here.', 404)
    }
    const store = await storeOf(storeId)
    if (method === 'PUT') {
      const sent = await exchange.read(SYNC_LIMITS.blobBytes)
      // The digest is taken from the unpacked bytes. Since they are stored under it, a name can't
      // come to stand for other content, and sending the same file again brings the same bytes.
      if (digestOf(sent) !== digest) throw new CallRefusal('These bytes were damaged on their way.')
      bytes(storeId).put(digest, sent)
      return { json: {} }
    }
    // Reading goes through the store with the viewer, not straight to `bytes`, so the store can
    // decide what this account may have.
    const found = method === 'GET' ? store.origin.bytes(digest, viewer) : undefined
    if (!found) throw new CallRefusal('The cloud doesn’t have this file yet.', 404, 'not-in-cloud')
    return { bytes: found, headers: { 'content-type': 'application/octet-stream' } }
  }

  return { '/sync/': { large: answer } }
}

/** The answer to a device that followed another feed than the store has by now. */
class OtherRun {
  constructor(readonly epoch: string) {}
}

/**
 * A device that names no run it has seen is not held to one, so it gets undefined here and the ask
 * goes on.
 */
function otherRunOf({ origin }: Store, seen: SyncSeen | undefined): OtherRun | undefined {
  const epoch = seen && origin.otherRun(seen)
  return epoch === undefined ? undefined : new OtherRun(epoch)
}

/** What the engine refuses is no fault of ours. */
function refuse(failure: unknown): never {
  // Left as it is, a `ContentRefusal` would be logged as a fault and answered with 503. Other
  // failures, such as the 404 of `storeOf`, pass unchanged.
  throw failure instanceof ContentRefusal ? new CallRefusal(failure.message) : failure
}

/** A large change was sent before as bytes of its own. */
function unpackedCommit(commit: unknown, bytes: Bytes): unknown {
  // A commit such as `{ packed: digest }` is replaced by the JSON stored under that digest, which
  // therefore has to be put before the append. Where no bytes are found, the commit goes on as it
  // came and the engine judges it.
  const { packed } = fieldsOf(commit)
  const sent = isDigest(packed) ? bytes.get(packed) : undefined
  return sent ? parseBody(Buffer.from(sent).toString('utf8')) : commit
}

/**
 * Parsers throw plain errors, which would end as a 503. As a `CallRefusal` their message reaches
 * the device, so it should be fit to be read there.
 */
function checked<Value>(check: (value: unknown) => Value, value: unknown): Value {
  try {
    return check(value)
  } catch (failure) {
    throw failure instanceof Error ? new CallRefusal(failure.message) : failure
  }
}
