/** The pauses between attempts at something that may be away for long: each twice the one before. */

import { setTimeout as pause } from 'node:timers/promises'

const FIRST = 1000
const LONGEST = 60_000

export class Pauses {
  #next = FIRST

  /** Waits before the next attempt; ends early, without a failure, when nobody will make one. */
  async take(signal: AbortSignal): Promise<void> {
    const length = this.#next
    this.#next = Math.min(length * 2, LONGEST)
    await pause(length, undefined, { signal, ref: false }).catch(() => undefined)
  }

  /** The last attempt succeeded. */
  reset(): void {
    this.#next = FIRST
  }
}
