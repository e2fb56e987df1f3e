/**
 * What a program prints in a pseudo-terminal. The runtime reads it as it comes, and where that is much,
 * a thread of its own goes on until there is no more.
 */

import { join } from 'node:path'
import { setImmediate as turn } from 'node:timers/promises'
import type { ReadStream } from 'node:tty'
import { Worker } from 'node:worker_threads'
import { FULL_PIECE, type ReadingNews, type ReadingOrder, STOP, UNHEARD } from './reading-thread.ts'

/** How long the rest of the output may take after the program's end, in milliseconds. */
const REST_PATIENCE = 2000

type Hear = (output: Uint8Array) => void

export class FloodReader {
  readonly #programs: string
  readonly #terminals = new Map<number, (output?: Uint8Array) => void>()
  #count = 0
  #worker: Worker | undefined
  /** The thread failed, such as after an update that took its program away. */
  isBroken = false

  constructor(programs: string) {
    this.#programs = programs
  }

  /** Reads an opened terminal while much comes, or until `control` says to stop. The last call brings nothing. */
  read(file: number, control: ReadingOrder['control'], hear: (output?: Uint8Array) => void): void {
    const terminal = (this.#count += 1)
    this.#terminals.set(terminal, hear)
    this.#worker ??= this.#start()
    this.#worker.postMessage({ terminal, file, control } satisfies ReadingOrder)
  }

  #start(): Worker {
    const worker = new Worker(join(this.#programs, 'reading-thread.js'))
    worker.on('message', ({ terminal, output }: ReadingNews) => {
      const hear = this.#terminals.get(terminal)
      if (!output) this.#terminals.delete(terminal)
      hear?.(output)
    })
    worker.on('error', () => {
      this.isBroken = true
      for (const hear of this.#terminals.values()) hear()
      this.#terminals.clear()
    })
    worker.unref()
    return worker
  }
}

/** The parts of the library's terminal that its types leave out. They are there except on Windows. */
export interface OpenedTerminal {
  fd: number
  ptsName: string
  _socket: ReadStream & { _handle: { readStart(): void; readStop(): void } | null }
}

export class TerminalOutput {
  readonly #terminal: OpenedTerminal
  readonly #hear: Hear
  readonly #reader: FloodReader
  readonly #control = new Int32Array(new SharedArrayBuffer(8))
  /** The thread reads it. */
  #isLent = false
  #isPaused = false
  #isSilent = true

  constructor(terminal: OpenedTerminal, hear: Hear, reader: FloodReader) {
    this.#terminal = terminal
    this.#hear = hear
    this.#reader = reader
  }

  /** Takes what the runtime has read. */
  add(piece: Uint8Array): void {
    this.#isSilent = false
    this.#hear(piece)
    if (piece.length < FULL_PIECE || this.#isPaused || this.#isLent) return
    // The runtime goes on by itself, which only takes longer.
    if (this.#reader.isBroken) return
    this.#isLent = true
    this.#terminal._socket._handle?.readStop()
    Atomics.store(this.#control, STOP, 0)
    this.#reader.read(this.#terminal.fd, this.#control, (output) => {
      if (output) {
        Atomics.sub(this.#control, UNHEARD, output.length)
        this.#isSilent = false
        this.#hear(output)
      } else {
        this.#isLent = false
        this.#listen()
      }
    })
  }

  /** Leaves output unread, so that a program that prints more has to wait. */
  pause(): void {
    this.#isPaused = true
    this.#listen()
  }

  resume(): void {
    this.#isPaused = false
    this.#listen()
  }

  #listen(): void {
    if (this.#isLent) {
      Atomics.store(this.#control, STOP, Number(this.#isPaused))
      return
    }
    const { _handle: handle } = this.#terminal._socket
    if (this.#isPaused) handle?.readStop()
    else handle?.readStart()
  }

  /** Resolves once all is heard, after which nothing is read any more. */
  async rest(): Promise<void> {
    const last = performance.now() + REST_PATIENCE
    // Jobs left in the background may print for ever.
    do {
      this.#isSilent = true
      // Whoever hears it may have paused it, or do so again.
      this.resume()
      await turn()
      await turn()
    } while ((!this.#isSilent || this.#isLent) && performance.now() < last)
    this.pause()
    while (this.#isLent) await turn()
  }
}
