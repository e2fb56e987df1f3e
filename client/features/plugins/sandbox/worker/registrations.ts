/** Everything that the plugin registered, so that it can end with the plugin. */
import type { Disposable } from '@zarvo/plugin-sdk/worker-api'

export class Registrations {
  readonly #items = new Set<Disposable>()

  add(remove: () => unknown): Disposable {
    const item = {
      dispose: () => {
        if (this.#items.delete(item)) return remove() as void
      },
    }
    this.#items.add(item)
    return item
  }

  /** The newest first, as what came later may stand on the earlier. One that fails stops no other. */
  async disposeAll(): Promise<void> {
    const items = [...this.#items].reverse()
    await Promise.allSettled(
      items.map((item) => Promise.resolve(item).then(({ dispose }) => dispose())),
    )
  }
}
