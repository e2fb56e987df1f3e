/** The application's windows: each is a page in a window of the browser without an address bar. */
import { emitterOf, PreventableEvent } from './events.ts'
import { PageWindow } from './page-window.ts'
import { session } from './sessions.ts'
import { WebContents } from './web-contents.ts'

/** A page of its own that belongs over a part of a window. It stands in a window of its own here. */
export class WebContentsView {
  readonly webContents: WebContents
  readonly #window: PageWindow
  /**
   * Serves only to place the view: its bounds are relative to this window.
   */
  #owner: BrowserWindow | undefined

  constructor({ webPreferences }: Electron.WebContentsViewConstructorOptions = {}) {
    this.webContents = new WebContents(sessionOf(webPreferences), {
      title: '',
      width: 800,
      height: 600,
    })
    this.#window = new PageWindow(this.webContents.page)
  }

  belongTo(owner: BrowserWindow | undefined): void {
    this.#owner = owner
  }

  setVisible(shown: boolean): void {
    this.#window.show(shown)
  }

  setBounds(bounds: Electron.Rectangle): void {
    // The browser places windows on the screen, so the owner's corner is added: an owner at (100,
    // 50) and bounds at (20, 10) give (120, 60). The sum is made once per call, so after the owner
    // moves, the view stays until its bounds are set again. Without an owner they count from the
    // screen's corner.
    const { x, y } = this.#owner?.getBounds() ?? { x: 0, y: 0 }
    this.#window.place({ ...bounds, x: x + bounds.x, y: y + bounds.y })
  }
}

function sessionOf(preferences: Electron.WebPreferences | undefined) {
  const partition = preferences?.partition
  return partition ? session.fromPartition(partition) : session.defaultSession
}

export type BrowserWindowConstructorOptions = Omit<
  Electron.BrowserWindowConstructorOptions,
  'parent'
> & { parent?: BrowserWindow }

/**
 * Holds a window from its construction until `#end`, in order of creation.
 */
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
      | 'showInactive'
      | 'hide'
      | 'focus'
      | 'restore'
      | 'close'
      | 'destroy'
      | 'isVisible'
      | 'isMinimized'
      | 'isDestroyed'
      | 'getBounds'
      | 'setBounds'
      | 'getContentSize'
      | 'setAlwaysOnTop'
      | 'setMenuBarVisibility'
      | 'setTitle'
      | 'setTitleBarOverlay'
      | 'setVisibleOnAllWorkspaces'
      | 'setWindowButtonPosition'
    >
{
  readonly webContents: WebContents
  /**
   * Adding a view draws nothing inside this window; it only tells the view whose corner its bounds
   * start from.
   */
  readonly contentView = {
    addChildView: (view: WebContentsView) => view.belongTo(this),
    removeChildView: (view: WebContentsView) => view.belongTo(undefined),
  }
  readonly #window: PageWindow
  /**
   * The bounds last asked for, not read back from the browser: a window that the person moves or
   * resizes keeps its old values here.
   */
  #bounds: Electron.Rectangle
  #visible: boolean
  #destroyed = false

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super()
    const { width = 800, height = 600, x = 0, y = 0, title = '', show = true } = options
    const { preload } = options.webPreferences ?? {}
    this.#bounds = { x, y, width, height }
    this.#visible = show
    this.webContents = new WebContents(sessionOf(options.webPreferences), {
      title,
      width,
      height,
      ...(preload && { preload }),
    })
    this.#window = new PageWindow(this.webContents.page)
    open.add(this)
    this.webContents.once('dom-ready', () => this.emit('ready-to-show'))
    // After `close`, the window ends only when its contents report that they are gone.
    this.webContents.once('destroyed', () => this.#end())
    if (!show) this.#window.show(false)
  }

  static getAllWindows(): BrowserWindow[] {
    return [...open]
  }

  /** Nothing tells which window has the keyboard: a visible one counts as being in front. */
  static getFocusedWindow(): BrowserWindow | null {
    return [...open].find((window) => window.isVisible()) ?? null
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  show(): void {
    this.#setVisible(true)
  }

  showInactive(): void {
    this.#setVisible(true)
  }

  hide(): void {
    this.#setVisible(false)
  }

  #setVisible(visible: boolean): void {
    // A repeated call neither disturbs the browser's window nor emits `show` or `hide` again.
    if (visible === this.#visible) return
    this.#visible = visible
    this.#window.show(visible)
    this.emit(visible ? 'show' : 'hide')
  }

  focus(): void {
    this.webContents.focus()
  }

  restore(): void {
    this.#window.show(true)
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

  setBounds(bounds: Partial<Electron.Rectangle>): void {
    // Members left out keep their value: `{ width: 1000 }` on a window of 800 by 600 at (0, 0)
    // gives 1000 by 600 at (0, 0).
    this.#bounds = { ...this.#bounds, ...bounds }
    this.#window.place(this.#bounds)
  }

  getContentSize(): number[] {
    return [this.#bounds.width, this.#bounds.height]
  }

  /**
   * Two parties can refuse: a `close` listener, by preventing the event, and then the page,
   * through its `beforeunload`. The window may therefore still count as open when this returns;
   * `#end` follows once the contents are destroyed.
   */
  close(): void {
    const event = new PreventableEvent()
    this.emit('close', event)
    if (!event.defaultPrevented) this.webContents.close({ waitForBeforeUnload: true })
  }

  /**
   * Asks nobody: no `close` event is emitted, the page's `beforeunload` is not waited for, and the
   * window leaves the open ones at once.
   */
  destroy(): void {
    this.webContents.close()
    this.#end()
  }

  #end(): void {
    // Both `destroy` and the `destroyed` event lead here, but `closed` may be emitted only once.
    if (this.#destroyed) return
    this.#destroyed = true
    // Leaves the set first, so that a `closed` listener no longer finds this window in
    // `getAllWindows`. The last-window listener comes after `closed` because it may start the end
    // of the application.
    open.delete(this)
    this.emit('closed')
    if (open.size === 0) lastClosed()
  }

  /** The browser draws its own title bar, with the page's title, and places its windows itself. */
  setTitle: Electron.BrowserWindow['setTitle'] = () => {}
  setMenuBarVisibility: Electron.BrowserWindow['setMenuBarVisibility'] = () => {}
  setTitleBarOverlay: Electron.BrowserWindow['setTitleBarOverlay'] = () => {}
  setWindowButtonPosition: Electron.BrowserWindow['setWindowButtonPosition'] = () => {}
  setAlwaysOnTop: Electron.BrowserWindow['setAlwaysOnTop'] = () => {}
  setVisibleOnAllWorkspaces: Electron.BrowserWindow['setVisibleOnAllWorkspaces'] = () => {}
}
