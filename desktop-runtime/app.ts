/** The application's life: its start, its folders, and the way in which it ends. */
import { spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { BrowserWindow, onLastWindowClosed } from './browser-window.ts'
import { emitterOf, PreventableEvent } from './events.ts'
import { paths } from './paths.ts'
import { closeSessions } from './sessions.ts'

/**
 * Quitting is spread over several steps: `quit` asks the windows, the listener set in the
 * constructor notices when the last has gone, and `#finish` and `exit` end the process.
 * `before-quit`, a page that stays, or `will-quit` can each stop it on the way.
 */
class App
  extends emitterOf<Electron.App>()
  implements
    Pick<
      Electron.App,
      | 'isPackaged'
      | 'getVersion'
      | 'setName'
      | 'setAppUserModelId'
      | 'requestSingleInstanceLock'
      | 'setAsDefaultProtocolClient'
      | 'getPreferredSystemLanguages'
      | 'whenReady'
      | 'quit'
      | 'exit'
      | 'relaunch'
    >
{
  /** This runtime always runs from the sources' build, never from an installed application. */
  readonly isPackaged = false
  readonly dock: Electron.Dock | undefined
  #quitting = false
  #relaunching = false

  constructor() {
    super()
    onLastWindowClosed(() => {
      // `emit` returns false when nobody listens, so without a `window-all-closed` listener the
      // application quits by itself.
      if (this.#quitting) this.#finish()
      else if (!this.emit('window-all-closed')) this.quit()
    })
  }

  getVersion(): string {
    return versionAbove(dirname(process.argv[1] ?? '.'))
  }

  setName(name: string): void {
    paths.nameApplication(name)
  }

  getPath(name: 'userData'): string {
    return paths[name]
  }

  setPath(name: 'userData', folder: string): void {
    paths[name] = folder
  }

  getPreferredSystemLanguages(): string[] {
    return [Intl.DateTimeFormat().resolvedOptions().locale]
  }

  setAppUserModelId: Electron.App['setAppUserModelId'] = () => {}
  requestSingleInstanceLock: Electron.App['requestSingleInstanceLock'] = () => true
  setAsDefaultProtocolClient: Electron.App['setAsDefaultProtocolClient'] = () => false

  async whenReady(): Promise<void> {}

  relaunch(): void {
    // Only a mark: the new process starts in `exit`, so a relaunch needs a `quit` or `exit` after
    // it.
    this.#relaunching = true
  }

  /** Asks every window to close. The last one to go lets the application end. */
  quit(): void {
    const event = new PreventableEvent()
    this.emit('before-quit', event)
    if (event.defaultPrevented) return
    this.#quitting = true
    const windows = BrowserWindow.getAllWindows()
    // With no window there is no close to wait for, so the end has to be started here.
    if (windows.length === 0) this.#finish()
    for (const window of windows) {
      window.webContents.once('will-prevent-unload', ({ defaultPrevented }) => {
        // The person stays, and the application with them.
        if (!defaultPrevented) this.#quitting = false
      })
      window.close()
    }
  }

  #finish(): void {
    const event = new PreventableEvent()
    this.emit('will-quit', event)
    if (!event.defaultPrevented) this.exit(0)
  }

  exit(code = 0): void {
    // `finally` runs even when closing the sessions fails. The successor is started only after
    // that, detached so that it outlives this process.
    void closeSessions().finally(() => {
      if (this.#relaunching) {
        spawn(process.execPath, process.argv.slice(1), { detached: true, stdio: 'ignore' }).unref()
      }
      process.exit(code)
    })
  }
}

function versionAbove(folder: string): string {
  try {
    const { version } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
    if (typeof version === 'string') return version
  } catch {
    // The next folder above may have one.
  }
  // The root is its own parent, which ends the search: from `/a/b` it looks in `/a/b`, `/a` and
  // `/`, then gives `0.0.0`.
  return dirname(folder) === folder ? '0.0.0' : versionAbove(dirname(folder))
}

export const app = new App()

// The browser is started with its own signal handling off, so a signal takes the same path as
// `quit` and pages may still object.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => app.quit())
}
