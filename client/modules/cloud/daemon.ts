/** Requests to the cloud as commands of the account, which the local service carries out. */
import { isOneOf } from '@zarvo/basics/values'
import type { StoreSearchPage, StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import {
  type AccountAnswer,
  type AccountCommand,
  CLOUD_METHODS,
} from '@zarvo/contracts/daemon/account'
import { executionValue } from '@zarvo/contracts/daemon/execution-cause'
import { sourceBridge } from '../daemon-bridge/index.ts'

async function ask(command: AccountCommand): Promise<AccountAnswer> {
  return executionValue(await sourceBridge().account(command))
}

/** `fetch` for the client of the cloud's records, as far as that uses it. */
export const daemonFetch: typeof fetch = async (input, init = {}) => {
  // Only the path and the query count: the local service knows which cloud it is.
  const { pathname, search } = new URL(String(input), 'https://cloud.invalid')
  const method = (init.method ?? 'GET').toUpperCase()
  if (!isOneOf(CLOUD_METHODS, method)) {
    throw new Error(`Zarvo cloud does not take ${method} requests.`)
  }
  const request = {
    method,
    path: pathname + search,
    ...(typeof init.body === 'string' && { body: init.body }),
  }
  const { response } = await ask({ type: 'cloud', request })
  const { status, body } = response ?? { status: 502, body: '' }
  return new Response(body || null, { status, headers: { 'Content-Type': 'application/json' } })
}

export async function daemonSearch(
  storeId: string,
  { text, kinds, limit, workId, order }: StoreSearchQuery,
): Promise<StoreSearchPage> {
  const query = { text, kinds, limit, ...(workId && { workId }), ...(order && { order }) }
  const { sync } = await ask({ type: 'sync', sync: { type: 'search', storeId, ...query } })
  const page = sync?.searched
  if (!page || page === 'offline') throw new Error('Zarvo cloud is unreachable.')
  return page
}
