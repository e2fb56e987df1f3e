/**
 * What modules answer to the person's other devices, over encrypted channels. The names and what each
 * takes and answers stand in the contracts, such as `TERMINAL_CHANNEL_METHODS`.
 */

import { Refusal } from '@zarvo/basics/refusal'

/** The device that asks. Its key stays the same on every channel that it opens. */
export interface ChannelDevice {
  /** The fingerprint of its key. */
  key: string
  label: string
}

export interface ChannelSubscription {
  /** The subscription's own answer; its events follow. */
  reply: unknown
  /** The device cancelled, or its channel ended: a dropped one comes back soon. */
  stop(): void
}

/**
 * `act` takes effect in the order in which the device asked, so it never waits. `answer` may: others
 * are answered beside it.
 */
export type ChannelMethod =
  | { act(params: unknown, device: ChannelDevice): unknown }
  | { answer(params: unknown, device: ChannelDevice): Promise<unknown> }
  | {
      subscribe(
        params: unknown,
        device: ChannelDevice,
        /** `end` comes with the last event. */
        send: (event: unknown, end?: boolean) => void,
      ): ChannelSubscription
    }

export type ChannelMethods = Record<string, ChannelMethod>

/** Says no to a device. Its program acts on the cause; `invalid` is a request that breaks the rules. */
export class ChannelRefusal extends Refusal {
  constructor(
    message: string,
    readonly code: string,
  ) {
    super(message)
  }
}

export function invalidRequest(): ChannelRefusal {
  return new ChannelRefusal('The request could not be read.', 'invalid')
}
