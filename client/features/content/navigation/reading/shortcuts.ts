/**
 * What shortcuts stand for, and the overlays that this person sees in other people's Desks. Views
 * ask while they draw, so nothing is requested before the present task has ended, and what is known
 * is shown meanwhile.
 */

import type {
  ContentResource,
  ShortcutResolution,
  ShortcutResource,
} from '@zarvo/content-domain/resources'
import type { NavigationState } from '../state.ts'
import type { Listing } from './listing.ts'

export function createShortcuts({ store, bridge }: NavigationState, listing: Listing) {
  /** By shortcut: after how many refreshes, and against which list, its original was asked for. */
  const asked = new Map<string, { refreshes: number; list?: readonly ContentResource[] }>()
  const resolving = new Set<string>()
  /** By overlay: after how many refreshes its place was asked for. */
  const askedPlaces = new Map<string, number>()
  const placing = new Set<string>()
  /** After how many refreshes General was asked for, which holds the overlays. */
  let askedGeneral: number | undefined

  /** The item as this window lists it now, which is newer than any answer. */
  function live(id: string): ContentResource | undefined {
    return store.isListed(id) ? store.resource(id) : undefined
  }

  /** The list that a shortcut's original would stand in. */
  function listOf({ kind, workId }: ContentResource): readonly ContentResource[] | undefined {
    if (kind === 'work') return store.works
    return store.hasCatalogue(workId) ? store.catalogue(workId) : undefined
  }

  function original(shortcut: ShortcutResource): ShortcutResolution | undefined {
    const resource = live(shortcut.target.resourceId)
    if (resource) return { status: 'readable', resource }
    const kept = store.originals.get(shortcut.id)
    const last = asked.get(shortcut.id)
    const list = kept?.resource && listOf(kept.resource)
    const isStale = last?.refreshes !== listing.refreshes() || last.list !== list
    if ((!kept || isStale) && !resolving.has(shortcut.id)) {
      resolving.add(shortcut.id)
      asked.set(shortcut.id, { refreshes: listing.refreshes(), list })
      queueMicrotask(() => void resolve(shortcut))
    }
    return kept
  }

  async function resolve({ id, homeStoreId }: ShortcutResource): Promise<void> {
    const { home } = store
    try {
      const reference = { storeId: homeStoreId, resourceId: id }
      const resolution = await bridge.request({ method: 'resolve', reference })
      if (store.home !== home) return
      store.setOriginal(id, resolution)
      const workId = resolution.resource?.workId
      if (workId !== undefined && store.isContainer(workId)) await listing.loadCatalogue(workId)
      const { refreshes = 0 } = asked.get(id) ?? {}
      asked.set(id, { refreshes, list: resolution.resource && listOf(resolution.resource) })
    } catch {
      // The last answer stays; the next refresh asks again.
    } finally {
      resolving.delete(id)
    }
  }

  function overlays(placeId: string): ShortcutResource[] {
    const { home } = store
    if (!home) return []
    if (!store.hasCatalogue(home.inboxId) && askedGeneral !== listing.refreshes()) {
      askedGeneral = listing.refreshes()
      queueMicrotask(() => void listing.loadCatalogue(home.inboxId).catch(() => undefined))
    }
    return store
      .catalogue(home.inboxId)
      .filter((item): item is ShortcutResource => item.kind === 'shortcut')
      .filter(({ place }) => place?.resourceId === placeId)
  }

  function placeReadable({ id, place }: ShortcutResource): boolean | undefined {
    if (!place) return undefined
    if (live(place.resourceId)) return true
    const kept = store.places.get(id)
    const isStale = askedPlaces.get(id) !== listing.refreshes()
    if ((kept === undefined || isStale) && !placing.has(id)) {
      placing.add(id)
      askedPlaces.set(id, listing.refreshes())
      queueMicrotask(() => void readPlace(id, place))
    }
    return kept
  }

  async function readPlace(id: string, reference: ShortcutResource['target']): Promise<void> {
    const { home } = store
    const isReadable = await bridge.request({ method: 'read', reference }).then(
      ({ deletedAt }) => deletedAt === undefined,
      () => false,
    )
    if (store.home === home) store.setPlace(id, isReadable)
    placing.delete(id)
  }

  return { original, overlays, placeReadable }
}
