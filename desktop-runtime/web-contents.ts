/** One page of the browser, with the events and calls that the main process knows of it. */
import type { CDPSession, Page } from 'playwright-core'
import { fromBrowserAddress, toBrowserAddress } from './addresses.ts'
import { emitterOf, PreventableEvent } from './events.ts'
import type { RuntimeAnswer, RuntimeMessage } from './messages.ts'
import type { Session } from './session.ts'

/** The main frame of a page. Only it can reach the main process, so no other frame is ever seen. */
export interface WebFrameMain {
  readonly url: string
}

type WindowOpenHandler = (details: {
  url: string
  frameName: string
  features: string
  disposition: 'foreground-tab'
}) => { action: 'allow' | 'deny' }

export interface PageOptions {
  preload?: string
  width: number
  height: number
  title: string
}

let created = 0

export class WebContents
  extends emitterOf<Electron.WebContents>()
  implements
    Pick<
      Electron.WebContents,
      | 'id'
      | 'send'
      | 'loadURL'
      | 'reload'
      | 'getURL'
      | 'isLoading'
      | 'isDestroyed'
      | 'getZoomFactor'
      | 'focus'
    >
{
  readonly id = ++created
  readonly mainFrame: WebFrameMain
  readonly session: Session

  #page: Page | undefined
  #opening: Promise<Page>
  #url = ''
  #loading = false
  #destroyed = false
  #openHandler: WindowOpenHandler = () => ({ action: 'deny' })
  /** Addresses that the main process itself sent the page to. */
  readonly #ordered = new Set<string>()

  /** Messages to the page, and its open question for them. */
  #outbox: RuntimeMessage[] = []
  #question: ((answer: RuntimeAnswer) => void) | undefined

  constructor(session: Session, options: PageOptions) {
    super()
    this.session = session
    const currentUrl = () => this.#url
    this.mainFrame = {
      get url() {
        return currentUrl()
      },
    }
    this.#opening = session.open(this, options).then((page) => this.#follow(page))
    // A browser that cannot start is reported by the first call that needs the page.
    this.#opening.catch(() => undefined)
  }

  async #follow(page: Page): Promise<Page> {
    this.#page = page
    page.on('close', () => this.#end())
    page.on('crash', () => this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }))
    page.on('domcontentloaded', () => this.emit('dom-ready'))
    page.on('load', () => {
      this.#loading = false
      this.emit('did-finish-load')
      this.emit('did-stop-loading')
    })
    page.on('framenavigated', (frame) => {
      if (frame === page.mainFrame()) this.#url = fromBrowserAddress(frame.url())
    })
    // Chromium itself asks the person before a page with unsaved work is left. Without a listener
    // the driver would answer in their place.
    page.on('dialog', () => undefined)
    await followNavigations(page, (url) => {
      this.#outbox = []
      this.#question = undefined
      this.#loading = true
      const details = { url, isMainFrame: true, isSameDocument: false }
      this.emit('did-start-navigation', { ...new PreventableEvent(), ...details })
      this.emit('did-start-loading')
    })
    return page
  }

  #end(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    this.#question?.({})
    this.emit('destroyed')
  }

  /** The page once it is there; fails when the browser could not be started. */
  page(): Promise<Page> {
    return this.#opening
  }

  async loadURL(url: string): Promise<void> {
    const page = await this.#opening
    const address = toBrowserAddress(url)
    this.#ordered.add(new URL(address).href)
    this.#url = url
    await page.goto(address, { timeout: 0 }).catch((failure: Error) => {
      const aborted = page.isClosed() || /ERR_ABORTED|interrupted/.test(failure.message)
      throw Object.assign(failure, { code: aborted ? 'ERR_ABORTED' : 'ERR_FAILED' })
    })
  }

  reload(): void {
    if (!this.#page) return
    this.#ordered.add(this.#page.url())
    // A reload that is overtaken by another navigation has nothing left to tell.
    this.#page.reload({ timeout: 0, waitUntil: 'commit' }).catch(() => undefined)
  }

  /** Whether the page may go to an address; what it starts itself is put before the listeners. */
  mayNavigate(address: string): boolean {
    if (this.#ordered.delete(address)) return true
    const event = Object.assign(new PreventableEvent(), {
      url: fromBrowserAddress(address),
      isMainFrame: true,
      isSameDocument: false,
    })
    this.emit('will-navigate', event, event.url)
    return !event.defaultPrevented
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#openHandler = handler
  }

  /** A window that the page tried to open. The runtime opens none; the handler may act on it. */
  openRequested(url: string): void {
    this.#openHandler({ url, frameName: '', features: '', disposition: 'foreground-tab' })
  }

  send(channel: string, ...args: unknown[]): void {
    this.#outbox.push({ channel, args })
    this.#deliver()
  }

  nextMessages(): Promise<RuntimeAnswer> {
    return new Promise((resolve) => {
      this.#question = resolve
      this.#deliver()
    })
  }

  #deliver(): void {
    if (!this.#question || this.#outbox.length === 0) return
    this.#question({ messages: this.#outbox })
    this.#question = undefined
    this.#outbox = []
  }

  getURL(): string {
    return this.#url
  }

  isLoading(): boolean {
    return this.#loading
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  getZoomFactor(): number {
    return 1
  }

  focus(): void {
    void this.#page?.bringToFront()
  }

  /** Ends the page, after asking it about unsaved work or without a word. */
  async close({ waitForBeforeUnload }: { waitForBeforeUnload: boolean }): Promise<void> {
    const page = await this.#opening
    await page.close({ runBeforeUnload: waitForBeforeUnload })
  }
}

/** Tells when the main frame leaves its document, reloads included. */
async function followNavigations(page: Page, started: (url: string) => void): Promise<void> {
  const devtools: CDPSession = await page.context().newCDPSession(page)
  const { frameTree } = await devtools.send('Page.getFrameTree')
  await devtools.send('Page.enable')
  devtools.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
    const sameDocument = /sameDocument/i.test(navigationType)
    if (frameId === frameTree.frame.id && !sameDocument) started(fromBrowserAddress(url))
  })
}
