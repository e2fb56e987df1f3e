/** The one main window, whose page is the whole interface. */
import { setTimeout as delay } from 'node:timers/promises'
import { LEAVING_EVENT } from '@zarvo/contracts/daemon/shell'
import {
  app,
  BrowserWindow,
  dialog,
  screen,
  shell,
  type BrowserWindowConstructorOptions,
  type IpcMainEvent,
} from 'electron'
import { isInterfaceUrl, type Places } from '../places.ts'
import type { ShellTexts } from '../texts.ts'

const WIDTH = 1440
const HEIGHT = 940
/** A page that never says it is ready is shown all the same, this long after it could be seen. */
const SHOW_ANYWAY = 1000
/** How long a page may take to finish what it holds before it is closed. */
const LEAVING_PATIENCE = 3000
const FINISH = `(async () => {
  const unfinished = []
  dispatchEvent(new CustomEvent('${LEAVING_EVENT}', { detail: unfinished }))
  await Promise.allSettled(unfinished)
})()`

export interface MainWindowOptions {
  places: Places
  bridgeScript: string
  /** The name and place that tell several windows under development apart. */
  deviceName?: string
  offset?: number
  texts: () => ShellTexts
  /** A window was made, and nothing is loaded in it yet. */
  created: (window: BrowserWindow) => void
  /** The page loads, for the first time or again. */
  pageLoads: () => void
  /** Whatever a page had open is over: it was reloaded or closed, or has crashed. */
  pageLeft: () => void
  /** The page has finished what it held, and the window that was to close can. */
  finished: () => void
  /** The person stays on a page with unsaved drafts: whatever wanted the window closed is off. */
  stayed: () => void
}

export class MainWindow {
  readonly #options: MainWindowOptions
  #window: BrowserWindow | undefined
  /** The person has agreed already to leave the page with its drafts. */
  #agreed = false
  /** The page finishes what it holds, or has done so and can be left. */
  #finishing: Promise<void> | undefined
  #finished = false

  constructor(options: MainWindowOptions) {
    this.#options = options
  }

  get current(): BrowserWindow | undefined {
    return this.#window?.isDestroyed() ? undefined : this.#window
  }

  /** Whether a message comes from the interface itself: from no other page and no frame in it. */
  trusts({ sender, senderFrame }: Pick<IpcMainEvent, 'sender' | 'senderFrame'>): boolean {
    const contents = this.current?.webContents
    return (
      contents !== undefined &&
      sender === contents &&
      senderFrame !== null &&
      senderFrame === contents.mainFrame &&
      this.isInterface(senderFrame.url)
    )
  }

