/** What outside pages may do in a browser tab and in the windows that they open. */
import {
  BrowserWindow,
  screen,
  type BrowserWindowConstructorOptions,
  type WebContents,
} from 'electron'
import type { BrowserPageEvent } from '@zarvo/contracts/daemon/shell'
import { placePopup } from './popup-place.ts'

const MOST_POPUPS = 4
const POPUP_SIZE = { width: 500, height: 600 }

/** The settings of every outside page: no bridge, no integration, a partition of its plugin. */
export function outsidePageSettings(partition: string) {
  return {
    partition,
    sandbox: true,
    contextIsolation: true,
    nodeIntegration: false,
    webviewTag: false,
    spellcheck: false,
  }
}

/** The tab that a page belongs to. */
export interface PageOwner {
  tabId: string
  partition: string
  /** The window over which the tab lies. */
  window: BrowserWindow
  popups: Set<BrowserWindow>
  /** The address when the page may go there. */
  allowed(address: string): string | undefined
  isAlive(): boolean
  /** Hears what a page wanted to open, when the tab's view asked for it. */
  pageEvent: ((event: BrowserPageEvent) => void) | undefined
}

export function securePage(contents: WebContents, owner: PageOwner): void {
  const guard = (event: Electron.Event<{ url: string }>) => {
    if (!owner.allowed(event.url)) event.preventDefault()
  }
  contents.on('will-navigate', guard)
  contents.on('will-redirect', guard)
  contents.on('will-attach-webview', (event) => event.preventDefault())
  contents.setWindowOpenHandler(({ url, disposition, features }) => {
    if (!owner.isAlive() || contents.isDestroyed()) return { action: 'deny' }
    if (disposition === 'new-window' && asksForPopup(features)) {
      const admitted = url === 'about:blank' || owner.allowed(url)
      if (!admitted || owner.popups.size >= MOST_POPUPS) return { action: 'deny' }
      return {
        action: 'allow',
        createWindow: (options) => openPopup(options, url, contents, owner),
      }
    }
    const address = owner.allowed(url)
    if (address && owner.pageEvent) {
      const background = disposition === 'background-tab'
      owner.pageEvent({ type: 'open', id: owner.tabId, url: address, background })
    } else if (address) {
      // The page that shows the failure of a load is the one that asked for it.
      contents.loadURL(address).catch(() => undefined)
    }
    return { action: 'deny' }
  })
}

/** Whether a page asks for a window of its own, and not merely for one that cannot reach back. */
function asksForPopup(features: string): boolean {
  return features
    .split(',')
    .map((feature) => feature.trim())
    .some((feature) => feature && !/^(?:noopener|noreferrer)(?:=.*)?$/i.test(feature))
}

/** The runtime may have made the new page already; then the window must take that one. */
type PopupOptions = BrowserWindowConstructorOptions & { webContents?: WebContents }

function openPopup(
  options: PopupOptions,
  url: string,
  opener: WebContents,
  owner: PageOwner,
): WebContents {
  const place = placePopup(
    { ...POPUP_SIZE, ...definedPlace(options) },
    screen.getAllDisplays().map(({ workArea }) => workArea),
    owner.window.getBounds(),
  )
  const popup = new BrowserWindow({
    ...options,
    ...place,
    parent: owner.window,
    show: true,
    useContentSize: true,
    backgroundColor: '#ffffff',
    title: URL.canParse(url) ? new URL(url).host : '',
    webPreferences: { ...options.webPreferences, ...outsidePageSettings(owner.partition) },
  })
  const contents = popup.webContents
  if (process.platform !== 'darwin') popup.setMenuBarVisibility(false)
  owner.popups.add(popup)
  popup.once('closed', () => owner.popups.delete(popup))

  const nameWindow = () => popup.setTitle(popupTitle(contents.getURL(), contents.getTitle()))
  popup.on('page-title-updated', (event) => {
    event.preventDefault()
    nameWindow()
  })
  contents.on('did-navigate', nameWindow)
  securePage(contents, owner)
  if (!options.webContents) {
    contents.loadURL(url, { httpReferrer: opener.getURL() }).catch(() => undefined)
  }
  return contents
}

function definedPlace({ x, y, width, height }: PopupOptions) {
  return Object.fromEntries(
    Object.entries({ x, y, width, height }).filter(([, value]) => value !== undefined),
  )
}

/** Always names the host, so that no page can pass for another. */
export function popupTitle(address: string, title: string): string {
  const host = URL.canParse(address) ? new URL(address).host : ''
  const own = title === address ? '' : title.trim()
  return [host, own].filter(Boolean).join(' — ')
}
