/** Lists what the stores of this device hold: their Desks, and the contents of those that are open. */

import type { ContentHome, ContentResource } from '@zarvo/content-domain/resources'
import type { NavigationState } from '../state.ts'

/** One walk through a Desk; a newer one of the same Desk replaces it. */
interface CatalogueLoad {
  home: ContentHome | undefined
  done: Promise<void>
}

export type Listing = ReturnType<typeof createListing>

export function createListing({ store, bridge }: NavigationState) {
  let worksLoad = 0
  const catalogueLoads = new Map<string, CatalogueLoad>()
  let refreshing: Promise<void> = Promise.resolve()
  let refreshes = 0
  const soonIds = new Set<string>()
  let isAsked = false
  let isRunning = false

  /** Everything in a container, or at a store's root: all of it, or a failure. */
  async function list(storeId: string, parentId: string | null): Promise<ContentResource[]> {
    const found: ContentResource[] = []
    let after: string | undefined
    do {
      const page = await bridge.request({
        method: 'list',
        storeId,
        parentId,
        ...(after !== undefined && { after }),
      })
      found.push(...page.resources)
      after = page.next
    } while (after !== undefined)
    return found
  }

  /**
   * The Desks of every store, as long as `home` is the window's home. One store that fails leaves
   * the others what they listed.
   */
  async function refreshWorks(home: ContentHome): Promise<void> {
    const load = ++worksLoad
    const listings = [...store.storeIds].map(async (storeId) => {
      const mark = store.beginRead()
      try {
        const items = await list(storeId, null)
        if (store.home !== home || load !== worksLoad) return
        store.cacheWorks(storeId, items, mark)
        store.cacheShared(storeId, items)
      } finally {
        store.endRead(mark)
      }
    })
    const failed = (await Promise.allSettled(listings)).find(({ status }) => status === 'rejected')
    if (failed?.status === 'rejected') throw failed.reason
  }

  function loadCatalogue(id: string, { force = false } = {}): Promise<void> {
    const running = catalogueLoads.get(id)
    if (!force) {
      if (store.hasCatalogue(id)) return Promise.resolve()
      if (running && running.home === store.home) return running.done
    }
    const load: CatalogueLoad = { home: store.home, done: Promise.resolve() }
    catalogueLoads.set(id, load)
    store.loadingWorkIds.add(id)
    load.done = walk(id, load)
    return load.done
  }

  /** Lists a Desk level by level, one container at a time so as not to flood the service. */
  async function walk(id: string, load: CatalogueLoad): Promise<void> {
    const isCurrent = () => store.home === load.home && catalogueLoads.get(id) === load
    const storeId = store.storeOf(id) ?? store.home?.storeId
    const mark = store.beginRead()
    try {
      if (storeId === undefined) return
      const items: ContentResource[] = []
      const containers = new Set([id])
      // The set grows while it is walked.
      for (const container of containers) {
        const children = await list(storeId, container)
        if (!isCurrent()) return
        for (const child of children) {
          items.push(child)
          if (child.kind === 'folder') containers.add(child.id)
        }
      }
      store.cacheCatalogue(storeId, id, items, mark)
    } finally {
      store.endRead(mark)
      if (catalogueLoads.get(id) === load) {
        catalogueLoads.delete(id)
        if (store.home === load.home) store.loadingWorkIds.delete(id)
      }
    }
  }

  function chosen(): string[] {
    return store.selectedWorkId === undefined ? [] : [store.selectedWorkId]
  }

  function refresh(ids: Iterable<string> = chosen()): Promise<void> {
    refreshes += 1
    refreshing = relist([...new Set(ids)])
    return refreshing
  }

  async function relist(ids: string[]): Promise<void> {
    const { home } = store
    if (!home) return
    const works = refreshWorks(home)
    // A store that can't be listed is no reason to leave the others' contents stale.
    await works.catch(() => undefined)
    if (store.home !== home) return
    const open = ids.filter((id) => store.isContainer(id))
    await Promise.all([works, ...open.map((id) => loadCatalogue(id, { force: true }))])
  }

  function refreshSoon(ids: Iterable<string> = chosen()): void {
    for (const id of ids) soonIds.add(id)
    isAsked = true
    if (!isRunning && store.home) void refreshWhileAsked()
  }

  /** Whatever is asked while a refresh runs joins the one after it. */
  async function refreshWhileAsked(): Promise<void> {
    isRunning = true
    while (isAsked && store.home) {
      const ids = [...soonIds]
      soonIds.clear()
      isAsked = false
      // The next announcement or refresh tries again.
      await refresh(ids).catch(() => undefined)
    }
    isRunning = false
  }

  return {
    refreshWorks,
    loadCatalogue,
    refresh,
    refreshSoon,
    /** How many refreshes began: an answer that is older than the last one is asked for again. */
    refreshes: () => refreshes,
    /** Resolves with the refresh that began last. */
    async refreshed(): Promise<void> {
      let seen: Promise<void>
      do {
        seen = refreshing
        await seen
      } while (seen !== refreshing)
    },
  }
}
