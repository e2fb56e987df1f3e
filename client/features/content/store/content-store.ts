/**
 * The window's one copy of what the local service holds for the person. The content navigation
 * fills it and lays the window's own pending changes over it; views read it. Whatever names a store
 * that this device does not hold is ignored.
 */

import { isPersonalHome } from '@zarvo/contracts/daemon'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import type {
  CanvasResource,
  CatalogueResource,
  ContentHome,
  ContentResource,
  FolderResource,
  ShortcutResolution,
  WorkResource,
} from '@zarvo/content-domain/resources'
import { compareText } from '@zarvo/ui/format'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { defineStore } from 'pinia'
import { computed, type ComputedRef, shallowReactive, shallowRef, triggerRef } from 'vue'
import { contentMessages } from '../messages/index.ts'
import { createFileCache } from './files.ts'
import { createLayers } from './layers.ts'
import { ContentLists } from './lists.ts'

export type ContentStore = ReturnType<typeof useContentStore>

type Comparison<Item> = (a: Item, b: Item) => number

/** A question that views ask while they draw: as a getter it costs no more than its answer. */
function query<Answer extends (...given: never[]) => unknown>(answer: Answer): ComputedRef<Answer> {
  return computed(() => answer)
}

// Everything here is shallow: an item has to stay the object that was listed, both for those who
// compare it and for the journal, which can store no reactive record.
export const useContentStore = defineStore('content', () => {
  const locale = useLocale()
  const messages = useMessages(contentMessages)

  const home = shallowRef<ContentHome>()
  const homes = shallowRef<readonly ContentHome[]>([])
  /** The window's own store first. */
  const storeIds = computed(
    () => new Set([home.value, ...homes.value].flatMap((held) => held?.storeId ?? [])),
  )
  const isKnownStore = (storeId: string) => storeIds.value.has(storeId)

  const lists = shallowRef(new ContentLists(isKnownStore))
  const predictedCreates = shallowRef<ReadonlySet<string>>(new Set())
  const layers = createLayers({
    isKnown: isKnownStore,
    show(shown, predictions) {
      const creates = [...predictions.values()].flatMap((changes) =>
        changes.flatMap((change) => (change.type === 'create' ? change.resource.id : [])),
      )
      predictedCreates.value = new Set(creates)
      if (lists.value === shown) triggerRef(lists)
      else lists.value = shown
    },
  })

  const works = computed(() => lists.value.roots.works)
  const bases = computed(() => lists.value.roots.bases)
  const shared = computed(() => lists.value.roots.shared)
  const detachedRuzavures = computed(() => lists.value.roots.detachedRuzavures)
  const catalogues = computed(() => lists.value.catalogues)
  const catalogue = (id: string): readonly CatalogueResource[] => catalogues.value.get(id) ?? []

  /** By shortcut: what it stands for, as its store last answered. */
  const originals = shallowReactive(new Map<string, ShortcutResolution>())
  /** By overlay: whether the place that it shows in can be read now. */
  const places = shallowReactive(new Map<string, boolean>())
  const originalsById = computed(
    () =>
      new Map(
        [...originals.values()].flatMap(({ resource: original }) =>
          original && isKnownStore(original.homeStoreId) ? [[original.id, original]] : [],
        ),
      ),
  )
  const resource = (id: string): ContentResource | undefined =>
    lists.value.find(id) ?? originalsById.value.get(id)
  const resourceAt = (id: string | undefined) => (id === undefined ? undefined : resource(id))

  const files = createFileCache(isKnownStore, resource)
  const loadingWorkIds = shallowReactive(new Set<string>())
  const trashedWorks = shallowRef<readonly ContentResource[]>([])

  /** Whether a teamspace is archived in its workspace; set by whoever knows workspaces. */
  const isTeamspaceArchived = shallowRef<(teamspaceId: string) => boolean>(() => false)
  const isShelved = ({ archivedAt, teamspaceId }: WorkResource) =>
    archivedAt !== undefined ||
    (teamspaceId !== undefined && isTeamspaceArchived.value(teamspaceId))
  const activeWorks = computed(() => works.value.filter((work) => !isShelved(work)))
  const archivedWorks = computed(() => {
    const archivedAt = (work: WorkResource) => work.archivedAt ?? ''
    return works.value
      .filter((work) => work.archivedAt !== undefined)
      .toSorted((a, b) => (archivedAt(a) < archivedAt(b) ? 1 : -1))
  })
  const isInbox = (id: string) => id === home.value?.inboxId
  const inbox = computed(() => works.value.find(({ id }) => isInbox(id)))

  const selectedWorkId = shallowRef<string>()
  const selectedId = shallowRef<string>()
  const view = shallowRef<'content' | 'canvas'>('content')
  const work = computed(() => works.value.find(({ id }) => id === selectedWorkId.value))
  const resources = computed(() => catalogue(selectedWorkId.value ?? ''))
  const canvases = computed(() =>
    resources.value
      .filter((item): item is CanvasResource => item.kind === 'canvas')
      .toSorted((a, b) => compareText(locale.value, a.title, b.title)),
  )
  const selected = computed(() => resourceAt(selectedId.value))
  /** Where a new item goes. */
  const parent = computed((): WorkResource | FolderResource | undefined => {
    const item = selected.value
    const holder = item?.kind === 'folder' ? item : resourceAt(item?.parentId ?? undefined)
    return holder?.kind === 'folder' || holder?.kind === 'work'
      ? holder
      : (work.value ?? inbox.value)
  })

  const draggingResourceId = shallowRef<string>()
  const draggingResource = computed(() => resourceAt(draggingResourceId.value))

  /** Names that are being typed, by item. */
  const renameDrafts = shallowReactive(new Map<string, string>())
  /** Long lists ask for every name, and hardly ever is one being typed. */
  const isTyping = computed(() => renameDrafts.size > 0)
  const renamingResource = shallowRef<ContentResource>()
  /** Where the name is being edited; the item's own label when nothing is said. */
  const renamingSurface = shallowRef<string>()
  function resourceTitle(id: string): string | undefined {
    const item = resource(id)
    if (!item) return undefined
    if (isInbox(id)) return messages.value.inbox
    return (isTyping.value ? renameDrafts.get(id) : undefined) ?? item.title
  }

  /** Text that an editor scrolls to and marks once it shows; it takes the request away. */
  const reveal = shallowRef<{ id: string; quote: Pick<TextQuote, 'exact' | 'prefix' | 'suffix'> }>()
  /** A card that a canvas selects once it opens; it takes the request away. */
  const revealCard = shallowRef<{ id: string; cardId: string }>()

  function reset(): void {
    for (const state of [selectedWorkId, selectedId, renamingResource, draggingResourceId]) {
      state.value = undefined
    }
    trashedWorks.value = []
    for (const kept of [loadingWorkIds, originals, places, renameDrafts, files]) kept.clear()
    layers.reset()
  }

  return {
    home,
    homes,
    storeIds,
    works,
    bases,
    shared,
    detachedRuzavures,
    catalogues,
    originals,
    places,
    loadingWorkIds,
    trashedWorks,
    isTeamspaceArchived,
    activeWorks,
    archivedWorks,
    inbox,
    selectedWorkId,
    selectedId,
    view,
    work,
    resources,
    canvases,
    selected,
    parent,
    draggingResourceId,
    draggingResource,
    renameDrafts,
    renamingResource,
    renamingSurface,
    reveal,
    revealCard,

    setHome(next: ContentHome): void {
      const isOther = next.storeId !== home.value?.storeId
      home.value = next
      if (isOther) reset()
    },
    /** Keeps the workspace stores among the given homes, and drops what lies in others. */
    setHomes(next: readonly ContentHome[]): void {
      homes.value = next.filter((held) => !isPersonalHome(held))
      layers.forgetStores()
    },
    isKnownStore: query(isKnownStore),
    workspaceHome: query((storeId: string) => homes.value.find((held) => held.storeId === storeId)),
    storeOf: query((id: string) => resource(id)?.homeStoreId),

    beginRead: layers.beginRead,
    endRead: layers.endRead,
    /** The Desks and bases of a store, as a listing that began at the mark has them. */
    cacheWorks(storeId: string, items: readonly ContentResource[], mark?: number): void {
      if (isKnownStore(storeId)) layers.relistWorks(storeId, items, mark)
    },
    /** The whole catalogue of a Desk or base that is listed, not only foreseen. */
    cacheCatalogue(
      storeId: string,
      id: string,
      items: readonly ContentResource[],
      mark?: number,
    ): void {
      const container = layers.listed.resource(id)
      const isListed = container?.kind === 'work' && container.homeStoreId === storeId
      if (isListed && isKnownStore(storeId)) layers.relistCatalogue(id, items, mark)
    },
    /** What stands at a workspace store's root besides Desks. */
    cacheShared(storeId: string, items: readonly ContentResource[]): void {
      if (isKnownStore(storeId) && storeId !== home.value?.storeId) {
        layers.relistShared(storeId, items)
      }
    },

    predict: layers.predict,
    forget: layers.forget,
    settle: layers.settle,
    acknowledgeRenames: layers.acknowledgeRenames,
    /** Whether an item exists only as a pending operation is expected to make it. */
    isPredictedCreate: query((id: string) => predictedCreates.value.has(id)),
    /** What the service listed or saved, without what pending operations are expected to do. */
    authoritative: () => layers.listed,

    resource: query(resource),
    /** Whether an item stands in a list here, and is not only known as a shortcut's original. */
    isListed: query((id: string) => lists.value.find(id) !== undefined),
    /** Whether a Desk or base is listed, in a certain store when one is given. */
    isContainer: query((id: string, storeId?: string) => {
      const item = lists.value.find(id)
      return item?.kind === 'work' && (storeId === undefined || item.homeStoreId === storeId)
    }),
    hasCatalogue: query((id: string) => catalogues.value.has(id)),
    catalogue: query(catalogue),
    isInbox: query(isInbox),
    /** Orders Desks with General first. */
    inboxFirst: query(
      (compare: Comparison<WorkResource> = () => 0): Comparison<WorkResource> =>
        (a, b) =>
          Number(isInbox(b.id)) - Number(isInbox(a.id)) || compare(a, b),
    ),
    isShelved: query(isShelved),
    /** The name to show, as far as it is typed. */
    resourceTitle: query(resourceTitle),
    /** The name to sort and filter by: a row keeps its place while its name is typed. */
    listedTitle: query((id: string) =>
      id === renamingResource.value?.id ? resource(id)?.title : resourceTitle(id),
    ),

    setOriginal: (shortcutId: string, resolution: ShortcutResolution) =>
      void originals.set(shortcutId, resolution),
    setPlace: (shortcutId: string, isReadable: boolean) => void places.set(shortcutId, isReadable),
    downloads: files.downloads,
    versionHistories: files.versionHistories,
    cachedDownload: query(files.cachedDownload),
    cacheDownload: files.cacheDownload,
    cachedVersions: query(files.cachedVersions),
    cacheVersions: files.cacheVersions,

    previewRename(id: string, title: string): void {
      if (resource(id)) renameDrafts.set(id, title.replace(/[\r\n]+/g, ' '))
    },
    /** Ends a rename, saved or not. */
    cancelRename(id: string): void {
      renameDrafts.delete(id)
      if (renamingResource.value?.id === id) renamingResource.value = undefined
    },
    dragResource: (id?: string) => void (draggingResourceId.value = id),
  }
})
