/** One page of the browser, with the events and calls that the main process knows of it. */
import { setTimeout as delay } from 'node:timers/promises'
import type { Dialog, Page } from 'playwright-core'
import { fromBrowserAddress, toBrowserAddress } from './addresses.ts'
import { hasDisplay } from './browser-process.ts'
import type { BrowserWindowConstructorOptions } from './browser-window.ts'
import { emitterOf, PreventableEvent } from './events.ts'
import { LongAnswers, LongTexts } from './long-texts.ts'
import type { RuntimeAnswer } from './messages.ts'
import { NativeImage } from './native-image.ts'
import { Navigation } from './navigation.ts'
import { Outbox } from './outbox.ts'
import { WINDOW_MARK, type Session } from './session.ts'

/** The main frame of a page. Only it can reach the main process, so no other frame is ever seen. */
export interface WebFrameMain {
  readonly url: string
}

export interface WindowOpenDetails {
  url: string
  frameName: string
  features: string
  disposition: 'foreground-tab' | 'background-tab' | 'new-window'
}

interface WindowOpenAnswer {
  action: 'allow' | 'deny'
  createWindow?: (options: BrowserWindowConstructorOptions) => WebContents
}

export interface PageOptions {
  preload?: string
  width: number
  height: number
  title: string
}

