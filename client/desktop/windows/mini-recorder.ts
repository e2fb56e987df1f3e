/**
 * The recording pill: while a meeting is recorded and Zarvo is not in front, a small window stays
 * above all others. It can be dragged anywhere, and a click on it brings the meeting back.
 */
import { readFileSync } from 'node:fs'
import { app, BrowserWindow, ipcMain, screen, type Point } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { MiniRecorderState } from '@zarvo/contracts/daemon/shell'
import {
  clampPill,
  defaultPlace,
  PILL,
  pillCenter,
  readPlace,
  writePlace,
} from './mini-recorder-place.ts'

/** A press that moves the cursor no further than this is a click. */
const CLICK_DISTANCE = 3
/**
 * Milliseconds of quiet after the last window event before the pill is shown or hidden.
 */
const EVALUATE_AFTER = 60
/**
 * Milliseconds after a drop before the place is written, so that several drags in a row write
 * once.
 */
const SAVE_AFTER = 250

export interface MiniRecorderOptions {
  bridgeScript: string
  /** The script of the pill's page, which is one inline document. */
  pageScript: string
  placeFile: string
  /**
   * Asked again each time the state is sent, so a changed text reaches a pill that is already
   * open.
   */
  label: () => string
  /** Brings the recording's meeting to the front. */
  open: () => void
}

/**
 * Both points stay as they were at the start, and each move adds the whole cursor distance to
 * `origin`, so rounding does not build up.
 */
interface Drag {
  cursor: Point
  origin: Point
  /** How far the cursor has been from where the drag began. */
  moved: number
}

/**
 * Changes of the recording and of the main window all end in `#apply`, which alone makes, shows
 * and hides the pill. The window is kept while hidden, and `#closePill` destroys it when the
 * recording ends or the recorder is closed.
 */
export class MiniRecorder {
  readonly #options: MiniRecorderOptions
  #recording = false
  #level = 0
  #startedAt = 0
  #main: BrowserWindow | undefined
  #pill: BrowserWindow | undefined
  #drag: Drag | undefined
  #evaluation: NodeJS.Timeout | undefined
  #saving: NodeJS.Timeout | undefined

