/** The tabs of one browser, as far as they share a channel: its locks, and who is seen. */

import {
  sharedEnvironment,
  type SharedOptions,
} from '../../client/modules/relay-channel/shared-connection.ts'
import type { Wire } from './wire.ts'

interface Holder {
  lose(): void
}

/** One lock, which can be taken from its holder. */
class Lock {
  #holder: Holder | undefined
  readonly #line: (() => void)[] = []

  readonly request = ((_name: string, options: LockOptions, work: () => unknown) =>
    new Promise<unknown>((resolve, reject) => {
      const hold = async () => {
        // Losing the lock only rejects the holder's promise; its work runs on until it ends by
        // itself.
        const holder: Holder = { lose: () => reject(new DOMException('Stolen', 'AbortError')) }
        this.#holder = holder
        try {
          resolve(await work())
        } catch (failure) {
          reject(failure as Error)
        }
        // A holder that was robbed stops here, or it would clear the lock of its successor and let
        // a waiting tab in beside it.
        if (this.#holder !== holder) return
        this.#holder = undefined
        this.#line.shift()?.()
      }
      const take = () => void hold()
      options.signal?.addEventListener('abort', () => {
        this.#line.splice(this.#line.indexOf(take), 1)
        reject(new DOMException('Given up', 'AbortError'))
      })
      if (options.steal) {
        // The old holder has to lose first: take puts the new holder in place at once, and lose
        // would then reject the newcomer. Stealing also goes ahead of those in line.
        this.#holder?.lose()
        take()
      } else if (this.#holder) this.#line.push(take)
      else take()
    })) as unknown as LockManager['request']
}

export class Browser {
  readonly #lock = new Lock()
  readonly #wire: Wire

  constructor(wire: Wire) {
    this.#wire = wire
  }

  openTab(isShown = true) {
    // Each tab has its own visibility and listeners, while lock, wire and device key are the same
    // for all tabs of the browser.
    let visible = isShown
    const watching = new Set<() => void>()
    const options: Partial<SharedOptions> = {
      locks: this.#lock,
      visibility: {
        visible: () => visible,
        onChange(listener) {
          watching.add(listener)
          return () => watching.delete(listener)
        },
      },
      connect: (channel) => this.#wire.connect(channel),
    }
    const { environmentId, publicKey: environmentKey } = this.#wire.environment
    const ticket = async () => ({ relay: 'http://relay', ticket: 'ticket' })
    const own = { environmentId, environmentKey, device: this.#wire.device, ticket }
    return {
      channel: sharedEnvironment({ ...own, ...options }),
      show(isVisible: boolean) {
        // Set before the listeners are called, since they may ask visible() and have to get the
        // new value.
        visible = isVisible
        for (const hear of watching) hear()
      },
    }
  }
}