const ASK_AGAIN = 1000
const ANSWER_UNSEEN = 5000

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
      | 'stop'
      | 'getURL'
      | 'getTitle'
      | 'isLoading'
      | 'isDestroyed'
      | 'getZoomFactor'
      | 'focus'
      | 'close'
      | 'executeJavaScript'
    >
{
  readonly id = ++created
  readonly mainFrame: WebFrameMain
  readonly session: Session
  readonly navigationHistory = new Navigation()
  readonly outbox = new Outbox()
  /** Of the page's next message. */
  readonly longTexts = new LongTexts()
  readonly longAnswers = new LongAnswers()
  /** The page, once it is there; fails when the browser cannot be started. */
  readonly page: Promise<Page>

  #url = ''
  #title = ''
  #loading = false
  #destroyed = false
  /** Whether the browser asks the person, right now, if the page may be left. */
  #personAsked = false
  #leaves = false
  #openHandler: (details: WindowOpenDetails) => WindowOpenAnswer = () => ({ action: 'deny' })
  /** Addresses that the main process itself sent the page to. */
  readonly #ordered = new Set<string>()

  constructor(session: Session, options: PageOptions) {
    super()
    this.session = session
    const currentUrl = () => this.#url
    this.mainFrame = {
      get url() {
        return currentUrl()
      },
    }
    this.page = session.open(this, options).then((page) => this.#follow(page))
    // Whoever loads an address hears of it; there is no page left that could be closed.
    this.page.catch(() => this.#end())
  }

  async #follow(page: Page): Promise<Page> {
    page.on('close', () => this.#end())
    page.on('crash', () => this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }))
    page.on('domcontentloaded', () => this.emit('dom-ready'))
    page.on('load', () => void this.#loaded(page))
    page.on('dialog', (dialog) => void this.#asks(dialog))
    await this.navigationHistory.follow(page, {
      started: (url) => {
        this.#loading = true
        const details = { url, isMainFrame: true, isSameDocument: false }
        this.emit('did-start-navigation', Object.assign(new PreventableEvent(), details))
        this.emit('did-start-loading')
      },
      committed: (url) => {
        this.#url = url
      },
      navigated: (url) => this.emit('did-navigate', {}, url),
      navigatedInPage: (url) => this.emit('did-navigate-in-page', {}, url, true),
      windowAsked: (url, features) => this.#askForWindow(url, features.join(',')),
      leavingAnswered: (leaves) => this.#tellAnswer(leaves),
    })
    return page
  }

  /**
   * Chromium itself asks the person before a page with unsaved work is left. Where nobody can see
   * the question, the page is left after a while.
   */
  async #asks(dialog: Dialog): Promise<void> {
    if (dialog.type() !== 'beforeunload') return
    this.#personAsked = true
    if (hasDisplay) return
    await delay(ANSWER_UNSEEN)
    // It may have been answered from outside.
    await dialog.accept().catch(() => undefined)
  }

  /** The main process asks in its turn, and is given the answer that the browser had. */
  #tellAnswer(leaves: boolean): void {
    if (this.#destroyed) return
    this.#leaves = leaves
    this.emit('will-prevent-unload', new PreventableEvent())
    this.#leaves = false
  }

  /** Whether the person has just agreed to leave the page with unsaved work. */
  get personLeaves(): boolean {
    return this.#leaves
  }

  async #loaded(page: Page): Promise<void> {
    this.#loading = false
    this.emit('did-finish-load')
    this.emit('did-stop-loading')
    // The page may be left while it is asked about itself.
    const about = await page.evaluate(ABOUT_PAGE).catch(() => undefined)
    if (!about) return
    const { title, icons } = about as { title: string; icons: string[] }
    this.#title = title
    this.emit('page-title-updated', new PreventableEvent(), title, true)
    if (icons.length > 0) this.emit('page-favicon-updated', {}, icons)
  }

  #end(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    this.emit('destroyed')
  }

  async loadURL(url: string, _options?: Electron.LoadURLOptions): Promise<void> {
    const address = toBrowserAddress(url)
    this.#url = url
    const page = await this.page
    await this.session.grantPermissions(this, url)
    this.#ordered.add(new URL(address).href)
    await page.goto(address, { timeout: 0 }).catch((failure: Error) => {
      this.#loading = false
      const aborted = page.isClosed() || /ERR_ABORTED|interrupted/.test(failure.message)
      // The driver's own message goes on with all that it did.
      const [reason] = /ERR_\w+/.exec(failure.message) ?? ['ERR_FAILED']
      const code = aborted ? 'ERR_ABORTED' : reason
      throw Object.assign(new Error(code), { code })
    })
  }

  reload(): void {
    this.#ordered.add(toBrowserAddress(this.#url))
    void this.#withPage((page) => page.reload({ timeout: 0, waitUntil: 'commit' }))
  }

  stop(): void {
    this.navigationHistory.stop()
  }

  /** Does something to the page, unless the page is gone before it is done. */
  async #withPage(act: (page: Page) => Promise<unknown>): Promise<void> {
    await this.page.then(act).catch(() => undefined)
  }

  /** Whether the page may go to an address. One that may not stays as it was, and hears on. */
  mayNavigate(address: string): boolean {
    const mayGo = this.#ordered.delete(address) || this.#pageMayGo(address)
    if (mayGo) {
      this.outbox.clear()
      this.longTexts.clear()
      this.longAnswers.clear()
    } else {
      this.#loading = false
      this.emit('did-stop-loading')
    }
    return mayGo
  }

  /** What a page starts itself is put before the listeners. */
  #pageMayGo(address: string): boolean {
    const url = fromBrowserAddress(address)
    const details = { url, isMainFrame: true, isSameDocument: false }
    const event = Object.assign(new PreventableEvent(), details)
    this.emit('will-navigate', event, url)
    return !event.defaultPrevented
  }

  setWindowOpenHandler(handler: (details: WindowOpenDetails) => WindowOpenAnswer): void {
    this.#openHandler = handler
  }

  #askForWindow(url: string, features: string): void {
    if (url.endsWith(WINDOW_MARK)) return
    const disposition = features ? 'new-window' : 'foreground-tab'
    const answer = this.#openHandler({ url, frameName: '', features, disposition })
    if (answer.action === 'allow') answer.createWindow?.({})
  }

  send(channel: string, ...args: unknown[]): void {
    this.outbox.send({ channel, args })
  }

  nextMessages(): Promise<RuntimeAnswer> {
    return this.outbox.next()
  }

  async executeJavaScript(code: string): Promise<unknown> {
    const page = await this.page
    return page.evaluate(code)
  }

  async capturePage(): Promise<NativeImage> {
    const page = await this.page
    return new NativeImage(await page.screenshot({ type: 'jpeg', quality: 92 }))
  }

  getURL(): string {
    return this.#url
  }

  getTitle(): string {
    return this.#title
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
    void this.#withPage((page) => page.bringToFront())
  }

  close(options?: Electron.CloseOpts): void {
    if (options?.waitForBeforeUnload) {
      void this.#withPage((page) => this.#askToClose(page))
    } else {
      void this.#withPage((page) => page.close())
      this.#end()
    }
  }

  /** Asks again where the browser forgot: it does when the page was just going elsewhere. */
  async #askToClose(page: Page): Promise<void> {
    this.#personAsked = false
    while (!page.isClosed() && !this.#personAsked) {
      await page.close({ runBeforeUnload: true })
      await delay(ASK_AGAIN)
    }
  }
}

const ABOUT_PAGE = `({
  title: document.title,
  icons: [...document.querySelectorAll('link[rel~=icon]')].map((link) => link.href),
})`