  isInterface(address: string): boolean {
    return isInterfaceUrl(this.#options.places.interfaceUrl, address)
  }

  /** Sends a message to the page while it is the interface, and tells whether it was sent. */
  push(channel: string, ...payload: unknown[]): boolean {
    const contents = this.current?.webContents
    if (!contents || !this.isInterface(contents.getURL())) return false
    contents.send(channel, ...payload)
    return true
  }

  show(): void {
    const window = this.current
    if (window && !window.isVisible()) window.show()
  }

  focus(): void {
    const window = this.current
    if (!window) return
    if (window.isMinimized()) window.restore()
    this.show()
    window.focus()
  }

  create(): void {
    const { places, deviceName, created, pageLoads, pageLeft } = this.#options
    const window = new BrowserWindow(this.#windowOptions())
    this.#window = window
    created(window)
    window.on('close', (event) => {
      if (event.defaultPrevented || this.#finished) return
      event.preventDefault()
      void this.#finish(window).then(this.#options.finished)
    })
    if (process.platform !== 'darwin') window.setMenuBarVisibility(false)
    if (deviceName) {
      window.on('page-title-updated', (event, title) => {
        event.preventDefault()
        window.setTitle(`${title} — ${deviceName}`)
      })
    }
    window.once('ready-to-show', () => setTimeout(() => this.show(), SHOW_ANYWAY))
    window.on('closed', () => {
      pageLeft()
      if (this.#window === window) this.#window = undefined
    })

    const contents = window.webContents
    contents.on('did-start-navigation', ({ isMainFrame, isSameDocument, url }) => {
      // A way elsewhere, as by a link or a dropped file, begins as well before it is refused below.
      if (!isMainFrame || isSameDocument || !this.isInterface(url)) return
      pageLeft()
      this.#finishing = undefined
      this.#finished = false
      pageLoads()
    })
    contents.on('render-process-gone', pageLeft)
    contents.on('will-prevent-unload', (event) => {
      if (this.#leavesDrafts(window)) event.preventDefault()
    })
    contents.setWindowOpenHandler(({ url }) => {
      if (/^https?:\/\//i.test(url)) void shell.openExternal(url).catch(console.error)
      return { action: 'deny' }
    })
    contents.on('will-navigate', (event) => {
      if (event.url !== contents.getURL()) event.preventDefault()
    })
    contents.on('will-attach-webview', (event) => event.preventDefault())

    window.loadURL(places.interfaceUrl.href).catch((failure: Error & { code?: string }) => {
      // A page that is reloaded or closed while it loads has not failed.
      if (failure.code === 'ERR_ABORTED') return
      console.error('Could not load Zarvo:', failure)
      app.quit()
    })
  }

  /**
   * Whether the page may be left for good. It is asked the way it is asked when it is left, so that
   * nothing is stopped for an update while drafts would keep the window open.
   */
  async mayBeLeft(): Promise<boolean> {
    const window = this.current
    if (window) await this.#finish(window)
    const hasDrafts = await window?.webContents.executeJavaScript(
      "!dispatchEvent(new Event('beforeunload', { cancelable: true }))",
    )
    if (!window || !hasDrafts) return true
    this.#agreed = this.#leavesDrafts(window)
    return this.#agreed
  }

  /** The page stays after all, and is asked again before it is left. */
  stays(): void {
    this.#agreed = false
    this.#finishing = undefined
    this.#finished = false
  }

  /** Has the page save what was typed last. One that hangs or has crashed is not waited for. */
  #finish({ webContents }: BrowserWindow): Promise<void> {
    const asked = webContents.executeJavaScript(FINISH).catch(() => undefined)
    this.#finishing ??= Promise.race([asked, delay(LEAVING_PATIENCE)]).then(() => {
      this.#finished = true
    })
    return this.#finishing
  }

  #leavesDrafts(window: BrowserWindow): boolean {
    if (this.#agreed) return true
    // Nobody could answer a question over a window that a recording keeps hidden.
    this.show()
    const texts = this.#options.texts()
    const choice = dialog.showMessageBoxSync(window, {
      type: 'question',
      title: texts.unsavedTitle,
      message: texts.unsavedMessage,
      buttons: [texts.keepEditing, texts.leaveWorkspace],
      defaultId: 0,
      cancelId: 0,
    })
    if (choice !== 1) this.#options.stayed()
    return choice === 1
  }

  #windowOptions(): BrowserWindowConstructorOptions {
    const { places, bridgeScript, deviceName, offset } = this.#options
    return {
      width: WIDTH,
      height: HEIGHT,
      minWidth: 1040,
      minHeight: 680,
      ...(offset && placeWithOffset(offset)),
      title: deviceName ? `Zarvo — ${deviceName}` : 'Zarvo',
      icon: places.icon,
      backgroundColor: '#ffffff',
      show: false,
      ...(process.platform === 'darwin'
        ? { titleBarStyle: 'hidden', trafficLightPosition: { x: 14, y: 11 } }
        : {
            titleBarStyle: 'hidden',
            titleBarOverlay: { color: '#f7f7f7', symbolColor: '#313131', height: 36 },
          }),
      webPreferences: {
        preload: bridgeScript,
        contextIsolation: true,
        sandbox: true,
        nodeIntegration: false,
        webviewTag: false,
        plugins: true,
        spellcheck: false,
      },
    }
  }
}

/** Centred on the primary display, and then moved right and down. */
function placeWithOffset(offset: number): { x: number; y: number } {
  const { x, y, width, height } = screen.getPrimaryDisplay().workArea
  return {
    x: Math.round(x + Math.max(0, width - WIDTH) / 2 + offset),
    y: Math.round(y + Math.max(0, height - HEIGHT) / 2 + offset),
  }
}
