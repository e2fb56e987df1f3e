/**
 * In a window as narrow as a phone's the columns lie over the work. They give way when something opens
 * there, and when the person reaches for it.
 */
import type { ContentNavigation } from '@zarvo/features/content'
import { useClientPreferencesStore } from '@zarvo/modules/preferences'
import { watch } from 'vue'

/** `MainArea.vue` has the same width in its styles. */
const narrow = window.matchMedia('(width < 600px)')

export function useNarrowWindow(content: ContentNavigation) {
  const store = useClientPreferencesStore()

  function uncover(): void {
    const { sidebarOpen, deskSidebarPlacement } = store.preferences
    // A new item gets its name in the column first.
    if (!narrow.matches || !sidebarOpen || content.renamingResource) return
    const hasTwoColumns = deskSidebarPlacement === 'beside'
    store.update({ sidebarOpen: false, ...(hasTwoColumns && { mainbarOpen: false }) })
  }
  watch(() => content.selectedId, uncover)
  return { uncover }
}