  constructor(options: MiniRecorderOptions) {
    this.#options = options
    ipcMain.on(SHELL_IPC.mini.drag, ({ sender }, phase: unknown) => {
      // The channel is open to other pages too; only the present pill may move itself.
      if (this.#pill && sender === this.#pill.webContents) this.#dragged(phase)
    })
  }

  get recording(): boolean {
    return this.#recording
  }

  /** Follows the main window, whose place in front decides whether the pill shows. */
  watch(main: BrowserWindow): void {
    this.#main = main
    const evaluate = () => this.#evaluate()
    main.on('focus', evaluate)
    main.on('blur', evaluate)
    main.on('minimize', evaluate)
    main.on('restore', evaluate)
    main.on('show', evaluate)
    main.on('hide', evaluate)
    main.once('closed', () => {
      // Another main window may be watched by now, and the end of the old one must not drop it.
      if (this.#main === main) this.#main = undefined
      this.#evaluate()
    })
  }

  setState(recording: boolean, level: number): void {
    // Keeps the level between 0 and 1: 1.7 becomes 1, -0.2 becomes 0, and NaN becomes 0.
    this.#level = Number.isFinite(level) ? Math.min(1, Math.max(0, level)) : 0
    // Reports of the level come while the recording goes on; they reach the page without touching
    // the window or the start time.
    if (recording === this.#recording) return this.#tell()
    this.#recording = recording
    if (recording) this.#startedAt = Date.now()
    this.#apply()
  }

  close(): void {
    // A look still waiting would open the pill again if the recording has not ended.
    clearTimeout(this.#evaluation)
    this.#closePill()
  }

  /** Windows change in bursts; one look after the last change is enough. */
  #evaluate(): void {
    clearTimeout(this.#evaluation)
    this.#evaluation = setTimeout(() => this.#apply(), EVALUATE_AFTER)
  }

  #isInFront(): boolean {
    const main = this.#main
    // This is null while another application has the focus. Any focused window of Zarvo but the
    // pill counts as in front, as long as the main window can be seen.
    const focused = BrowserWindow.getFocusedWindow()
    return (
      main !== undefined &&
      !main.isDestroyed() &&
      main.isVisible() &&
      !main.isMinimized() &&
      focused !== null &&
      focused !== this.#pill
    )
  }

  #apply(): void {
    if (!this.#recording) return this.#closePill()
    if (this.#isInFront()) {
      if (this.#pill?.isVisible()) this.#pill.hide()
      return
    }
    this.#pill ??= this.#create()
    // A pill already on screen is not placed again, so a window event cannot pull it back in the
    // middle of a drag.
    if (!this.#pill.isVisible()) {
      this.#pill.setBounds({ ...this.#place(), ...PILL })
      // Shown without taking the focus from the application the person is working in.
      this.#pill.showInactive()
      this.#pill.setAlwaysOnTop(true, 'floating')
    }
    this.#tell()
  }

  #tell(): void {
    // A page that still loads would miss the message; `did-finish-load` calls this again.
    if (!this.#recording || !this.#pill || this.#pill.webContents.isLoading()) return
    const state: MiniRecorderState = {
      level: this.#level,
      label: this.#options.label(),
      startedAt: this.#startedAt,
    }
    this.#pill.webContents.send(SHELL_IPC.mini.state, state)
  }

  #create(): BrowserWindow {
    const pill = new BrowserWindow({
      ...PILL,
      show: false,
      frame: false,
      transparent: true,
      backgroundColor: '#00000000',
      alwaysOnTop: true,
      skipTaskbar: true,
      focusable: false,
      resizable: false,
      minimizable: false,
      maximizable: false,
      fullscreenable: false,
      hasShadow: false,
      title: 'Zarvo',
      ...(process.platform === 'darwin' && { type: 'panel' }),
      webPreferences: {
        preload: this.#options.bridgeScript,
        contextIsolation: true,
        sandbox: true,
        nodeIntegration: false,
        webviewTag: false,
        spellcheck: false,
        devTools: !app.isPackaged,
      },
    })
    if (process.platform === 'darwin') {
      pill.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true })
    }
    const contents = pill.webContents
    contents.setWindowOpenHandler(() => ({ action: 'deny' }))
    contents.on('will-navigate', (event) => event.preventDefault())
    contents.on('will-attach-webview', (event) => event.preventDefault())
    contents.on('did-finish-load', () => this.#tell())
    pill.once('closed', () => {
      // `#closePill` lets go of the pill before it destroys it, so this goes on only for a pill
      // that closed in another way.
      if (this.#pill !== pill) return
      this.#pill = undefined
      this.#drag = undefined
    })
    pill.loadURL(pageAddress(this.#options.pageScript)).catch((failure: unknown) => {
      if (!pill.isDestroyed()) console.error('Could not load the mini recorder:', failure)
    })
    return pill
  }

  /** The saved place while its display is there, else the edge of the main window's display. */
  #place(): Point {
    const saved = readPlace(this.#options.placeFile)
    const display = screen.getAllDisplays().find(({ id }) => id === saved?.displayId)
    // The work area may have changed since the place was saved, so the place is fitted into it
    // again.
    if (saved && display) return clampPill(saved, display.workArea)
    const near = this.#main
      ? screen.getDisplayMatching(this.#main.getBounds())
      : screen.getPrimaryDisplay()
    return defaultPlace(near.workArea)
  }

  #dragged(phase: unknown): void {
    if (phase === 'start') {
      // The cursor is read from the screen, because positions within the page shift as the window
      // moves under it.
      this.#drag = { cursor: screen.getCursorScreenPoint(), origin: this.#position(), moved: 0 }
    } else if (phase === 'move') {
      this.#move()
    } else if (phase === 'end') {
      this.#drop()
    }
  }

  #position(): Point {
    const { x, y } = this.#pill?.getBounds() ?? { x: 0, y: 0 }
    return { x, y }
  }

  #moveTo(place: Point): void {
    // Given its size too, the pill keeps it on displays that differ in scale.
    this.#pill?.setBounds({ x: Math.round(place.x), y: Math.round(place.y), ...PILL })
  }

  #move(): void {
    const drag = this.#drag
    if (!drag) return
    const cursor = screen.getCursorScreenPoint()
    const x = cursor.x - drag.cursor.x
    const y = cursor.y - drag.cursor.y
    // The greatest distance counts: a cursor that went 10 away and came back to its start has
    // dragged, not clicked.
    drag.moved = Math.max(drag.moved, Math.hypot(x, y))
    if (drag.moved > CLICK_DISTANCE) this.#moveTo({ x: drag.origin.x + x, y: drag.origin.y + y })
  }

  #drop(): void {
    // The cursor may have moved since the last `move` message, so the end counts as one more move.
    this.#move()
    const drag = this.#drag
    this.#drag = undefined
    if (!drag) return
    if (drag.moved <= CLICK_DISTANCE) return this.#options.open()

    const place = this.#position()
    // The centre decides which display the pill belongs to when it lies across two, and the whole
    // pill is then moved into that one.
    this.#moveTo(clampPill(place, screen.getDisplayNearestPoint(pillCenter(place)).workArea))
    clearTimeout(this.#saving)
    this.#saving = setTimeout(() => this.#save(), SAVE_AFTER)
  }

  #save(): void {
    this.#saving = undefined
    if (!this.#pill) return
    const place = this.#position()
    const { id: displayId } = screen.getDisplayNearestPoint(pillCenter(place))
    try {
      writePlace(this.#options.placeFile, { ...place, displayId })
    } catch (failure) {
      console.error("Could not keep the mini recorder's place:", failure)
    }
  }

  #closePill(): void {
    // A waiting place must be written before the pill is let go, since `#save` reads it from the
    // window.
    if (this.#saving) {
      clearTimeout(this.#saving)
      this.#save()
    }
    const pill = this.#pill
    this.#pill = undefined
    this.#drag = undefined
    pill?.destroy()
  }
}

/** The page allows itself its own inline script and styles, and nothing else. */
function pageAddress(scriptFile: string): string {
  const policy = "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'"
  // The script is read anew for each pill and put in as it is, so a closing script tag within it
  // would end the element early.
  const page = `<!doctype html><html><head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}"><title>Zarvo</title></head><body><script>${readFileSync(scriptFile, 'utf8')}</script></body></html>`
  // Without the encoding, a `#` in the script would end the address's data there.
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`
}
