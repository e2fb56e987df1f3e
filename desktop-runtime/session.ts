/**
 * A browser profile with the rules that the application puts over its pages: what answers for the
 * private scheme, which headers the answers get, and what the pages may do.
 */
import type { BrowserContext, Page, Route } from 'playwright-core'
import { toBrowserAddress } from './addresses.ts'
import { bridgeScript } from './bridge-script.ts'
import { startBrowser } from './browser-process.ts'
import { askForDisplay, CAPTURE_SCRIPT, type DisplayRequestHandler } from './display-capture.ts'
import { emitterOf, PreventableEvent } from './events.ts'
import { ipcMain } from './ipc.ts'
import type { LongText } from './long-texts.ts'
import type { RuntimeAnswer, RuntimeCall } from './messages.ts'
import { PrivateAnswers, type HeadersListener, type ProtocolHandler } from './private-answers.ts'
import { cursorMoved, readScreen } from './screen.ts'
import type { PageOptions, WebContents } from './web-contents.ts'

type PermissionName =
  | 'clipboard-read'
  | 'clipboard-sanitized-write'
  | 'notifications'
  | 'local-fonts'
  | 'geolocation'
  | 'local-network-access'
  | 'media'
type PermissionCheck = (
  contents: WebContents,
  permission: PermissionName,
  origin: string,
  details: { isMainFrame: boolean; requestingUrl?: string; mediaType?: 'audio' | 'video' },
) => boolean

type PermissionRequestHandler = (
  contents: WebContents,
  permission: string,
  answer: (granted: boolean) => void,
  details: Electron.PermissionRequest | Electron.MediaAccessPermissionRequest,
) => void

/** The permissions that the browser can grant beforehand, and its own names for them. */
const PERMISSIONS: [PermissionName, string, ('audio' | 'video')?][] = [
  ['clipboard-read', 'clipboard-read'],
  ['clipboard-sanitized-write', 'clipboard-write'],
  ['notifications', 'notifications'],
  ['local-fonts', 'local-fonts'],
  ['geolocation', 'geolocation'],
  ['local-network-access', 'local-network-access'],
  ['media', 'microphone', 'audio'],
  ['media', 'camera', 'video'],
]

/**
 * One browser serves the whole session: the first `open` starts it and later calls add windows to
 * it. `#contents` ties each page to its owner, and bridge calls and navigations are judged by what
 * it holds.
 */
export class Session extends emitterOf<Electron.Session>() {
  /**
   * A function, so that the folder is worked out at the browser's start. The default session is
   * made while modules load, before the application can name itself or set `paths.userData`.
   */
  readonly #profile: () => string
  /**
   * Holds the promise and not the browser, so that calls overlapping the start wait for the same
   * one. It is cleared when the browser closes, and the next `open` starts another.
   */
  #browser: Promise<BrowserContext> | undefined
  readonly #contents = new Map<Page, WebContents>()
  readonly #answers = new PrivateAnswers()
  /**
   * Until the application sets a check, nothing is granted beforehand: `#admits` asks this one
   * first, and the request handler's default yes is never reached.
   */
  #permissionCheck: PermissionCheck = () => false
  #permissionRequest: PermissionRequestHandler = (_contents, _permission, answer) => answer(true)

  #displayRequest: DisplayRequestHandler | undefined

  constructor(profile: () => string) {
    super()
    this.#profile = profile
  }

  readonly webRequest = {
    onHeadersReceived: (listener: HeadersListener) => {
      this.#answers.headersListener = listener
    },
  }

  /**
   * `handle` is an arrow function because system.ts passes it on without its object; a method
   * would lose `this` there. A second handler for a scheme replaces the first.
   */
  readonly protocol = {
    handle: (scheme: string, handler: ProtocolHandler) => {
      this.#answers.handlers.set(scheme, handler)
    },
  }

  setPermissionCheckHandler(handler: PermissionCheck): void {
    this.#permissionCheck = handler
  }

  /** The browser asks nobody while a page runs: what both handlers admit is granted beforehand. */
  setPermissionRequestHandler(handler: PermissionRequestHandler): void {
    this.#permissionRequest = handler
  }

