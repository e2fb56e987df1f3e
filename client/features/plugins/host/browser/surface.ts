/**
 * The browser tabs of one view of a plugin. The view says which tab to show and where within its frame;
 * the tab is then kept there, and out of sight whenever the view itself is.
 */
import type { BrowserBounds, BrowserTabState } from '@zarvo/contracts/daemon/shell'
import type { BrowserBridge } from '@zarvo/modules/daemon-bridge'
import { browserCommand } from '@zarvo/plugin-sdk/browser-command'
import { EmbeddedTabs } from './embedded-tabs.ts'
import { floatingOver } from './floating.ts'
import { NativeTabs } from './native-tabs.ts'
import { clipped } from './placement.ts'
import type { TabsOwner } from './tabs.ts'

export interface SurfaceOptions extends TabsOwner {
  frame: HTMLIFrameElement
  /** What draws native pages, where the window has that. */
  bridge?: BrowserBridge
  /** The tabs belong to the view itself, and are clipped by nothing but its frame. */
  isInPlace: boolean | undefined
}

export class PluginBrowserSurface {
  readonly #options: SurfaceOptions
  readonly #tabs: NativeTabs | EmbeddedTabs
  #layout: { id: string | null; bounds: BrowserBounds | null } = { id: null, bounds: null }
  #nextFrame = 0
  #isClosed = false

  constructor(options: SurfaceOptions) {
    this.#options = options
    const { bridge, isInPlace } = options
    this.#tabs = bridge && !isInPlace ? new NativeTabs(bridge, options) : new EmbeddedTabs(options)
  }

  async request(input: unknown): Promise<BrowserTabState | null> {
    const command = browserCommand(input)
    if (this.#isClosed) throw new Error('Browser view has been closed.')
    if (command.type === 'layout') {
      this.#layout = { id: command.id, bounds: command.bounds }
      this.#follow()
      return null
    }
    if ('url' in command && new URL(command.url).origin === location.origin) {
      throw new Error('The Zarvo shell cannot be opened in a browser surface.')
    }
    const state = await this.#tabs.request(command)
    if (!this.#isClosed) this.#position()
    return state
  }

  dispose(): void {
    this.#isClosed = true
    cancelAnimationFrame(this.#nextFrame)
    this.#tabs.dispose()
  }

  /** As long as a tab is to be seen, it follows whatever moves the view. */
  #follow(): void {
    cancelAnimationFrame(this.#nextFrame)
    this.#position()
    const { id, bounds } = this.#layout
    if (id !== null && bounds) this.#nextFrame = requestAnimationFrame(() => this.#follow())
  }

  #position(): void {
    const { id } = this.#layout
    const place = this.#place()
    if (this.#tabs instanceof NativeTabs) {
      this.#tabs.show(id, place, place !== null && floatingOver(place))
    } else {
      this.#tabs.show(id, place, this.#options.isInPlace)
    }
  }

  /** Where the tab can be seen now. */
  #place(): BrowserBounds | null {
    const { frame, layer, isInPlace } = this.#options
    const { bounds } = this.#layout
    const view = frame.getBoundingClientRect()
    const isSeen = view.width > 0 && view.height > 0 && !document.hidden
    if (!bounds || !isSeen || document.querySelector('dialog[open]')) return null
    if (isInPlace) {
      const width = Math.max(0, Math.min(bounds.width, frame.clientWidth - bounds.x))
      const height = Math.max(0, Math.min(bounds.height, frame.clientHeight - bounds.y))
      return { ...bounds, width, height }
    }
    const box = clipped(bounds, view, { width: innerWidth, height: innerHeight })
    if (box.width === 0 || box.height === 0) return null
    // Whatever else lies over its middle covers it.
    const top = document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2)
    return top === frame || layer.contains(top) ? box : null
  }
}
