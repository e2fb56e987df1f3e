import type { WebContents } from 'electron'

/**
 * The pages that follow something, each at most once. A page stays subscribed over reloads and
 * leaves with its window.
 */
export class Subscribers {
  readonly #pages = new Set<WebContents>()

  has(page: WebContents): boolean {
    return this.#pages.has(page)
  }

  /** `subscribe` starts telling the page, and answers how to end it. */
  add(page: WebContents, subscribe: (push: Push) => () => void): void {
    const end = subscribe((channel, payload) => {
      if (!page.isDestroyed()) page.send(channel, payload)
    })
    this.#pages.add(page)
    page.once('destroyed', () => {
      this.#pages.delete(page)
      end()
    })
  }
}

type Push = (channel: string, payload: unknown) => void