  /** Without a handler no page captures the display. */
  setDisplayMediaRequestHandler(handler: DisplayRequestHandler): void {
    this.#displayRequest = handler
  }

  /** A page of the browser for new contents, ready to be sent to its address. */
  async open(contents: WebContents, options: PageOptions): Promise<Page> {
    // Has to be read before the next line fills `#browser`. Only the call that starts the browser
    // may take over the page it opens with; a call arriving during the start gets a window of its
    // own.
    const first = !this.#browser
    this.#browser ??= this.#start(options)
    const browser = await this.#browser
    const page = (first && browser.pages()[0]) || (await this.#openWindow(browser, options))
    // Must happen before the page is sent anywhere: a page that is not in the map has its bridge
    // calls refused, and its navigations pass without a question.
    this.#contents.set(page, contents)
    page.on('download', (download) => {
      const event = new PreventableEvent()
      this.emit('will-download', event, download, contents)
      // Looked at straight after the event, so a listener has to prevent the download while it is
      // being called, not after waiting for something.
      if (event.defaultPrevented) void download.cancel()
    })
    page.once('close', () => this.#contents.delete(page))
    await this.#answers.serveWorklets(page)
    // Init scripts take effect with the next document, so both must be in place before the caller
    // loads an address.
    await page.addInitScript(CAPTURE_SCRIPT)
    if (options.preload) await page.addInitScript(await bridgeScript(options.preload))
    return page
  }

  async #start(options: PageOptions): Promise<BrowserContext> {
    const browser = await startBrowser(this.#profile(), options)
    // The screen is measured once for each start of the browser, before any window is handed out.
    // Without a page the default display of screen.ts stays.
    const [page] = browser.pages()
    if (page) await readScreen(page)
    browser.once('close', () => {
      this.#browser = undefined
    })
    // The binding appears in subframes as well. Those get an answer with an error instead of
    // reaching `#answer`, which would take their words for the page's own.
    await browser.exposeBinding('zarvoDesktopRuntime', ({ page, frame }, call: RuntimeCall) =>
      frame === page.mainFrame() ? this.#answer(page, call) : refused,
    )
    await browser.route('**/*', (route) => this.#serve(route))
    // Closes what pages open by themselves. Windows from `#openWindow` carry the mark in their
    // address, and the pages of the start were there before this listener.
    browser.on('page', (page) => {
      if (!page.url().includes(WINDOW_MARK)) void page.close()
    })
    return browser
  }

  /** Only a page can open a window without an address bar. */
  async #openWindow(browser: BrowserContext, { width, height }: PageOptions): Promise<Page> {
    const [opener] = browser.pages()
    if (!opener) throw new Error('The browser has no window left.')
    // The wait begins before the window is asked for, since the event could otherwise pass
    // unheard.
    const opened = browser.waitForEvent('page', (page) => page.url().includes(WINDOW_MARK))
    // The arguments of `window.open`: for 800 by 600 the last one reads
    // `popup,noopener,width=800,height=600`. They go through JSON to become literals in the
    // evaluated code.
    const words = [
      `about:blank${WINDOW_MARK}`,
      '',
      `popup,noopener,width=${width},height=${height}`,
    ]
    await opener.evaluate(`void open(...${JSON.stringify(words)})`)
    return opened
  }

  async #answer(page: Page, call: RuntimeCall): Promise<RuntimeAnswer> {
    const contents = this.#contents.get(page)
    if (!contents) return refused
    // Noted before the call is handled, so that a handler asking for the cursor finds it where the
    // page last saw it.
    if (call.cursor) cursorMoved(call.cursor)
    if (call.kind === 'receive') return contents.nextMessages()
    if (call.kind === 'more') return { value: contents.longAnswers.next(call.args[0] as number) }
    if (call.kind === 'text') {
      contents.longTexts.add(call.args[0] as LongText)
      return {}
    }
    if (call.kind === 'capture') return { value: await this.#mayCapture(contents, call) }
    // The page sends its long texts ahead as calls of kind `text`, so they are complete by now and
    // return to their places before a handler sees the arguments.
    contents.longTexts.putBack(call.args)
    const event = { sender: contents, senderFrame: contents.mainFrame }
    // Only `invoke` and `send` get this far. Where the kept answer has `more` set, the page
    // fetches the long texts by calls of kind `more`, answered above.
    return contents.longAnswers.keep(await ipcMain.answer(event, call))
  }

  /**
   * Two yeses are needed: the permission handler's, and then that of the display handler, which is
   * not asked after a refusal. The page waits until the first has called `answer`.
   */
  async #mayCapture(contents: WebContents, call: RuntimeCall): Promise<boolean> {
    const asked = { isMainFrame: true, requestingUrl: contents.getURL() }
    const isAdmitted = await new Promise<boolean>((answer) =>
      this.#permissionRequest(contents, 'display-capture', answer, asked),
    )
    return isAdmitted && askForDisplay(this.#displayRequest, contents, call)
  }

  async #serve(route: Route): Promise<void> {
    const request = route.request()
    const address = request.url()
    // Comes before the search for an answer, so a refused navigation never runs a protocol
    // handler.
    if (request.isNavigationRequest() && !this.#mayNavigate(route)) return route.abort('aborted')

    const answer = await this.#answers.find(address, request.method(), request.postDataBuffer())
    await (answer ? route.fulfill(answer) : route.continue())
  }

  #mayNavigate(route: Route): boolean {
    const request = route.request()
    try {
      const frame = request.frame()
      const page = frame.page()
      const contents = this.#contents.get(page)
      // More than a question: `contents.mayNavigate` uses up an address that the main process
      // ordered, may emit `will-navigate`, and clears waiting messages on a yes. Ask it once for
      // each request. Subframes and pages without contents pass unasked.
      return frame !== page.mainFrame() || !contents || contents.mayNavigate(request.url())
    } catch {
      // The request belongs to a window that a page is just opening, and no page opens windows.
      return false
    }
  }

  /** Grants a page what the application's check admits, before its scripts run. */
  async grantPermissions(contents: WebContents, url: string): Promise<void> {
    // Permissions belong to the origin that the browser sees, hence the translated address. An
    // opaque origin, such as that of a `data:` URL, reads 'null' and is granted nothing.
    const origin = new URL(toBrowserAddress(url)).origin
    if (!this.#browser || origin === 'null') return
    const granted: string[] = []
    for (const permission of PERMISSIONS) {
      if (await this.#admits(contents, url, permission)) granted.push(permission[1])
    }
    const browser = await this.#browser
    await browser.grantPermissions(granted, { origin })
  }

  async #admits(
    contents: WebContents,
    requestingUrl: string,
    [permission, , mediaType]: (typeof PERMISSIONS)[number],
  ): Promise<boolean> {
    const frame = { isMainFrame: true, requestingUrl }
    // The check takes one `mediaType`, the request a list. The microphone's row gives `mediaType:
    // 'audio'` and then `mediaTypes: ['audio']`; rows without a third entry give neither.
    // Microphone and camera are thus decided apart.
    const checked = { ...frame, ...(mediaType && { mediaType }) }
    if (!this.#permissionCheck(contents, permission, requestingUrl, checked)) return false
    const asked = { ...frame, ...(mediaType && { mediaTypes: [mediaType] }) }
    return new Promise((answer) => this.#permissionRequest(contents, permission, answer, asked))
  }

  /** Fetches as the session's pages do, with their cookies. */
  async fetch(address: string, options?: RequestInit): Promise<Response> {
    // The bare `fetch` is the global one, not this method. It serves while no browser has been
    // started, and for addresses that are not http or https.
    if (!this.#browser || !address.startsWith('http')) return fetch(address, options)
    const response = await (await this.#browser).request.get(address)
    return new Response(new Uint8Array(await response.body()), {
      status: response.status(),
      headers: response.headers(),
    })
  }

  async close(): Promise<void> {
    // A failed start is reported to whoever called `open`; here it only means that there is
    // nothing to close.
    const browser = await this.#browser?.catch(() => undefined)
    await browser?.close()
  }
}

/** Tells the runtime's own new windows from those that a page tries to open. */
export const WINDOW_MARK = '#desktop-runtime'

/**
 * The page's `invoke` throws this as an error, and its `receive` loop ends on it because it holds
 * no messages.
 */
const refused: RuntimeAnswer = { error: 'Error: This frame has no bridge.' }
