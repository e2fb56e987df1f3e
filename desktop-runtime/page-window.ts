/** The window on the screen that a page of the browser stands in. */
import type { Page } from 'playwright-core'

export interface WindowBounds {
  x: number
  y: number
  width: number
  height: number
}

export class PageWindow {
  readonly #page: Promise<Page>

  constructor(page: Promise<Page>) {
    this.#page = page
  }

  /** A hidden window is a minimised one: the browser cannot take a window off the screen. */
  show(shown: boolean): void {
    void this.#arrange({ windowState: shown ? 'normal' : 'minimized' })
  }

  place({ x, y, width, height }: WindowBounds): void {
    void this.#arrange({ left: x, top: y, width, height })
  }

  async #arrange(bounds: object): Promise<void> {
    try {
      const page = await this.#page
      const devtools = await page.context().newCDPSession(page)
      const { windowId } = await devtools.send('Browser.getWindowForTarget')
      await devtools.send('Browser.setWindowBounds', { windowId, bounds })
      await devtools.detach()
    } catch {
      // The page is gone or the browser never came; loading the page tells that.
    }
  }
}
