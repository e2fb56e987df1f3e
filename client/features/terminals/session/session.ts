/** One terminal as a view of it works: attached, controlled, typed into, started and ended. */
import { TERMINAL_LEASE_MS, type TerminalRecord } from '@zarvo/contracts/daemon/terminals'
import type { TerminalScreen } from '@zarvo/modules/terminal-protocol'
import { onPageSeen } from '@zarvo/ui/page-seen'
import { createAttachment } from './attachment.ts'
import type { TerminalBridge } from './bridge.ts'
import { createControl } from './control.ts'
import { createInput, type InputOwner } from './input.ts'
import { createLifecycle, type LifecycleOwner } from './lifecycle.ts'
import { createView } from './view.ts'

export interface SessionOwner extends LifecycleOwner, InputOwner {
  bridge: () => TerminalBridge
  screen: TerminalScreen
  /** The terminal may be given the size of the view's surface now. */
  fit: () => void
  focus: () => void
  startedOver: () => void
  complete: (terminal: TerminalRecord) => void
}

export type Session = ReturnType<typeof createSession>

export function createSession(owner: SessionOwner, runtimeId?: string) {
  const view = createView(owner.bridge, runtimeId)
  const input = createInput(view, owner)
  const attachment = createAttachment(view, {
    screen: owner.screen,
    // A function, because control is built further down out of attachment.retry; read while
    // createAttachment still runs, the name would throw.
    control: () => control,
    input: () => input,
    fit: owner.fit,
    startedOver: owner.startedOver,
    complete: owner.complete,
  })
  const control = createControl(view, {
    readOnly: owner.readOnly,
    fit: owner.fit,
    focus: owner.focus,
    retry: attachment.retry,
  })
  const lifecycle = createLifecycle(view, attachment, owner)

  const renew = () => void control.renew()
  // Three times before the lease would end: one lost renewal loses nothing.
  const renewal = setInterval(renew, TERMINAL_LEASE_MS / 3)
  // Browsers slow the timers of hidden pages, so the interval alone could miss the lease's end;
  // coming back to the page or the window renews at once.
  const stopLooking = onPageSeen(renew)
  const ended = new AbortController()
  window.addEventListener('focus', renew, { signal: ended.signal })
  window.addEventListener('pagehide', attachment.stop, { signal: ended.signal })

  return {
    state: view.state,
    report: view.report,
    // Read anew at each call: the view's subscription changes as attachments do, and a value
    // copied here would go stale.
    subscription: () => view.subscription,
    push: input.push,
    takeControl: control.take,
    releaseControl: control.release,
    reconnect: attachment.reconnect,
    ...lifecycle,
    // view.send drops the call while there is no subscription or no lease, so a view without
    // control leaves the terminal's size alone.
    resize: (cols: number, rows: number) =>
      view.send((subscription, lease) => view.bridge().resize(subscription, lease, cols, rows)),
    dispose(): void {
      // Comes first, so that isCurrent is false from here on and the failure of a call still under
      // way no longer reaches the state. One abort then takes off both window listeners.
      view.isDisposed = true
      attachment.dispose()
      clearInterval(renewal)
      stopLooking()
      ended.abort()
    },
  }
}
