/**
 * What windows ask of all the content of an account: searches, and lists over every Desk. Answering
 * may take long, so the host does it beside the thread that its terminals need.
 */

import { parseStoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { SyncStatus } from '@zarvo/contracts/daemon/account'
import type { JsonObject } from '@zarvo/contracts/daemon/content/identity'
import { parseContentRequest } from '@zarvo/contracts/daemon/content/request'
import { openAccount } from '../account/index.ts'
import type { Ground } from '../base/ground.ts'
import { checked, Refusal } from '../base/refusal.ts'
import { openStores } from '../stores/index.ts'

export type ContentAnswer = Pick<SyncStatus, 'searched' | 'queried'>

/** Answers the account's `search` and `query` commands. */
export function answerQuestion(command: JsonObject, ground: Ground): ContentAnswer {
  return command.type === 'search'
    ? { searched: { hits: search(command, ground) } }
    : { queried: { result: query(command, ground) } }
}

function search({ storeId, kinds, limit, ...rest }: JsonObject, ground: Ground) {
  // The check reads a query as it stands in an address.
  const found = parseStoreSearchQuery({ ...rest, kinds: String(kinds), limit: String(limit) })
  if (!found) throw new Refusal('This can’t be searched for.')
  const store = ground.use(openStores).get(String(storeId))
  if (!store) throw new Refusal('This content isn’t on this device any more.')
  return store.search(found, ground.use(openAccount).person() ?? {})
}

/** The queries of one list, a part for each store. */
function query({ kind, queries }: JsonObject, ground: Ground): unknown {
  const parts = Array.isArray(queries) ? queries : []
  const request =
    parts.length === 1
      ? { method: kind, query: parts[0] }
      : { method: `${String(kind)}-across`, queries: parts }
  return ground.use(openStores).request(checked(parseContentRequest, request))
}
