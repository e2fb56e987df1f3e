import { computed, type ComputedRef, onScopeDispose, shallowReactive, watch } from 'vue'
import type { Dock, DockTab } from './dock.ts'

/**
 * The tabs whose content is in the page: those in front at once, and the others one by one when the
 * window has nothing better to do. So many editors that come back together would hold it up.
 */
export function useLazyContents<Content>(dock: Dock<Content>): ComputedRef<DockTab<Content>[]> {
  const made = shallowReactive(new Set<string>())
  const fronts = computed(() => dock.groups.map(({ active }) => active))
  watch(fronts, (ids) => ids.forEach((id) => made.add(id)), { immediate: true, flush: 'sync' })

  let waiting = 0
  function makeNext() {
    waiting = 0
    for (const id of made) if (!dock.tabs.has(id)) made.delete(id)
    const next = [...dock.tabs.keys()].find((id) => !made.has(id))
    if (next === undefined) return
    made.add(next)
    waiting = requestIdleCallback(makeNext)
  }
  watch(
    () => dock.tabs.size,
    () => (waiting ||= requestIdleCallback(makeNext)),
    { immediate: true },
  )
  onScopeDispose(() => cancelIdleCallback(waiting))

  return computed(() => [...dock.tabs.values()].filter(({ id }) => made.has(id)))
}
