/**
 * Where the cloud in use answers. The one of this computer ends when its thread fails, and comes back at
 * any port: until then nothing may be sent to the old one, which another person's program may have.
 */

import { Listeners } from '@zarvo/basics/listeners'
import type { Refusal } from '@zarvo/basics/refusal'

export class CloudPlace {
  /** Nothing while no cloud can be asked. */
  origin: string | undefined
  /** Why there is none, once it failed to start. */
  reason: Refusal | undefined
  readonly #news = new Listeners<void>()

  found(origin: string): void {
    this.origin = origin
    this.reason = undefined
    this.#news.tell()
  }

  lost(reason?: Refusal): void {
    this.origin = undefined
    this.reason = reason
    this.#news.tell()
  }

  /** Calls back when it comes or goes. */
  readonly listen = (listener: () => void): (() => void) => this.#news.add(listener)

  /** Resolves once there is a cloud or a reason why there is none. */
  async settled(): Promise<void> {
    while (this.origin === undefined && this.reason === undefined) await this.#change()
  }

  /** Resolves with the origin as soon as there is one. */
  async whenFound(): Promise<string> {
    while (this.origin === undefined) await this.#change()
    return this.origin
  }

  #change(): Promise<void> {
    return new Promise((resolve) => {
      const stop = this.#news.add(() => {
        stop()
        resolve()
      })
    })
  }
}
