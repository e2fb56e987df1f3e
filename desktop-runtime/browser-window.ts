/** The application's windows: each is a page in a window of the browser without an address bar. */
import type { CDPSession } from 'playwright-core'
import { emitterOf, PreventableEvent } from './events.ts'
import { defaultSession } from './sessions.ts'
import { WebContents } from './web-contents.ts'

type WindowState = 'normal' | 'minimized'

const open = new Set<BrowserWindow>()
let lastClosed = () => {}

/** Calls the listener whenever no window is left; there is one, the application's. */
export function onLastWindowClosed(listener: () => void): void {
  lastClosed = listener
}

export class BrowserWindow
  extends emitterOf<Electron.BrowserWindow>()
  implements
    Pick<
      Electron.BrowserWindow,
      | 'loadURL'
      | 'show'
      | 'hide'
      | 'focus'
      | 'restore'
      | 'close'
      | 'destroy'
      | 'isVisible'
      | 'isMinimized'
      | 'isDestroyed'
      | 'getBounds'
      | 'setMenuBarVisibility'
      | 'setTitle'
      | 'setTitleBarOverlay'
      | 'setWindowButtonPosition'
    >
{
  readonly webContents: WebContents
  #visible: boolean
  #destroyed = false
  readonly #bounds: Electron.Rectangle

  constructor(options: Electron.BrowserWindowConstructorOptions = {}) {
    super()
    const { width = 800, height = 600, x = 0, y = 0, title = '', show = true } = options
    const preload = options.webPreferences?.preload
    this.#bounds = { x, y, width, height }
    this.#visible = show
    this.webContents = new WebContents(defaultSession, {
      title,
      width,
      height,
      ...(preload && { preload }),
    })
    open.add(this)
    this.webContents.once('dom-ready', () => this.emit('ready-to-show'))
    this.webContents.once('destroyed', () => this.#end())
    if (!show) void this.#arrange('minimized')
  }

  static getAllWindows(): BrowserWindow[] {
    return [...open]
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  /** A hidden window is a minimised one: the browser cannot take a window off the screen. */
  async #arrange(windowState: WindowState): Promise<void> {
    try {
      const page = await this.webContents.page()
      const devtools: CDPSession = await page.context().newCDPSession(page)
      const { windowId } = await devtools.send('Browser.getWindowForTarget')
      await devtools.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
      await devtools.detach()
    } catch {
      // The page is gone or the browser never came; loading the page tells that.
    }
  }

  show(): void {
    if (this.#visible) return
    this.#visible = true
    void this.#arrange('normal')
    this.emit('show')
  }

  hide(): void {
    if (!this.#visible) return
    this.#visible = false
    void this.#arrange('minimized')
    this.emit('hide')
  }

  focus(): void {
    this.webContents.focus()
  }

  restore(): void {
    void this.#arrange('normal')
  }

  isVisible(): boolean {
    return this.#visible
  }

  isMinimized(): boolean {
    return false
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  getBounds(): Electron.Rectangle {
    return { ...this.#bounds }
  }

  close(): void {
    const event = new PreventableEvent()
    this.emit('close', event)
    if (!event.defaultPrevented) void this.webContents.close({ waitForBeforeUnload: true })
  }

  destroy(): void {
    void this.webContents.close({ waitForBeforeUnload: false })
    this.#end()
  }

  #end(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    open.delete(this)
    this.emit('closed')
    if (open.size === 0) lastClosed()
  }

  /** The browser draws its own title bar, with its own title: the page's. */
  setTitle: Electron.BrowserWindow['setTitle'] = () => {}
  setMenuBarVisibility: Electron.BrowserWindow['setMenuBarVisibility'] = () => {}
  setTitleBarOverlay: Electron.BrowserWindow['setTitleBarOverlay'] = () => {}
  setWindowButtonPosition: Electron.BrowserWindow['setWindowButtonPosition'] = () => {}
}
