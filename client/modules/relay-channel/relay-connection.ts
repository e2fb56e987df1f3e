/** A channel to one of the person's environments, as everything that uses one holds it. */

import { tell } from '@zarvo/basics/listeners'
import { RelayChannelError } from './error.ts'

export type RelayState =
  | 'connecting'
  | 'open'
  /** It waits to try again, or tries again. */
  | 'offline'
  /** For good. */
  | 'closed'

export type StateListener = (state: RelayState, error?: RelayChannelError) => void

export interface RelayConnection {
  readonly state: RelayState
  /** Settles once the channel is open, and fails when it ends before. */
  ready(): Promise<void>
  onState(listener: StateListener): () => void
  /** Answers what the environment does. Whoever repeats a request by themselves gives its id again. */
  request(method: string, params?: unknown, options?: { id?: string }): Promise<unknown>
  /**
   * Starts anew on every channel. `onReply` hears the subscription's own answer each time, and
   * `onEnd` once that nothing more comes, unless it was cancelled.
   */
  subscribe(
    method: string,
    params: unknown,
    onEvent: (data: unknown) => void,
    onEnd?: (error?: RelayChannelError) => void,
    onReply?: (value: unknown) => void,
  ): RelaySubscription
  close(): void
}

export interface RelaySubscription {
  cancel(): void
}

/** The listeners of a channel's state, and whoever waits for it to open. */
export class ChannelState {
  readonly #listeners = new Set<StateListener>()
  present: RelayState = 'connecting'
  /** Why this connection ended. */
  finished: RelayChannelError | undefined
  #error: RelayChannelError | undefined

  readonly become = (state: RelayState, error?: RelayChannelError): void => {
    this.present = state
    this.#error = error
    for (const listener of this.#listeners) tell(listener, state, error)
  }

  readonly onState = (listener: StateListener): (() => void) => {
    const entry: StateListener = (state, error) => listener(state, error)
    this.#listeners.add(entry)
    return () => void this.#listeners.delete(entry)
  }

  readonly ready = (): Promise<void> =>
    new Promise((resolve, reject) => {
      if (this.present === 'open') return resolve()
      if (this.present === 'closed') return reject(this.#error ?? new RelayChannelError('closed'))
      const stop = this.onState((state, error) => {
        if (state !== 'open' && state !== 'closed') return
        stop()
        if (state === 'open') resolve()
        else reject(error ?? new RelayChannelError('closed'))
      })
    })
}
