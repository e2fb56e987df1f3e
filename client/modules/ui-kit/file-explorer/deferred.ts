/** Keeps what the person last asked for while the host was busy. */
import { watch } from 'vue'

export function useDeferred(busy: () => boolean) {
  let waiting: (() => void) | undefined
  watch(busy, (isBusy) => {
    if (isBusy) return
    const action = waiting
    waiting = undefined
    action?.()
  })

  /** Does something now, or as soon as the host is free. */
  return (action: () => void): void => {
    if (busy()) waiting = action
    else action()
  }
}
