/**
 * The view's subscription to its terminal: what arrives is drawn in order and acknowledged, and when
 * the connection fails, the view attaches again and is given the whole screen anew.
 */
import { Pauses } from '@zarvo/basics/pauses'
import type {
  TerminalDelivery,
  TerminalEvent,
  TerminalRecord,
  TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import { TerminalOutputQueue, type TerminalScreen } from '@zarvo/modules/terminal-protocol'
import { createAcknowledgements } from './acknowledgements.ts'
import { answered } from './bridge.ts'
import type { Control } from './control.ts'
import type { Input } from './input.ts'
import type { SessionView } from './view.ts'

/** A short interruption passes without a word. */
const NOTICE_MS = 1500

/**
 * What the attachment needs from the rest of the session. Control and input are functions, called
 * at each use, so they may be created after the attachment.
 */
export interface AttachmentOwner {
  screen: TerminalScreen
  control: () => Control
  input: () => Input
  fit: () => void
  /** A snapshot begins: what was known of the screen is over. */
  startedOver: () => void
  /** The whole screen is there, with what the host says of the terminal. */
  complete: (terminal: TerminalRecord) => void
}

/**
 * A missing exit code reads as 0: code 137 with signal 9 gives "Exited (137, signal 9)", and no
 * details at all give "Exited (0)".
 */
function exitedStatus({ exitCode = 0, signal }: { exitCode?: number; signal?: string }) {
  return signal ? `Exited (${exitCode}, signal ${signal})` : `Exited (${exitCode})`
}

export type Attachment = ReturnType<typeof createAttachment>

/**
 * Events enter through `receive`; output waits in the queue until the screen has drawn it, then
 * `consumed` updates the state and has it acknowledged. A failure on any of these ways ends in
 * `retry`, which drops the subscription and plans a new `attach`.
 */
export function createAttachment(view: SessionView, owner: AttachmentOwner) {
  const { state } = view
  const output = new TerminalOutputQueue(owner.screen, consumed, ({ message }) => {
    if (!view.isDisposed) retry(message)
  })
  const acknowledgements = createAcknowledgements((...drawn) => void acknowledge(...drawn))
  let end: (() => void) | undefined
  // The waits before attaching again. A complete screen or `reconnect` starts them over, so a
  // server that accepts and fails at once does not.
  const pauses = new Pauses(500, 5000)
  let reconnectTimer: ReturnType<typeof setTimeout> | undefined
  let noticeTimer: ReturnType<typeof setTimeout> | undefined

  function leave(): void {
    output.reset()
    owner.input().discard()
    view.subscription = undefined
    end?.()
    end = undefined
    state.connected = false
    state.lease = undefined
  }

  function attach(): void {
    if (view.isDisposed || !view.id) return
    clearTimeout(reconnectTimer)
    leave()
    state.unavailable = false
    const subscription = { id: view.id, subscriptionId: crypto.randomUUID() }
    // Set before subscribing, because the first event may arrive during that call and `receive`
    // ignores what is not current. The fresh subscription id tells late events of an earlier
    // attempt apart.
    view.subscription = subscription
    const remove = view.bridge().subscribe(subscription, (event) => receive(event, subscription))
    // The first word may have been that it failed.
    if (view.isCurrent(subscription)) end = remove
    else remove()
  }

  function hideNotice(): void {
    clearTimeout(noticeTimer)
    noticeTimer = undefined
    state.reconnecting = false
    state.reconnectError = ''
  }

  function stop(): void {
    clearTimeout(reconnectTimer)
    acknowledgements.cancel()
    hideNotice()
    leave()
  }

  function retry(cause: string): void {
    leave()
    state.controller = undefined
    state.status = 'Reconnecting…'
    state.error = ''
    state.reconnectError = cause
    if (!state.reconnecting) {
      // A timer that already runs is kept, so failures at 0 and 1000 ms still bring the notice at
      // 1500 ms, not at 2500.
      noticeTimer ??= setTimeout(() => {
        noticeTimer = undefined
        state.reconnecting = true
      }, NOTICE_MS)
    }
    clearTimeout(reconnectTimer)
    if (view.isDisposed) return
    reconnectTimer = setTimeout(attach, pauses.next())
  }

  function receive(event: TerminalEvent, subscription: TerminalSubscription): void {
    if (!view.isCurrent(subscription) || event.id !== subscription.id) return
    if (event.type === 'unavailable') {
      // Nothing is planned after this: the view stays unavailable until `attach` is called again.
      stop()
      Object.assign(state, { unavailable: true, running: false, controller: undefined, error: '' })
      state.status = 'Unavailable'
    } else if (event.type === 'error') {
      retry(event.error)
    } else if (event.type === 'control') {
      // Control does not wait in the queue, so it changes even while much output is still to be
      // drawn.
      owner.control().changed(event)
    } else {
      // Typing goes on: a program that prints faster than can be drawn must still hear Ctrl+C.
      if (event.type === 'snapshot' && event.reset) owner.startedOver()
      output.push(event)
    }
  }

  function consumed(event: TerminalDelivery): void {
    const { subscription } = view
    if (!view.isCurrent(subscription)) return
    if (event.type === 'snapshot' && event.complete) completed(event.terminal)
    // The exit passed through the queue, so the status changes after the output before it was
    // drawn.
    if (event.type === 'exit') {
      state.running = false
      state.lease = undefined
      state.status = exitedStatus(event)
    }
    acknowledgements.add(subscription, event.delivery)
  }

  function completed(terminal: TerminalRecord): void {
    const { shell, title, running } = terminal
    hideNotice()
    pauses.reset()
    Object.assign(state, { connected: true, error: '', shell, title, running })
    state.status = running ? shell : exitedStatus(terminal)
    owner.complete(terminal)
    if (!owner.control().takeFirst()) owner.fit()
  }

  // The check comes twice: the delayed sending may find the subscription gone, and a late refusal
  // for an old one must not tear down its successor.
  async function acknowledge(subscription: TerminalSubscription, delivery: number) {
    if (!view.isCurrent(subscription)) return
    const result = await answered(view.bridge().acknowledge(subscription, delivery))
    if (!result.ok && view.isCurrent(subscription)) retry(result.error)
  }

  return {
    attach,
    stop,
    retry,
    // Attaching clears the waiting timer, so no second attempt follows this one.
    reconnect(): void {
      pauses.reset()
      attach()
    },
    dispose(): void {
      // Stopping still resets the queue, so the queue is disposed of last.
      stop()
      output.dispose()
    },
  }
}
