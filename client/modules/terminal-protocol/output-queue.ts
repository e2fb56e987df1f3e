import type { TerminalDelivery } from '@zarvo/contracts/daemon/terminals'

/** The terminal emulator, as far as output needs it. */
export interface TerminalScreen {
  reset(): void
  resize(cols: number, rows: number): void
  /** Calls back once the emulator has taken the data in. */
  write(data: string, parsed: () => void): void
}

/**
 * Brings what a terminal prints onto a screen: in order, without a gap, and told as consumed only when
 * the screen has taken it in. Nothing changes the screen's size or clears it while text before that
 * change is still being parsed.
 */
export class TerminalOutputQueue {
  readonly #screen: TerminalScreen
  readonly #consumed: (event: TerminalDelivery) => void
  readonly #failed: (failure: Error) => void
  #waiting: TerminalDelivery[] = []
  /** Writes that the screen still parses, also those from before a reset: they change it as well. */
  #unparsed = 0
  #lastSequence = 0
  /** Tells the writes from before a reset from those after it. */
  #generation = 0
  #isDraining = false
  #isDisposed = false

  constructor(
    screen: TerminalScreen,
    consumed: (event: TerminalDelivery) => void,
    failed: (failure: Error) => void,
  ) {
    this.#screen = screen
    this.#consumed = consumed
    this.#failed = failed
  }

  push(event: TerminalDelivery): void {
    if (this.#isDisposed) return
    this.#waiting.push(event)
    this.#drain()
  }

  /** Forgets what waits; the next event must begin a new snapshot. */
  reset(): void {
    this.#generation += 1
    this.#lastSequence = 0
    this.#waiting = []
  }

  dispose(): void {
    this.#isDisposed = true
    this.reset()
  }

  #drain(): void {
    if (this.#isDraining) return
    this.#isDraining = true
    this.#guard(() => {
      for (;;) {
        const [event] = this.#waiting
        if (!event || (this.#unparsed > 0 && this.#isBarrier(event))) return
        this.#waiting.shift()
        this.#apply(event)
      }
    })
    this.#isDraining = false
  }

  #isDuplicate(event: TerminalDelivery): boolean {
    return event.type !== 'snapshot' && event.sequence <= this.#lastSequence
  }

  #isBarrier(event: TerminalDelivery): boolean {
    const changesScreen = event.type === 'snapshot' ? event.reset : event.type !== 'data'
    return changesScreen || this.#isDuplicate(event)
  }

  #apply(event: TerminalDelivery): void {
    if (this.#isDuplicate(event)) return this.#consumed(event)
    if (event.type === 'snapshot') {
      if (event.reset) {
        this.#screen.reset()
        this.#screen.resize(event.terminal.cols, event.terminal.rows)
      }
      if (event.complete) this.#lastSequence = event.sequence
    } else {
      if (event.sequence !== this.#lastSequence + 1) {
        throw new Error('Terminal output gap. Resynchronizing…')
      }
      this.#lastSequence = event.sequence
    }
    if (event.type === 'snapshot' || event.type === 'data') return this.#show(event, event.data)
    if (event.type === 'resize') this.#screen.resize(event.cols, event.rows)
    this.#consumed(event)
  }

  #show(event: TerminalDelivery, data: string): void {
    const generation = this.#generation
    this.#unparsed += 1
    this.#screen.write(data, () => {
      this.#unparsed -= 1
      if (generation === this.#generation) this.#guard(() => this.#consumed(event))
      // Not at once: the screen is in the middle of its own work.
      if (this.#waiting.length > 0) queueMicrotask(() => this.#drain())
    })
  }

  #guard(step: () => void): void {
    try {
      step()
    } catch (failure) {
      this.reset()
      this.#failed(failure instanceof Error ? failure : new Error(String(failure)))
    }
  }
}
