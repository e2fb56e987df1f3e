/** What shows the browser tabs of one view. */
import type {
  BrowserCommand,
  BrowserPageEvent,
  BrowserTabState,
} from '@zarvo/contracts/daemon/shell'

export interface TabsOwner {
  pluginId: string
  /** Covers the view, and lets the pointer through. */
  layer: HTMLElement
  /** The name of a page's frame. */
  pageTitle: string
  emit(state: BrowserTabState): void
  page(event: BrowserPageEvent): void
}

export interface BrowserTabs {
  request(command: Exclude<BrowserCommand, { type: 'layout' }>): Promise<BrowserTabState | null>
  dispose(): void
}
