/** The rows picked in the trees of one Desk, which all trees of that Desk show. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'

/** What a drag carries that began on one of several picked rows. */
export interface PickedDrag {
  /** The item of the row that it began on. */
  from: string
  items: readonly ContentResource[]
}

const NONE: ReadonlySet<string> = new Set()

export const useDocsSelectionStore = defineStore('docs-selection', () => {
  const ownerId = ref<string>()
  const keys = shallowRef(NONE)
  /** The row that a range begins at. */
  const anchor = ref<string>()
  /** Taps pick rows, until the person is done. */
  const selecting = ref(false)
  const dragging = shallowRef<PickedDrag>()

  const picked = (owner: string) => (owner === ownerId.value ? keys.value : NONE)

  function pick(owner: string, rows: Iterable<string>, from: string | undefined): void {
    ownerId.value = owner
    keys.value = new Set(rows)
    anchor.value = from
    if (keys.value.size === 0) selecting.value = false
  }

  return {
    ownerId,
    keys,
    anchor,
    selecting,
    dragging,
    picked,
    pick,
    toggle(owner: string, key: string): void {
      const rows = new Set(picked(owner))
      if (!rows.delete(key)) rows.add(key)
      pick(owner, rows, key)
    },
    select(owner: string, key: string): void {
      pick(owner, [key], key)
      selecting.value = true
    },
    clear(): void {
      ownerId.value = undefined
      keys.value = NONE
      anchor.value = undefined
      selecting.value = false
    },
  }
})
