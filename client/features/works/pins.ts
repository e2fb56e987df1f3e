/** The Desks that stand first in every list of Desks, on this device and for this person alone. */
import { rememberedList, rememberList } from '@zarvo/modules/device-memory'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

const keyOf = (storeId: string) => `work-pins:${storeId}`

export const useWorkPinsStore = defineStore('work-pins', () => {
  /** In the order in which they were pinned; some may be gone. */
  const pins = shallowRef<readonly string[]>([])
  let loaded: string | undefined

  return {
    pins,

    /** Takes the pins of a person's home store; every list that shows pins asks for them. */
    load(storeId = ''): void {
      if (storeId === loaded) return
      loaded = storeId
      pins.value = rememberedList(keyOf(storeId))
    },

    toggle(id: string): void {
      const others = pins.value.filter((pinned) => pinned !== id)
      pins.value = others.length < pins.value.length ? others : [...others, id]
      rememberList(keyOf(loaded ?? ''), pins.value)
    },
  }
})
