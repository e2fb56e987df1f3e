/** Tells the host how much of its output was drawn, so that it sends more: a few times a frame at most. */
import type { TerminalSubscription } from '@zarvo/contracts/daemon/terminals'

const WINDOW_MS = 8

export function createAcknowledgements(
  send: (subscription: TerminalSubscription, delivery: number) => void,
) {
  let open: { subscription: TerminalSubscription; delivery: number } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function cancel(): void {
    clearTimeout(timer)
    open = undefined
  }

  return {
    cancel,
    /** Acknowledgements are cumulative: only the highest number of a window is sent. */
    add(subscription: TerminalSubscription, delivery: number): void {
      if (open?.subscription === subscription) {
        open.delivery = Math.max(open.delivery, delivery)
        return
      }
      cancel()
      const own = { subscription, delivery }
      open = own
      timer = setTimeout(() => {
        open = undefined
        send(own.subscription, own.delivery)
      }, WINDOW_MS)
    },
  }
}
