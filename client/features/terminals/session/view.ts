/** What the parts of one terminal's view share: its state, and which attachment it has now. */
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { TerminalLease, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import { errorMessage } from '@zarvo/modules/errors'
import { reactive } from 'vue'
import { answered, type TerminalBridge } from './bridge.ts'

export interface SessionState {
  /** An English code, worded for the person by `terminalStatusText`. */
  status: string
  shell: string
  title: string
  error: string
  running: boolean
  /** The whole screen has come, and what follows arrives. */
  connected: boolean
  /** This view's control over the terminal. */
  lease: TerminalLease | undefined
  /** This view has asked for control and waits for the answer. */
  acquiring: boolean
  /** Whoever controls the terminal. */
  controller: string | undefined
  /** The person is told that the connection is gone, and why. */
  reconnecting: boolean
  reconnectError: string
  unavailable: boolean
}

export interface SessionView {
  readonly state: SessionState
  readonly bridge: () => TerminalBridge
  /** The terminal's id; empty until there is one. */
  id: string
  subscription: TerminalSubscription | undefined
  isDisposed: boolean
  isCurrent(subscription: TerminalSubscription | undefined): subscription is TerminalSubscription
  /** Shows why something that the person asked for did not happen. */
  report(failure: unknown): void
  /** Makes a call whose failure is only shown, while it still means something. */
  send(
    call: (subscription: TerminalSubscription, leaseId: string) => Promise<ServiceResult>,
  ): Promise<void>
}

export function createView(bridge: () => TerminalBridge, id = ''): SessionView {
  const state = reactive<SessionState>({
    status: 'Starting…',
    shell: 'Terminal',
    title: '',
    error: '',
    running: false,
    connected: false,
    lease: undefined,
    acquiring: false,
    controller: undefined,
    reconnecting: false,
    reconnectError: '',
    unavailable: false,
  })
  const view: SessionView = {
    state,
    bridge,
    id,
    subscription: undefined,
    isDisposed: false,
    isCurrent: (subscription): subscription is TerminalSubscription =>
      !view.isDisposed && subscription !== undefined && subscription === view.subscription,
    report(failure) {
      state.error = errorMessage(failure)
      if (!state.running) state.status = 'Not started'
    },
    async send(call) {
      const { subscription } = view
      if (!subscription || !state.lease) return
      const result = await answered(call(subscription, state.lease.id))
      if (!result.ok && view.isCurrent(subscription) && state.running) state.error = result.error
    },
  }
  return view
}
