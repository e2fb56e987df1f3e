/**
 * The web pages that plugins show: native views over the main window's page, each in a scope of the
 * plugin view that asked for it. They are outside pages, with no way to the application.
 */
import { session, type BrowserWindow } from 'electron'
import { clientPluginId, SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { BrowserBounds, BrowserTabState } from '@zarvo/contracts/daemon/shell'
import { browserCommand, browserUrl, isBrowserId } from '@zarvo/plugin-sdk/browser-command'
import { originOf } from '../places.ts'
import type { ShellTexts } from '../texts.ts'
import { BrowserTab } from './browser-tab.ts'

const MOST_SCOPES = 32
const MOST_TABS_OF_SCOPE = 16
/**
 * The tighter bound over all scopes: four scopes with 16 tabs each reach it, long before 32 scopes
 * are full.
 */
const MOST_TABS = 64

interface Scope {
  tabs: Map<string, BrowserTab>
  /** Where the pages of one plugin keep their cookies and storage, over restarts too. */
  partition: string
  /**
   * May name a tab that is not open; then every tab of the scope is hidden and a snapshot gives
   * null.
   */
  active: string | null
  bounds: BrowserBounds | null
}

/**
 * Kept for the module, not per window, because Electron returns the same session for a partition
 * each time; without it every new scope would add another download listener.
 */
const guarded = new Set<string>()

/**
 * A scope is created first, then takes requests until it is disposed of. Answers carry a tab's
 * state at that moment; later changes go to the window's page as events.
 */
export class BrowserSurfaces {
  readonly #window: BrowserWindow
  readonly #ownOrigin: string
  readonly #texts: () => ShellTexts
  readonly #scopes = new Map<string, Scope>()

  constructor(window: BrowserWindow, ownOrigin: string, texts: () => ShellTexts) {
    this.#window = window
    this.#ownOrigin = ownOrigin
    this.#texts = texts
  }

  /**
   * The arguments are unknown because they are checked only here. An id in use is refused, not
   * replaced, and a refusal leaves nothing behind.
   */
  create(id: unknown, pluginId: unknown): void {
    if (
      !isBrowserId(id) ||
      !clientPluginId(pluginId) ||
      this.#scopes.has(id) ||
      this.#scopes.size >= MOST_SCOPES
    ) {
      throw new Error('Invalid browser scope.')
    }
    // Named after the plugin, not the scope, so all views of one plugin share cookies. The prefix
    // persist: makes Electron keep them on disk.
    const partition = `persist:zarvo-browser-${pluginId}`
    guardPartition(partition)
    this.#scopes.set(id, { tabs: new Map(), partition, active: null, bounds: null })
  }

  request(scopeId: unknown, value: unknown): BrowserTabState | null {
    const scope = this.#scope(scopeId)
    if (!scope) throw new Error('Browser view has been closed.')
    const command = browserCommand(value)
    if (command.type === 'layout') {
      scope.active = command.id
      scope.bounds = command.bounds
      this.#position(scope)
      return null
    }
    if (command.type === 'open') {
      const { id, pageEvents = false } = command
      // Checked before a tab is made, so a refused address leaves no empty tab.
      const url = this.#address(command.url)
      if (scope.tabs.has(id)) throw new Error('Browser tab already exists.')
      const all = [...this.#scopes.values()].reduce((count, { tabs }) => count + tabs.size, 0)
      if (scope.tabs.size >= MOST_TABS_OF_SCOPE || all >= MOST_TABS) {
        throw new Error('Browser tab limit reached.')
      }
      // The tab starts hidden, even if the last layout already named its id; the next layout
      // request shows it.
      const tab = this.#open(String(scopeId), scope, id, pageEvents)
      tab.load(url)
      return tab.state()
    }
    const tab = scope.tabs.get(command.id)
    if (!tab) throw new Error('Unknown browser tab.')
    if (command.type === 'close') {
      scope.tabs.delete(command.id)
      tab.close()
      return null
    }
    if (command.type === 'navigate') tab.load(this.#address(command.url))
    else tab.act(command.type)
    return tab.state()
  }

  /**
   * A closed scope, missing bounds or no active tab gives null, where request() would throw.
   */
  async snapshot(scopeId: unknown): Promise<string | null> {
    const scope = this.#scope(scopeId)
    const tab = scope?.bounds && scope.tabs.get(scope.active ?? '')
    return tab ? tab.capture() : null
  }

  dispose(scopeId: unknown): void {
    const scope = this.#scope(scopeId)
    if (!scope) return
    this.#scopes.delete(String(scopeId))
    for (const tab of scope.tabs.values()) tab.close()
  }

  /** Ends every scope; a page that loads afresh opens its own again. */
  close(): void {
    // A Map allows entries to be deleted while its keys are being walked.
    for (const id of this.#scopes.keys()) this.dispose(id)
  }

  #scope(id: unknown): Scope | undefined {
    return typeof id === 'string' ? this.#scopes.get(id) : undefined
  }

  #address(value: string): string {
    const url = browserUrl(value)
    if (originOf(url) === this.#ownOrigin) {
      throw new Error('The Zarvo shell cannot be opened in a browser surface.')
    }
    return url.href
  }

  /**
   * The same check as #address, but answering undefined: tabs also ask about addresses that pages
   * chose, where a refusal is ordinary.
   */
  #allowed(address: string): string | undefined {
    try {
      return this.#address(address)
    } catch {
      return undefined
    }
  }

  #open(scopeId: string, scope: Scope, id: string, pageEvents: boolean): BrowserTab {
    const contents = this.#window.webContents
    const { event, page } = SHELL_IPC.browser
    const tab = new BrowserTab({
      id,
      window: this.#window,
      partition: scope.partition,
      texts: this.#texts,
      allowed: (address) => this.#allowed(address),
      // Sends the scope along, since tab ids are unique only within one.
      changed: (state) => contents.send(event, { scope: scopeId, state }),
      pageEvent: pageEvents
        ? (happened) => contents.send(page, { scope: scopeId, event: happened })
        : undefined,
    })
    scope.tabs.set(id, tab)
    return tab
  }

  /** Puts the active tab where its view has left room, in the window's own pixels. */
  #position({ tabs, active, bounds }: Scope): void {
    const [width = 0, height = 0] = this.#window.getContentSize()
    // Bounds come in the page's own units, which zoom enlarges. At zoom 1.5 in a window 1200 wide,
    // x 100 and width 800 become 150 and 1200, and the width is cut to 1200 - 150 = 1050. A view
    // beyond the edge gets width 0, which hides it.
    const zoom = this.#window.webContents.getZoomFactor()
    for (const [id, tab] of tabs) {
      if (id !== active || !bounds) {
        tab.place(null)
        continue
      }
      const x = Math.max(0, Math.round(bounds.x * zoom))
      const y = Math.max(0, Math.round(bounds.y * zoom))
      tab.place({
        x,
        y,
        width: Math.max(0, Math.min(Math.round(bounds.width * zoom), width - x)),
        height: Math.max(0, Math.min(Math.round(bounds.height * zoom), height - y)),
      })
    }
  }
}

/** Outside pages get no permission and no download. */
function guardPartition(partition: string): void {
  if (guarded.has(partition)) return
  guarded.add(partition)
  const pages = session.fromPartition(partition)
  // Electron asks the request handler when a page requests a permission and the check handler when
  // one is merely looked up, so both have to refuse.
  pages.setPermissionRequestHandler((_contents, _permission, answer) => answer(false))
  pages.setPermissionCheckHandler(() => false)
  pages.on('will-download', (event) => event.preventDefault())
}
