/**
 * Where the cloud in use answers. The one of this computer ends when its thread fails, and comes back at
 * any port: until then nothing may be sent to the old one, which another person's program may have.
 */

import { Listeners } from '@zarvo/basics/listeners'

export class CloudPlace {
  /** Nothing while no cloud can be asked. */
  origin: string | undefined
  readonly #found = new Listeners<string>()

  found(origin: string): void {
    this.origin = origin
    this.#found.tell(origin)
  }

  lost(): void {
    this.origin = undefined
  }

  /** Resolves with the origin as soon as there is one. */
  whenFound(): Promise<string> {
    if (this.origin !== undefined) return Promise.resolve(this.origin)
    return new Promise((resolve) => {
      const stop = this.#found.add((origin) => {
        stop()
        resolve(origin)
      })
    })
  }
}
