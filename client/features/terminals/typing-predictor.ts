/**
 * Which typed characters the program will most likely show, and where, while its answers take long. It
 * only ever guesses: what the program prints decides.
 */

/** Round trips below this need no guessing. */
const SLOW_MS = 40
/** After a wrong guess the program is left alone for a while. */
const PAUSE_MS = 2000
const PRINTABLE = /^[\p{L}\p{N}\p{P}\p{S} ]$/u
/** From here on characters may be wide, or join others. */
const FIRST_WIDE = 0x1100
const BACKSPACE = '\x7f'

export interface Prediction {
  x: number
  /** Counted from the top of the scrollback, so that it stays while output scrolls. */
  y: number
  char: string
  /** When it was typed. */
  at: number
}

export interface PredictionScreen {
  cols: number
  cursorX: number
  cursorY: number
  /** Where typing goes cannot be told. */
  unavailable: boolean
  /** The text of a cell; empty for one that does not exist. */
  char(x: number, y: number): string
}

export class TypingPredictor {
  #pending: Prediction[] = []
  #roundTrip: number | undefined
  #pausedUntil = 0

  get predictions(): readonly Prediction[] {
    return this.#pending
  }

  /** When the oldest prediction has waited too long. */
  get deadline(): number | undefined {
    const [oldest] = this.#pending
    return oldest && oldest.at + this.#patience + 1
  }

  get #patience(): number {
    return Math.max(1000, 3 * (this.#roundTrip ?? 0))
  }

  measured(ms: number): void {
    this.#roundTrip = this.#roundTrip === undefined ? ms : 0.8 * this.#roundTrip + 0.2 * ms
  }

  clear(): void {
    this.#pending = []
  }

  typed(data: string, screen: PredictionScreen, now: number): void {
    for (const char of data) {
      if (char === BACKSPACE) {
        this.#pending.pop()
      } else if (!PRINTABLE.test(char) || char.codePointAt(0)! >= FIRST_WIDE) {
        // What follows depends on what the program makes of this one.
        return this.clear()
      } else if ((this.#roundTrip ?? 0) >= SLOW_MS && now >= this.#pausedUntil) {
        this.#predict(char, screen, now)
      }
    }
  }

  #predict(char: string, screen: PredictionScreen, now: number): void {
    if (screen.unavailable) return
    const last = this.#pending.at(-1)
    const x = last ? last.x + 1 : screen.cursorX
    if (x < screen.cols) this.#pending.push({ x, y: last?.y ?? screen.cursorY, char, at: now })
  }

  /** The program has printed something, or time has passed. */
  check(screen: PredictionScreen, now: number): void {
    const open = this.#pending.findIndex(({ x, y, char }) => screen.char(x, y) !== char)
    this.#pending = open < 0 ? [] : this.#pending.slice(open)
    const [oldest] = this.#pending
    if (!oldest) return
    const { x, y, at } = oldest
    const shown = screen.char(x, y)
    const isWrong = screen.cursorY === y && screen.cursorX > x && shown !== '' && shown !== ' '
    if (!isWrong && now - at <= this.#patience) return
    this.clear()
    this.#pausedUntil = now + PAUSE_MS
  }
}
