/** One web page of a plugin, in a native view over the main window's page. */
import { WebContentsView, type BrowserWindow, type WebContents } from 'electron'
import type {
  BrowserBounds,
  BrowserPageEvent,
  BrowserTabState,
} from '@zarvo/contracts/daemon/shell'
import { LONGEST_ADDRESS } from '@zarvo/plugin-sdk/browser-command'
import type { ShellTexts } from '../texts.ts'
import { fetchFavicon } from './favicon.ts'
import { outsidePageSettings, securePage, type PageOwner } from './page-rules.ts'

const LONGEST_TITLE = 512
const SNAPSHOT_QUALITY = 92
/** The runtime's code for a load that was stopped or overtaken, which is no failure. */
const ABORTED = -3

export interface BrowserTabOptions {
  id: string
  window: BrowserWindow
  partition: string
  texts: () => ShellTexts
  /**
   * Answers the address to use, or undefined when it may not be opened.
   */
  allowed: (address: string) => string | undefined
  changed: (state: BrowserTabState) => void
  /** Given when the view wants to hear of links that its pages open and of their menus. */
  pageEvent: ((event: BrowserPageEvent) => void) | undefined
}

export class BrowserTab {
  readonly #options: BrowserTabOptions
  readonly #view: WebContentsView
  /** Kept beside its view, which forgets it when the page closes itself. */
  readonly #contents: WebContents
  readonly #owner: PageOwner
  /**
   * The last address asked for or allowed, which can differ from where the contents are.
   */
  #url = ''
  #error: string | null = null
  #favicon: string | undefined
  /**
   * The page whose icon is held, compared by origin to decide whether the icon still fits.
   */
  #faviconFor = ''
  #closed = false

  constructor(options: BrowserTabOptions) {
    const { id, window, partition, allowed, pageEvent } = options
    this.#options = options
    this.#view = new WebContentsView({ webPreferences: outsidePageSettings(partition) })
    this.#contents = this.#view.webContents
    // Hidden until place() gives it room; otherwise it could cover the window's page before its
    // bounds are known.
    this.#view.setVisible(false)
    window.contentView.addChildView(this.#view)
    const isAlive = () => this.#isAlive()
    // Shared with securePage. pageEvent stays undefined when the view did not ask for it, which
    // #listen reads as no link menu; otherwise events are dropped once the tab has ended.
    this.#owner = {
      tabId: id,
      partition,
      window,
      popups: new Set(),
      allowed,
      isAlive,
      pageEvent: pageEvent && ((event) => isAlive() && pageEvent(event)),
    }
    this.#listen()
    securePage(this.#contents, this.#owner)
  }

  /**
   * Needed after every wait and in late events: the tab may be closed here, the page may close
   * itself, or the window may go first.
   */
  #isAlive(): boolean {
    return !this.#closed && !this.#contents.isDestroyed() && !this.#options.window.isDestroyed()
  }

