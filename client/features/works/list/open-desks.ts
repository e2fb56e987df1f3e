/** Which Desks of the list show what they hold, kept on this device for each person's home store. */
import { rememberedList, rememberList } from '@zarvo/modules/device-memory'
import { computed, ref, watch } from 'vue'

export function useOpenDesks(storeId: () => string | undefined) {
  const key = computed(() => `work-cards-open:${storeId() ?? ''}`)
  const open = ref<ReadonlySet<string>>(new Set())
  watch(key, (now) => (open.value = new Set(rememberedList(now))), { immediate: true })

  return {
    isOpen: (id: string) => open.value.has(id),
    setOpen(id: string, wanted = true): void {
      if (open.value.has(id) === wanted) return
      const next = new Set(open.value)
      if (wanted) next.add(id)
      else next.delete(id)
      open.value = next
      rememberList(key.value, next)
    },
  }
}
