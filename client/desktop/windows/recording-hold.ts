/**
 * A meeting is recorded by the main window's page. While it records, closing the window only takes
 * it out of sight; the window really closes shortly after the recording has ended.
 */
import type { BrowserWindow } from 'electron'
import type { MiniRecorder } from './mini-recorder.ts'

const CLOSE_AFTER = 2000

export class RecordingHold {
  readonly #recorder: MiniRecorder
  readonly #isQuitting: () => boolean
  #hidden: BrowserWindow | undefined
  #closing: NodeJS.Timeout | undefined

  constructor(recorder: MiniRecorder, isQuitting: () => boolean) {
    this.#recorder = recorder
    this.#isQuitting = isQuitting
  }

  watch(window: BrowserWindow): void {
    this.#recorder.watch(window)
    window.on('close', (event) => {
      if (this.#isQuitting() || !this.#recorder.recording) return
      event.preventDefault()
      window.hide()
      this.#hidden = window
    })
    window.on('show', () => {
      this.#hidden = undefined
    })
  }

  /** The page's report: whether it records, and how loud it is. */
  setState(recording: boolean, level: number): void {
    this.#recorder.setState(recording, level)
    clearTimeout(this.#closing)
    if (recording || !this.#hidden) return
    this.#closing = setTimeout(() => {
      if (this.#hidden && !this.#hidden.isDestroyed() && !this.#recorder.recording) {
        this.#hidden.close()
      }
    }, CLOSE_AFTER)
  }
}
