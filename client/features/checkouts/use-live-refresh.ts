/** Reads the changes again while the person looks at them. */
import { onBeforeUnmount, onMounted, ref, type Ref, watch } from 'vue'
import type { Changes } from './use-changes.ts'

const POLL_MS = 5000
/** Files are often saved several at a time. */
const SETTLED_MS = 300

export function useLiveRefresh(
  { refresh, isPending, isReading }: Changes,
  view: Readonly<Ref<HTMLElement | null>>,
  /** Goes up when files were changed. */
  revision: () => number,
) {
  const isLive = ref(true)

  /** Git is asked only while somebody can see the answer, and nothing else is being read. */
  function refreshLive(): void {
    const isSeen = !document.hidden && view.value?.checkVisibility() && view.value.offsetHeight > 0
    if (isLive.value && isSeen && !isPending.value && !isReading()) void refresh()
  }

  let poll: ReturnType<typeof setInterval> | undefined
  let settling: ReturnType<typeof setTimeout> | undefined
  onMounted(() => {
    poll = setInterval(refreshLive, POLL_MS)
    window.addEventListener('focus', refreshLive)
  })
  onBeforeUnmount(() => {
    clearInterval(poll)
    clearTimeout(settling)
    window.removeEventListener('focus', refreshLive)
  })
  watch(revision, () => {
    clearTimeout(settling)
    settling = setTimeout(refreshLive, SETTLED_MS)
  })
  watch(isLive, (now) => now && refreshLive())

  return isLive
}
