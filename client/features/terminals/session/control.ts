/**
 * Control over the terminal: who holds the lease types and sets the size. A view asks for it once at
 * each attachment, keeps it alive, and takes it back when it was lost while the person wanted it.
 */
import type { TerminalControl, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import { errorMessage } from '@zarvo/modules/errors'
import { answered } from './bridge.ts'
import type { SessionView } from './view.ts'

export interface ControlOwner {
  readOnly: () => boolean
  /** The view may set the terminal's size now. */
  fit: () => void
  focus: () => void
  retry: (cause: string) => void
}

export function createControl(view: SessionView, owner: ControlOwner) {
  const { state } = view
  /** The person wants control. */
  let isWanted = false
  let asked: TerminalSubscription | undefined
  let acquiring: TerminalSubscription | undefined

  async function take(focus = true): Promise<void> {
    const { subscription } = view
    if (owner.readOnly() || !subscription || !state.connected || !state.running) return
    if (acquiring === subscription) return
    acquiring = subscription
    state.acquiring = true
    const result = await answered(view.bridge().acquire(subscription))
    if (acquiring === subscription) {
      acquiring = undefined
      state.acquiring = false
    }
    if (!view.isCurrent(subscription)) return
    if (!result.ok) {
      state.error = result.error
      return
    }
    state.lease = result.value ?? undefined
    if (!state.lease) return
    isWanted = true
    state.error = ''
    owner.fit()
    if (focus) owner.focus()
  }

  function regain(): void {
    if (isWanted && !state.lease && state.controller === undefined) void take(false)
  }

  return {
    take,

    /** Asks once for each attachment. Answers whether it did. */
    takeFirst(): boolean {
      if (asked === view.subscription || !state.running) return false
      asked = view.subscription
      void take()
      return true
    },

    changed({ controller, lease }: TerminalControl): void {
      state.controller = controller
      state.lease = lease
      if (lease) owner.fit()
      else regain()
    },

    async renew(): Promise<void> {
      const { subscription } = view
      const { lease } = state
      if (!subscription) return
      if (!lease) return regain()
      const isHeld = () => view.isCurrent(subscription) && state.lease?.id === lease.id
      try {
        const result = await view.bridge().renew(subscription, lease.id)
        if (!isHeld()) return
        state.lease = result.ok ? result.value : undefined
        if (result.ok) return
        state.error = result.error
        regain()
      } catch (failure) {
        if (view.isCurrent(subscription)) owner.retry(errorMessage(failure))
      }
    },

    async release(): Promise<void> {
      const { subscription } = view
      if (!subscription || !state.lease) return
      isWanted = false
      await view.send((target, leaseId) => view.bridge().release(target, leaseId))
      if (view.isCurrent(subscription)) state.lease = undefined
    },
  }
}

export type Control = ReturnType<typeof createControl>
