/**
 * Programs that run in a pseudo-terminal. The library reads the terminal and tells of the program's
 * end; what it leaves to chance is done here.
 */

import { closeSync, constants, openSync, writeSync } from 'node:fs'
import { constants as system } from 'node:os'
import { type IPty, spawn } from '@lydell/node-pty'
import { Pauses } from '@zarvo/basics/pauses'
import type { Command, Setting } from './run.ts'
import { type FloodReader, type OpenedTerminal, TerminalOutput } from './terminal-output.ts'

export interface TerminalSize {
  cols: number
  rows: number
}

export interface Ended {
  exitCode: number
  /** The name of the signal that ended it. */
  signal?: string
}

export class PseudoTerminal {
  readonly pid: number
  /** Resolves once all output was heard. */
  readonly ended: Promise<Ended>
  readonly #pty: IPty
  readonly #input: PatientInput
  /** Absent on Windows, where the library reads by itself. */
  readonly #output: TerminalOutput | undefined

  constructor(
    [path = '', ...given]: Command,
    { folder, environment, cols, rows }: Setting & TerminalSize,
    hear: (output: Uint8Array) => void,
    reader: FloodReader,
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
    const inner = this.#pty as unknown as OpenedTerminal
    this.#output = isWindows ? undefined : new TerminalOutput(inner, hear, reader)
    // The types know of text only.
    this.#pty.onData((output) => {
      const piece = output as unknown as Buffer
      if (this.#output) this.#output.add(piece)
      else hear(piece)
    })
    const held = this.#output && holdOpen(inner, this.#output)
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
    if (this.#output) this.#output.pause()
    else this.#pty.pause()
  }

  resume(): void {
    if (this.#output) this.#output.resume()
    else this.#pty.resume()
  }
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
function holdOpen({ _socket: stream, ptsName }: OpenedTerminal, output: TerminalOutput): number {
  const close = stream.destroy.bind(stream)
  stream.destroy = () => {
    stream.destroy = close
    void output.rest().then(() => close())
    return stream
  }
  return openSync(ptsName, constants.O_RDWR | constants.O_NOCTTY)
}

function signalName(number: number): string {
  const names = Object.entries(system.signals)
  return names.find(([, value]) => value === number)?.[0] ?? String(number)
}
