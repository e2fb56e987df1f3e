/**
 * Notices a view that answers nothing any more, such as one whose script never ends. Its frame would
 * swallow every key and every press, so until it answers again the window takes them back.
 */
import { onScopeDispose, ref, watch } from 'vue'
import type { ViewPort } from './port.ts'

/** How often a view that shows is asked for a sign of life, in milliseconds, and how often in vain. */
const PAUSE = 1000
const MOST_UNANSWERED = 5

export function useSilence({ frame, post }: ViewPort) {
  const isSilent = ref(false)
  let unanswered = 0

  function ask() {
    // Turns are counted and not the time, which also passes while the computer sleeps.
    if (document.hidden || !frame()?.checkVisibility()) return
    isSilent.value = unanswered >= MOST_UNANSWERED
    unanswered += 1
    post({ kind: 'plugin-alive' })
  }
  const asking = setInterval(ask, PAUSE)
  onScopeDispose(() => clearInterval(asking))

  let hadFocus = false
  watch(
    isSilent,
    (silent) => {
      const element = frame()
      if (silent) {
        hadFocus = document.activeElement === element
        element?.blur()
      } else if (hadFocus && document.activeElement === document.body) {
        element?.focus()
      }
    },
    { flush: 'post' },
  )

  return {
    isSilent,
    answered() {
      unanswered = 0
      isSilent.value = false
    },
  }
}
