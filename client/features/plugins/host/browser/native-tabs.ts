/**
 * Browser tabs as native pages, which the shell draws over everything in the window. For a menu that
 * reaches over a page, the page steps aside, and a still of it stands in its place.
 */
import type { BrowserBounds, BrowserCommand } from '@zarvo/contracts/daemon/shell'
import type { BrowserBridge } from '@zarvo/modules/daemon-bridge'
import { placeAt, within } from './placement.ts'
import type { BrowserTabs, TabsOwner } from './tabs.ts'

interface Still {
  /** Once it can be drawn. */
  picture?: HTMLImageElement
  hasFailed?: true
}

export class NativeTabs implements BrowserTabs {
  readonly #bridge: BrowserBridge
  readonly #owner: TabsOwner
  readonly #scope = crypto.randomUUID()
  readonly #ready: Promise<void>
  readonly #leave: (() => void)[]
  #still: Still | undefined
  #sent = ''
  #isClosed = false

  constructor(bridge: BrowserBridge, owner: TabsOwner) {
    this.#bridge = bridge
    this.#owner = owner
    this.#ready = bridge.create(this.#scope, owner.pluginId)
    // Every later request says why there is no scope.
    this.#ready.catch(() => undefined)
    this.#leave = [
      bridge.onChange(({ scope, state }) => scope === this.#scope && owner.emit(state)),
      bridge.onPage(({ scope, event }) => scope === this.#scope && owner.page(event)),
    ]
  }

  async request(command: Exclude<BrowserCommand, { type: 'layout' }>) {
    await this.#ready
    if (this.#isClosed) throw new Error('Browser view has been closed.')
    const state = await this.#bridge.request(this.#scope, command)
    // The shell places a page only when it is told to.
    this.#sent = ''
    return state
  }

  /** Draws the tab at its place in the window; `covered` says that a menu reaches over it there. */
  show(id: string | null, box: BrowserBounds | null, covered: boolean): void {
    const bounds = covered && box ? this.#stepAside(box) : box
    if (!covered) this.#dropStill()
    const layout = { type: 'layout', id, bounds } as const
    const text = JSON.stringify(layout)
    if (text === this.#sent) return
    this.#sent = text
    void this.#whenReady(() => this.#bridge.request(this.#scope, layout))
  }

  dispose(): void {
    this.#isClosed = true
    for (const leave of this.#leave) leave()
    this.#dropStill()
    this.#ready.then(() => this.#bridge.dispose(this.#scope)).catch(() => undefined)
  }

  /** The page shows until its still can take its place, so that it is never blank. */
  #stepAside(box: BrowserBounds): BrowserBounds | null {
    this.#still ??= this.#take()
    const { picture, hasFailed } = this.#still
    if (picture) placeAt(picture, within(this.#owner.layer, box))
    return picture || hasFailed ? null : box
  }

  #take(): Still {
    const still: Still = {}
    const draw = async () => {
      await this.#ready
      const source = await this.#bridge.snapshot(this.#scope)
      if (source === null) throw new Error('No page to capture.')
      const picture = Object.assign(new Image(), { src: source, alt: '', draggable: false })
      picture.className = 'plugin-browser-still'
      await picture.decode()
      if (this.#still !== still) return
      still.picture = picture
      this.#owner.layer.append(picture)
    }
    // The menu must show all the same.
    draw().catch(() => (still.hasFailed = true))
    return still
  }

  #dropStill(): void {
    this.#still?.picture?.remove()
    this.#still = undefined
  }

  async #whenReady(work: () => Promise<unknown>): Promise<void> {
    try {
      await this.#ready
      if (!this.#isClosed) await work()
    } catch {
      // The next request of the view says what is wrong.
    }
  }
}
