import { onScopeDispose, readonly, type Ref, ref, watch } from 'vue'

const LASTING_MS = 200

/** A state that comes and goes with every save, as soon as it lasts. */
export function useLasting(state: Readonly<Ref<boolean>>): Readonly<Ref<boolean>> {
  const lasting = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  watch(
    state,
    (isOn) => {
      clearTimeout(timer)
      if (isOn) timer = setTimeout(() => (lasting.value = true), LASTING_MS)
      else lasting.value = false
    },
    { immediate: true, flush: 'sync' },
  )
  onScopeDispose(() => clearTimeout(timer))
  return readonly(lasting)
}
