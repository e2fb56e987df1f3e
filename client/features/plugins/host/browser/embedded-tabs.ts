/** Browser tabs as sandboxed frames over their view, where the window has no native pages. */
import type { BrowserBounds, BrowserCommand, BrowserTabState } from '@zarvo/contracts/daemon/shell'
import { placeAt, within } from './placement.ts'
import type { BrowserTabs, TabsOwner } from './tabs.ts'

const MOST_TABS = 16
const LONGEST_HISTORY = 200
/**
 * Without `allow-same-origin` the page runs in an opaque origin, even if its address is the
 * window's own. Windows that it opens are free of the sandbox.
 */
const SANDBOX = 'allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox'

interface Tab {
  frame: HTMLIFrameElement
  /** The addresses that the view led it to; the page keeps where its own links led to itself. */
  history: string[]
  /**
   * Index in `history` of the address last loaded.
   */
  place: number
  state: BrowserTabState
}

export class EmbeddedTabs implements BrowserTabs {
  readonly #owner: TabsOwner
  readonly #tabs = new Map<string, Tab>()

  constructor(owner: TabsOwner) {
    this.#owner = owner
  }

  async request(command: Exclude<BrowserCommand, { type: 'layout' }>) {
    // Handled before the lookup, since a new tab is not in the map yet.
    if (command.type === 'open') return this.#open(command.id, command.url)
    const tab = this.#tabs.get(command.id)
    if (!tab) throw new Error('Unknown browser tab.')
    switch (command.type) {
      case 'close':
        tab.frame.remove()
        this.#tabs.delete(command.id)
        return null
      case 'stop':
        throw new Error('Stopping cross-origin pages is available in the desktop browser.')
      case 'navigate':
        // Navigating drops what lay ahead: from [a, b, c] at place 1, going to d gives [a, b, d]
        // at place 2. Past the limit the oldest addresses fall off, so the place is taken from the
        // new length.
        tab.history = [...tab.history.slice(0, tab.place + 1), command.url].slice(-LONGEST_HISTORY)
        tab.place = tab.history.length - 1
        break
      case 'back':
        // At either end the place stays put, and the same address loads again.
        tab.place = Math.max(0, tab.place - 1)
        break
      case 'forward':
        tab.place = Math.min(tab.history.length - 1, tab.place + 1)
        break
      // Loads the address at `place` again, which may not be the page that its own links have led
      // to.
      case 'reload':
    }
    return this.#load(tab)
  }

  /** `box` lies in the window, or in the view where the tabs stand in place. */
  show(id: string | null, box: BrowserBounds | null, isInPlace?: boolean): void {
    for (const [each, { frame }] of this.#tabs) {
      // Runs over all tabs so that at most one shows; a null `id` or `box` hides every one.
      frame.hidden = each !== id || !box
      if (!frame.hidden && box) placeAt(frame, isInPlace ? box : within(this.#owner.layer, box))
    }
  }

  dispose(): void {
    for (const { frame } of this.#tabs.values()) frame.remove()
    this.#tabs.clear()
  }

  #open(id: string, url: string): BrowserTabState {
    if (this.#tabs.has(id) || this.#tabs.size >= MOST_TABS) {
      throw new Error('Browser tab already exists or the tab limit was reached.')
    }
    const frame = document.createElement('iframe')
    frame.title = this.#owner.pageTitle
    frame.referrerPolicy = 'no-referrer'
    frame.setAttribute('sandbox', SANDBOX)
    frame.className = 'plugin-browser-page'
    frame.hidden = true
    const state = {
      id,
      url,
      title: '',
      loading: true,
      canGoBack: false,
      canGoForward: false,
      mode: 'embedded',
      error: null,
    } as const
    const tab: Tab = { frame, history: [url], place: 0, state }
    frame.addEventListener('load', () => {
      // A late event must not speak for a tab that was closed, nor for a newer one opened under
      // the same id.
      if (this.#tabs.get(id) !== tab) return
      tab.state = { ...tab.state, loading: false }
      this.#owner.emit(tab.state)
    })
    this.#tabs.set(id, tab)
    // The address is set before the frame is attached. An attached frame without one would fire
    // `load` for its blank page and report the tab as loaded too early.
    const loaded = this.#load(tab)
    this.#owner.layer.append(frame)
    return loaded
  }

  #load(tab: Tab): BrowserTabState {
    const url = tab.history[tab.place] ?? ''
    tab.frame.src = url
    // The caller gets this state as its answer; `emit` follows only at the frame's `load`. The
    // host stands in for the title, which cannot be read from a cross-origin page.
    tab.state = {
      ...tab.state,
      url,
      title: new URL(url).host,
      loading: true,
      canGoBack: tab.place > 0,
      canGoForward: tab.place < tab.history.length - 1,
    }
    return tab.state
  }
}
