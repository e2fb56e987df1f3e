/**
 * What windows ask of all the content of an account: searches, and lists over every Desk. Answering
 * may take long, so the host does it beside the thread that its terminals need.
 */

import type { JsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { parseStoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { SyncStatus } from '@zarvo/contracts/daemon/account'
import { parseContentRequest } from '@zarvo/contracts/daemon/content/request'
import { openAccount } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { checked } from '../base/refusal.ts'
import { openStores } from '../stores/index.ts'

export type ContentAnswer = Pick<SyncStatus, 'searched' | 'queried'>

/** Answers the account's `search` and `query` commands. */
export function answerQuestion(command: JsonObject, context: Context): ContentAnswer {
  return command.type === 'search'
    ? { searched: { hits: search(command, context) } }
    : { queried: { result: query(command, context) } }
}

function search({ storeId, kinds, limit, ...rest }: JsonObject, context: Context) {
  // The check reads a query as it stands in an address.
  const found = parseStoreSearchQuery({ ...rest, kinds: String(kinds), limit: String(limit) })
  if (!found) throw new Refusal('This can’t be searched for.')
  const store = context.use(openStores).get(String(storeId))
  if (!store) throw new Refusal('This content isn’t on this device any more.')
  return store.search(found, context.use(openAccount).person() ?? {})
}

/** The queries of one list, a part for each store. */
function query({ kind, queries }: JsonObject, context: Context): unknown {
  const parts = Array.isArray(queries) ? queries : []
  const request =
    parts.length === 1
      ? { method: kind, query: parts[0] }
      : { method: `${String(kind)}-across`, queries: parts }
  return context.use(openStores).request(checked(parseContentRequest, request))
}
