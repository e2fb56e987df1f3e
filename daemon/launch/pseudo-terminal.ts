/**
 * Programs that run in a pseudo-terminal. The library reads the terminal and tells of the program's
 * end; what it leaves to chance is done here.
 */

import { closeSync, constants, openSync, readSync, writeSync } from 'node:fs'
import { constants as system } from 'node:os'
import { setImmediate as turn } from 'node:timers/promises'
import type { ReadStream } from 'node:tty'
import { type IPty, spawn } from '@lydell/node-pty'
import { Pauses } from '@zarvo/basics/pauses'
import type { Command, Setting } from './run.ts'

export interface TerminalSize {
  cols: number
  rows: number
}

export interface Ended {
  exitCode: number
  /** The name of the signal that ended it. */
  signal?: string
}

/** How long the rest of the output may take after the program's end, in milliseconds. */
const REST_PATIENCE = 2000

/** What the system gives at once of a terminal's output, more or less, when there is more. In bytes. */
const FULL_PIECE = 2048
const MOST_AT_ONCE = 65_536

/** The parts of the library's terminal that its types leave out. They are there except on Windows. */
interface Inner {
  fd: number
  ptsName: string
  _socket: ReadStream
}

export class PseudoTerminal {
  readonly pid: number
  /** Resolves once all output was heard. */
  readonly ended: Promise<Ended>
  readonly #pty: IPty
  readonly #input: PatientInput
  #isPaused = false

  constructor(
    [path = '', ...given]: Command,
    { folder, environment, cols, rows }: Setting & TerminalSize,
    hear: (output: Buffer) => void,
  ) {
    this.#pty = spawn(path, given, {
      cwd: folder,
      env: environment,
      name: 'xterm-256color',
      cols,
      rows,
      // Characters may be cut anywhere, so the text is put together by whoever hears it.
      encoding: null,
    })
    this.pid = this.#pty.pid
    const isWindows = process.platform === 'win32'
    const inner = this.#pty as unknown as Inner
    this.#pty.onData((output) => {
      // The types know of text only.
      const piece = output as unknown as Buffer
      hear(piece)
      if (isWindows || piece.length < FULL_PIECE || this.#isPaused) return
      const more = readOn(inner.fd)
      if (more.length > 0) hear(more)
    })
    const held = isWindows ? undefined : holdOpen(inner)
    this.#input = new PatientInput((piece) =>
      isWindows ? this.#pty.write(piece.toString()) : writeSync(inner.fd, piece),
    )
    this.ended = new Promise((resolve) => {
      this.#pty.onExit(({ exitCode, signal }) => {
        this.#input.close()
        if (held !== undefined) closeSync(held)
        resolve({ exitCode, ...(signal && { signal: signalName(signal) }) })
      })
    })
  }

  /** How many bytes the program has not taken yet. */
  get unread(): number {
    return this.#input.unread
  }

  write(text: string): void {
    this.#input.push(Buffer.from(text))
  }

  resize({ cols, rows }: TerminalSize): void {
    try {
      this.#pty.resize(cols, rows)
    } catch {
      // It has ended, which is about to be told.
    }
  }

  /** Leaves output unread, so that a program that prints more has to wait. */
  pause(): void {
    this.#isPaused = true
    this.#pty.pause()
  }

  resume(): void {
    this.#isPaused = false
    this.#pty.resume()
  }
}

/**
 * Reads what else is there. The runtime takes one small piece in each of its turns, and a program that
 * prints much would wait for us most of the time.
 */
function readOn(terminal: number): Buffer {
  const output = Buffer.allocUnsafe(MOST_AT_ONCE)
  let length = 0
  try {
    // Little at once means that we are faster than the program.
    for (let read = FULL_PIECE; read >= FULL_PIECE && length < output.length; length += read) {
      read = readSync(terminal, output, length, output.length - length, null)
    }
  } catch {
    // There is no more by now, or the terminal is closed, which the library tells.
  }
  return output.subarray(0, length)
}

/**
 * Writes what a program may not read for long, or ever. The library's own way would stop this process
 * until it does.
 */
class PatientInput {
  readonly #write: (piece: Buffer) => number | void
  readonly #pieces: Buffer[] = []
  readonly #pauses = new Pauses(5, 250)
  #retry: NodeJS.Timeout | undefined
  unread = 0

  constructor(write: (piece: Buffer) => number | void) {
    this.#write = write
  }

  push(piece: Buffer): void {
    this.#pieces.push(piece)
    this.unread += piece.length
    if (!this.#retry) this.#drain()
  }

  close(): void {
    clearTimeout(this.#retry)
    this.#pieces.length = 0
    this.unread = 0
  }

  #drain(): void {
    this.#retry = undefined
    try {
      for (let piece = this.#pieces[0]; piece; piece = this.#pieces[0]) {
        const taken = this.#write(piece) ?? piece.length
        this.unread -= taken
        if (taken < piece.length) this.#pieces[0] = piece.subarray(taken)
        else this.#pieces.shift()
        this.#pauses.reset()
      }
    } catch (failure) {
      const isFull = (failure as NodeJS.ErrnoException).code === 'EAGAIN'
      // In all other cases the terminal is closed.
      if (!isFull) return this.close()
      this.#retry = setTimeout(() => this.#drain(), this.#pauses.next())
    }
  }
}

/**
 * Keeps the end of the output from being lost. When the last program lets go of a terminal, the runtime
 * drops what it has not read, so the other end is held open here; and the library closes its own a
 * moment after the program's end, read or not, so that has to wait until there is nothing more.
 */
function holdOpen({ _socket: stream, ptsName }: Inner): number {
  const close = stream.destroy.bind(stream)
  stream.destroy = () => {
    stream.destroy = close
    void allRead(stream).then(() => close())
    return stream
  }
  return openSync(ptsName, constants.O_RDWR | constants.O_NOCTTY)
}

async function allRead(stream: ReadStream): Promise<void> {
  const last = performance.now() + REST_PATIENCE
  let isSilent = false
  stream.on('data', () => (isSilent = false))
  // What is there to be read is read in every turn. Jobs left in the background may print for ever.
  while (!isSilent && performance.now() < last) {
    isSilent = true
    // Whoever hears it may have paused it, or do so again.
    stream.resume()
    await turn()
    await turn()
  }
}

function signalName(number: number): string {
  const names = Object.entries(system.signals)
  return names.find(([, value]) => value === number)?.[0] ?? String(number)
}
