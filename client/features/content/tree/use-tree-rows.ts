/** The rows of a Desk's tree, and which of them are open. The Desk's own folders begin open. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { computed, shallowReactive, watch } from 'vue'
import { contentMessages } from '../messages/index.ts'
import { holders } from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { createNameOrder } from './name-order.ts'
import { docsTreeRows, type DocsTreeRow, isExpandableRow, isForeignRow, isSameRow } from './rows.ts'

export interface TreeRowsOptions {
  navigation: ContentNavigation
  owner: () => WorkResource
  canvases: () => boolean
}

export function useTreeRows({ navigation, owner, canvases }: TreeRowsOptions) {
  const texts = useMessages(contentMessages)
  const locale = useLocale()
  const order = computed(() => createNameOrder(locale.value))
  /** The Desk's own rows that were closed, and the others that were opened. */
  const closed = shallowReactive(new Set<string>())
  const opened = shallowReactive(new Set<string>())

  const isOpen = (row: DocsTreeRow) =>
    isForeignRow(row) ? opened.has(row.key) : !closed.has(row.key)

  /** Names a row by its item's title, as it is typed or as it is listed. */
  function labelOf(row: DocsTreeRow, titleOf: ContentNavigation['resourceTitle']): string {
    const { status, section, resource } = row
    if (status === 'unavailable') return texts.value.tree.unavailable
    if (status === 'deleted') return texts.value.tree.originalDeleted
    return section ? texts.value.canvas : (titleOf(resource.id) ?? resource.title)
  }

  const rows = computed<readonly DocsTreeRow[]>((last = []) => {
    // Each of these is asked once for every row.
    const { listedTitle, catalogue, hasCatalogue, original, placeReadable, overlays } = navigation
    const isShared = owner().homeStoreId !== navigation.home?.storeId
    const now = docsTreeRows(owner(), {
      catalogue,
      hasCatalogue,
      original,
      placeReadable,
      isOpen,
      label: (row) => labelOf(row, listedTitle),
      order: order.value,
      canvases: canvases(),
      ...(isShared && { overlays }),
      // Listing changes what the rows are being built from.
      loadWork: (id) => queueMicrotask(() => void navigation.loadWork(id).catch(() => undefined)),
    })
    // The tree is built with every change of any content. Rows that come out as they were stay the
    // same, and with them all that draws them.
    const known = new Map(last.map((row) => [row.key, row]))
    const kept = now.map((row) => {
      const former = known.get(row.key)
      return former && isSameRow(former, row) ? former : row
    })
    const isSame = last.length === kept.length && kept.every((row, place) => row === last[place])
    return isSame ? last : kept
  })

  function toggle(row: DocsTreeRow): void {
    const keys = isForeignRow(row) ? opened : closed
    if (!keys.delete(row.key)) keys.add(row.key)
  }

  /** Opens a row, or the Desk's own folder of that id. */
  function expandRow(key: string, row?: DocsTreeRow): void {
    if (row && isForeignRow(row)) opened.add(key)
    else closed.delete(key)
  }

  // At once, so that the row is there as soon as its name can be typed.
  watch(
    () => navigation.renamingResource,
    (item) => {
      if (item?.workId !== owner().id) return
      for (const { id } of holders(navigation, item)) closed.delete(id)
    },
    { flush: 'sync', immediate: true },
  )

  return {
    rows,
    isOpen,
    expandedOf: (row: DocsTreeRow) => (isExpandableRow(row) ? isOpen(row) : undefined),
    toggle,
    expandRow,
    isClosed: (id: string) => closed.has(id),
    rowLabel: (row: DocsTreeRow) => labelOf(row, navigation.resourceTitle),
  }
}