  state(): BrowserTabState {
    const { navigationHistory } = this.#contents
    return {
      id: this.#options.id,
      url: this.#url.slice(0, LONGEST_ADDRESS),
      title: this.#contents.getTitle().slice(0, LONGEST_TITLE),
      loading: this.#contents.isLoading(),
      canGoBack: navigationHistory.canGoBack(),
      canGoForward: navigationHistory.canGoForward(),
      mode: 'native',
      error: this.#error,
      ...(this.#favicon && { favicon: this.#favicon }),
    }
  }

  /**
   * Sets the address at once, so state() shows the requested page before navigation begins. The
   * promise is not awaited; failures arrive through #fail, and a load that was stopped or
   * overtaken is left out, as in did-fail-load.
   */
  load(url: string): void {
    this.#error = null
    this.#url = url
    this.#contents.loadURL(url).catch((failure: Error & { code?: string }) => {
      if (failure.code !== 'ERR_ABORTED') this.#fail(failure.message)
    })
  }

  act(action: 'back' | 'forward' | 'reload' | 'stop'): void {
    const { navigationHistory } = this.#contents
    if (action === 'reload') this.#contents.reload()
    else if (action === 'stop') this.#contents.stop()
    else if (action === 'back' && navigationHistory.canGoBack()) navigationHistory.goBack()
    else if (action === 'forward' && navigationHistory.canGoForward()) navigationHistory.goForward()
  }

  /** Shows the tab in a part of the window, or hides it. */
  place(bounds: BrowserBounds | null): void {
    const shown = bounds !== null && bounds.width > 0 && bounds.height > 0
    // Bounds are set before the view is shown, so it does not appear at its old place first.
    // Hiding leaves them unchanged.
    if (shown) this.#view.setBounds(bounds)
    this.#view.setVisible(shown)
  }

  /** A picture of the page; null when there is nothing to see. */
  async capture(): Promise<string | null> {
    if (!this.#isAlive()) return null
    // The runtime fails to picture a page that has not been drawn yet.
    const image = await this.#contents.capturePage().catch(() => undefined)
    if (!image || image.isEmpty()) return null
    return `data:image/jpeg;base64,${image.toJPEG(SNAPSHOT_QUALITY).toString('base64')}`
  }

  close(): void {
    // Comes first, so that events set off by the steps below find the tab ended and report
    // nothing.
    this.#closed = true
    for (const popup of this.#owner.popups) popup.destroy()
    const { window } = this.#options
    if (!window.isDestroyed()) window.contentView.removeChildView(this.#view)
    // Taking the view out of the window does not end its page, so the contents are closed
    // separately.
    if (!this.#contents.isDestroyed()) this.#contents.close()
  }

  #listen(): void {
    const contents = this.#contents
    contents.on('did-start-loading', () => {
      this.#error = null
      this.#changed()
    })
    contents.on('did-start-navigation', ({ isMainFrame, url }) => {
      // Adopts the address without reporting it; the loading and navigation events around it send
      // the state.
      if (isMainFrame) this.#adopt(url)
    })
    contents.on('did-stop-loading', () => this.#changed())
    contents.on('did-navigate', (_event, url) => {
      // Moving from /a to /b on one site keeps the icon, so it does not flicker; another origin
      // drops it until a new one is fetched.
      if (originOf(this.#faviconFor) !== originOf(url)) this.#favicon = undefined
      this.#adopt(url)
      this.#changed()
    })
    // Covers changes of address without a load, such as a new fragment or history.pushState.
    contents.on('did-navigate-in-page', (_event, url, isMainFrame) => {
      if (!isMainFrame) return
      this.#adopt(url)
      this.#changed()
    })
    contents.on('page-title-updated', () => this.#changed())
    contents.on('did-fail-load', (_event, code, description, _url, isMainFrame) => {
      // A frame inside the page may fail without the page counting as failed.
      if (isMainFrame && code !== ABORTED) this.#fail(description)
    })
    contents.on('render-process-gone', () => {
      this.#error = this.#options.texts().pageStopped
      this.#changed()
    })
    contents.on('page-favicon-updated', (_event, addresses) => void this.#showFavicon(addresses))
    if (this.#owner.pageEvent) {
      contents.on('context-menu', (_event, { x, y, linkURL, linkText }) => {
        void this.#openMenu({ x, y, linkURL, linkText })
      })
    }
  }

  #adopt(url: string): void {
    // A refused address leaves the previous one standing, so the state never names a page that may
    // not be opened.
    this.#url = this.#options.allowed(url) ?? this.#url
  }

  #changed(): void {
    if (this.#isAlive()) this.#options.changed(this.state())
  }

  #fail(reason: string): void {
    this.#error = this.#options.texts().pageFailed(reason)
    this.#changed()
  }

  async #showFavicon(addresses: string[]): Promise<void> {
    // Taken before the fetch, to compare with the page's origin afterwards.
    const page = originOf(this.#contents.getURL())
    const favicon = await fetchFavicon(this.#contents.session, addresses)
    // The page may have gone elsewhere meanwhile, and its icon with it.
    if (!favicon || !this.#isAlive() || originOf(this.#contents.getURL()) !== page) return
    this.#favicon = favicon
    this.#faviconFor = this.#contents.getURL()
    this.#changed()
  }

  /** The interface draws the menu of a link over a picture of the page, which it covers. */
  async #openMenu(at: { x: number; y: number; linkURL: string; linkText: string }): Promise<void> {
    // A click outside a link, or on one that may not be opened, brings up no menu.
    const url = this.#options.allowed(at.linkURL)
    if (!url) return
    const snapshot = await this.capture()
    if (!snapshot || !this.#isAlive()) return
    const { window, id } = this.#options
    // The reverse of the scaling used to place the tab: at zoom 1.5, a click at 300 becomes 200 in
    // the units of the window's page.
    const zoom = window.webContents.getZoomFactor()
    // Moves the keyboard from the web page to the window's page, which draws the menu.
    window.webContents.focus()
    this.#owner.pageEvent?.({
      type: 'menu',
      id,
      x: at.x / zoom,
      y: at.y / zoom,
      link: { url, text: at.linkText.trim().slice(0, LONGEST_TITLE) },
      snapshot,
    })
  }
}

/**
 * Gives undefined for what is no address, so two such values compare as equal. Addresses without a
 * real origin, such as about:blank, all give the string 'null' and are equal too.
 */
function originOf(address: string): string | undefined {
  return URL.canParse(address) ? new URL(address).origin : undefined
}
