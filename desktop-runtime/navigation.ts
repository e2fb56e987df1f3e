/** Follows where a page goes, and where it could go back to. */
import { setTimeout as delay } from 'node:timers/promises'
import type { CDPSession, Page } from 'playwright-core'
import { fromBrowserAddress } from './addresses.ts'

export interface NavigationListener {
  /** The main frame leaves its document, reloads included. */
  started(url: string): void
  /** The page has a new address, before anything else is known of it. */
  committed(url: string): void
  navigated(url: string): void
  navigatedInPage(url: string): void
  /** The page tries to open a window. The browser is kept from it, so this is all that happens. */
  windowAsked(url: string, features: string[]): void
  /** The person was asked whether to leave the page with unsaved work, and has answered. */
  leavingAnswered(leaves: boolean): void
}

export class Navigation {
  #devtools: CDPSession | undefined
  #entries: number[] = []
  #current = 0

  canGoBack = (): boolean => this.#current > 0
  canGoForward = (): boolean => this.#current < this.#entries.length - 1
  goBack = (): void => this.#go(this.#current - 1)
  goForward = (): void => this.#go(this.#current + 1)

  stop(): void {
    void this.#devtools?.send('Page.stopLoading')
  }

  async follow(page: Page, listener: NavigationListener): Promise<void> {
    const devtools = await page.context().newCDPSession(page)
    this.#devtools = devtools
    const { frameTree } = await devtools.send('Page.getFrameTree')
    const main = frameTree.frame.id
    await devtools.send('Page.enable')
    devtools.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      if (frameId !== main || /sameDocument/i.test(navigationType)) return
      listener.started(fromBrowserAddress(url))
    })
    devtools.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return
      const url = fromBrowserAddress(frame.url)
      listener.committed(url)
      void this.#readHistory().then(() => listener.navigated(url))
    })
    devtools.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== main) return
      const address = fromBrowserAddress(url)
      listener.committed(address)
      void this.#readHistory().then(() => listener.navigatedInPage(address))
    })
    devtools.on('Page.windowOpen', ({ url, windowFeatures }) => {
      listener.windowAsked(fromBrowserAddress(url), windowFeatures)
    })
    let question = ''
    devtools.on('Page.javascriptDialogOpening', ({ type }) => {
      question = type
    })
    devtools.on('Page.javascriptDialogClosed', ({ result }) => {
      if (question === 'beforeunload') listener.leavingAnswered(result)
    })
  }

  async #readHistory(): Promise<void> {
    const history = await this.#history()
    if (!history) return
    // Every window begins in a blank document, which is none of its pages.
    const entries = history.entries.filter(({ url }) => url.startsWith('http'))
    const blank = history.entries.length - entries.length
    this.#entries = entries.map(({ id }) => id)
    this.#current = history.currentIndex - blank
    // No key or gesture may lead back to it. Clearing leaves one page, so it is done at the first.
    if (blank > 0 && entries.length === 1) {
      await this.#devtools?.send('Page.resetNavigationHistory').catch(() => undefined)
    }
  }

  async #history() {
    for (let asked = 0; asked < 100; asked++) {
      try {
        return await this.#devtools?.send('Page.getNavigationHistory')
      } catch (failure) {
        // A page tells of its new document a moment before the browser has taken that over.
        if (!String(failure).includes('Not attached to an active page')) return
        await delay(10)
      }
    }
  }

  #go(index: number): void {
    const entryId = this.#entries[index]
    if (entryId !== undefined) {
      void this.#devtools?.send('Page.navigateToHistoryEntry', { entryId })
    }
  }
}
