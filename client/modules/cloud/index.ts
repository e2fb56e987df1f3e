/**
 * The window's way to the cloud: its records and methods, the search of content stores, and previews
 * of web addresses. The window holds no session of its own, so the local service sends every request
 * on. An application without that service gives a client and a search of its own.
 */
import type { StoreSearchPage, StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import { WebLinksController } from '@zarvo/contracts/cloud/web-links'
import type { WebLinkPreview } from '@zarvo/contracts/daemon/content/web-links'
import { Remult } from 'remult'
import { daemonFetch, daemonSearch } from './daemon.ts'

type Search = (storeId: string, query: StoreSearchQuery) => Promise<StoreSearchPage>

let client: Remult | undefined
let search: Search = daemonSearch

function cloudClient(): Remult {
  client ??= new Remult({ url: '/api', httpClient: daemonFetch })
  return client
}

/** Null when nothing public stands behind the address; fails when the cloud cannot tell now. */
async function cloudWebLinkPreview(url: string): Promise<WebLinkPreview | null> {
  const { preview } = await cloudClient().call(WebLinksController.preview, undefined, { url })
  return preview
}

export const cloud = {
  cloudClient,
  use: (given: Remult): void => void (client = given),
  /** Searches one content store. */
  search: ((storeId, query) => search(storeId, query)) satisfies Search as Search,
  useSearch: (given: Search): void => void (search = given),
  webLinkPreview: cloudWebLinkPreview,
}
