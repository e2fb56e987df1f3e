/** What was cut or copied last in any tree of the window. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'

export interface ClipboardEntry {
  mode: 'cut' | 'copy'
  references: ContentReference[]
  /** What the system's clipboard holds since; another text there means that something newer was copied. */
  text?: string
}

export const useContentClipboardStore = defineStore('content-clipboard', () => {
  const entry = shallowRef<ClipboardEntry>()
  const cutIds = computed(() => {
    const { mode, references = [] } = entry.value ?? {}
    return new Set(mode === 'cut' ? references.map(({ resourceId }) => resourceId) : [])
  })

  return {
    entry,

    async put(
      mode: ClipboardEntry['mode'],
      resources: readonly ContentResource[],
      text: string,
    ): Promise<void> {
      if (resources.length === 0) return
      const references = resources.map(({ homeStoreId: storeId, id: resourceId }) => ({
        storeId,
        resourceId,
      }))
      const made: ClipboardEntry = { mode, references }
      entry.value = made
      try {
        await navigator.clipboard.writeText(text)
      } catch {
        // Without its text the entry is pasted whatever the system's clipboard holds.
        return
      }
      if (entry.value === made) entry.value = { ...made, text }
    },

    clear: () => void (entry.value = undefined),

    /** Whether an item waits to be pasted elsewhere. */
    isCut: (id: string) => cutIds.value.has(id),
  }
})
