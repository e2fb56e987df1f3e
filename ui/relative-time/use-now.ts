/** The clock of a view that shows how long ago things happened. */
import { MINUTE } from '@zarvo/basics/time'
import { onScopeDispose, readonly, ref, type Ref } from 'vue'
import { onPageSeen } from '../page-seen/index.ts'

/** Moves each minute while the page can be seen, and at once when it comes back. */
export function useNow(): Readonly<Ref<number>> {
  const now = ref(Date.now())
  const tick = () => {
    if (!document.hidden) now.value = Date.now()
  }
  const timer = setInterval(tick, MINUTE)
  onScopeDispose(() => clearInterval(timer))
  onScopeDispose(onPageSeen(tick))
  return readonly(now)
}
