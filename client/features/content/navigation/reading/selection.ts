/** The active item and the chosen Desk, which are kept for the next start. */

import type { ContentResource, WorkResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { shallowRef } from 'vue'
import type { NavigationState } from '../state.ts'
import type { Listing } from './listing.ts'

interface SelectionRecord {
  workId?: string
  resourceId?: string
}

export type Selection = ReturnType<typeof createSelection>

export function createSelection(state: NavigationState, listing: Listing) {
  const { store, journal, error, notice } = state
  /** Only the newest selection shows its failure. */
  let selectionLoad = 0
  const selections = shallowRef(0)
  const key = (storeId: string) => `selection:${storeId}`

  async function remember(): Promise<void> {
    const { home, selectedWorkId: workId, selectedId: resourceId } = store
    if (!home) return
    if (workId === undefined && resourceId === undefined) await journal.remove(key(home.storeId))
    else await journal.put(key(home.storeId), { workId, resourceId } satisfies SelectionRecord)
  }

  function showView(item: ContentResource | undefined): void {
    store.view = item?.kind === 'canvas' ? 'canvas' : 'content'
  }

  /** Keeps the choice that was just made, and loads the Desk it needs. */
  async function keep(workId?: string): Promise<void> {
    const load = ++selectionLoad
    try {
      await Promise.all([
        remember(),
        workId === undefined ? undefined : listing.loadCatalogue(workId),
      ])
    } catch (failure) {
      if (load === selectionLoad) error.value = errorMessage(failure)
    }
  }

  function open(workId: string): Promise<void> {
    error.value = ''
    notice.value = ''
    return keep(workId)
  }

  return {
    selections,

    /** Takes up the choice of the last run, unless one was made already. */
    async restore(storeId: string): Promise<void> {
      const kept = (await journal.get(key(storeId))) as SelectionRecord | undefined
      if (store.selectedWorkId !== undefined || store.selectedId !== undefined) return
      store.selectedWorkId = kept?.workId
      store.selectedId = kept?.resourceId
    },

    showView: () => showView(store.selected),

    select(item: ContentResource): Promise<void> {
      store.selectedId = item.id
      selections.value += 1
      showView(item)
      return open(item.workId)
    },

    chooseWork(target: WorkResource): Promise<void> {
      store.selectedWorkId = target.id
      return open(target.id)
    },

    /** Leaves no item active. */
    deselect(): Promise<void> {
      store.selectedId = undefined
      if (store.view === 'canvas') store.view = 'content'
      return keep()
    },

    /** Leaves no Desk chosen. */
    leaveWork(): Promise<void> {
      store.selectedWorkId = undefined
      return keep()
    },
  }
}
