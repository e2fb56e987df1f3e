import { errorMessage } from '@zarvo/basics/error-message'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { CHUNK_UNITS, inputChunks, pointerMove } from './input-chunks.ts'

/** The most that may wait or be unanswered, counted as two bytes a unit. */
const MAX_BYTES = 1_048_576
const MAX_UNANSWERED = 4

/**
 * Sends what the person types in order, with a bound on what may wait. It serves one subscription and
 * one control lease; once that is over or a write has failed, the queue stays silent and a new one is
 * made.
 */
export class TerminalInputQueue {
  readonly #write: (chunk: string) => Promise<ServiceResult>
  readonly #current: () => boolean
  readonly #failed: (message: string) => void
  #waiting: string[] = []
  #bytes = 0
  #unanswered = 0
  /** The report of a pointer move that ends the last waiting chunk. */
  #move = ''
  #isDisposed = false

  /**
   * `current` says whether the subscription and the lease still hold; `failed` hears why the queue gave
   * up. The transport must keep writes in order.
   */
  constructor(
    write: (chunk: string) => Promise<ServiceResult>,
    current: () => boolean,
    failed: (message: string) => void,
  ) {
    this.#write = write
    this.#current = current
    this.#failed = failed
  }

  push(text: string): void {
    if (this.#isDisposed || !text || !this.#current()) return
    const move = pointerMove(text)
    const last = this.#waiting.at(-1)
    if (last !== undefined && move !== undefined && move === pointerMove(this.#move)) {
      // Only where the pointer is now matters.
      this.#waiting.splice(-1, 1, last.slice(0, -this.#move.length) + text)
      this.#bytes += 2 * (text.length - this.#move.length)
    } else {
      if (this.#bytes + 2 * text.length > MAX_BYTES) {
        this.#fail('Terminal input buffer is full. Remaining input was discarded.')
        return
      }
      this.#bytes += 2 * text.length
      for (const chunk of inputChunks(text)) this.#append(chunk)
    }
    this.#move = move === undefined ? '' : text
    this.#drain()
  }

  dispose(): void {
    this.#isDisposed = true
    this.#waiting = []
  }

  #append(chunk: string): void {
    const last = this.#waiting.at(-1)
    if (last !== undefined && last.length + chunk.length <= CHUNK_UNITS) {
      this.#waiting.splice(-1, 1, last + chunk)
    } else {
      this.#waiting.push(chunk)
    }
  }

  #drain(): void {
    if (!this.#current()) this.dispose()
    while (this.#unanswered < MAX_UNANSWERED) {
      const chunk = this.#waiting.shift()
      if (chunk === undefined) return
      // The report is on its way now, and a newer one must follow it.
      if (this.#waiting.length === 0) this.#move = ''
      this.#send(chunk)
    }
  }

  #send(chunk: string): void {
    this.#unanswered += 1
    const answered = (result: ServiceResult) => {
      if (this.#isDisposed) return
      this.#unanswered -= 1
      this.#bytes -= 2 * chunk.length
      if (!this.#current()) this.dispose()
      else if (result.ok) this.#drain()
      else this.#fail(result.error)
    }
    try {
      this.#write(chunk).then(answered, (failure: unknown) =>
        answered({ ok: false, error: errorMessage(failure) }),
      )
    } catch (failure) {
      this.#fail(errorMessage(failure))
    }
  }

  #fail(message: string): void {
    this.dispose()
    this.#failed(message)
  }
}
