/** A program that a plugin runs. The plugin reads what it wrote now and then. */

import { constants } from 'node:os'
import { StringDecoder } from 'node:string_decoder'
import { Refusal } from '@zarvo/basics/refusal'
import type { Command, Launch, Setting, TerminalSize } from '../launch/index.ts'
import { Backlog } from './backlog.ts'

/** A read has to pass as one message of a plugin. In bytes of JSON text. */
const LARGEST_READ = 48_000
/** How much waits to be read before a program has to wait too, in UTF-16 units. */
const MOST_WAITING = 4 * 1024 * 1024
/** What a program may leave unread of what the plugin writes, in bytes. */
const MOST_WRITTEN = 1024 * 1024

export interface Reading {
  stdout: string
  stderr: string
  /** Until the last of the output was read: who stops there has all of it. */
  running: boolean
  exitCode?: number
  /** Output was dropped, as terminals do with what has scrolled by. */
  truncated?: true
}

/** What differs between a program with pipes and one in a pseudo-terminal. */
interface Running {
  write(text: string): void
  resize?(size: TerminalSize): void
  /** Lets it go on printing. */
  resume(): void
  end(): Promise<void>
}

export class PluginProcess {
  readonly #output = new Backlog()
  readonly #errors = new Backlog()
  #running: Running | undefined
  #exitCode: number | undefined
  #truncated = false
  /** Whether the plugin has read that it ended, and all that it wrote. */
  isOver = false

  get isRunning(): boolean {
    return this.#exitCode === undefined
  }

  async startWithPipes(
    launch: Launch,
    command: Command,
    setting: Setting,
    input?: string,
  ): Promise<void> {
    const { process, end } = await launch.start(command, setting)
    const { stdin, stdout, stderr } = process
    const streams = [
      [stdout, this.#output],
      [stderr, this.#errors],
    ] as const
    for (const [stream, backlog] of streams) {
      stream?.setEncoding('utf8').on('data', (text: string) => {
        backlog.add(text)
        if (backlog.length > MOST_WAITING) stream.pause()
      })
    }
    process.on('close', (code, signal) => (this.#exitCode = exitCodeOf(code, signal)))
    // It may close its input, or end, before it has read everything.
    stdin?.on('error', () => undefined)
    if (input !== undefined) stdin?.end(input)
    this.#running = {
      write(text) {
        if (!stdin?.writable) throw new Refusal('This program takes no more input.')
        if (stdin.writableLength > MOST_WRITTEN) throw unread()
        stdin.write(text)
      },
      resume() {
        stdout?.resume()
        stderr?.resume()
      },
      end,
    }
  }

  async startInTerminal(
    launch: Launch,
    command: Command,
    setting: Setting & TerminalSize,
    input = '',
  ): Promise<void> {
    const decoder = new StringDecoder('utf8')
    const { terminal, end } = await launch.startInTerminal(command, setting, (bytes) => {
      this.#output.add(decoder.write(bytes))
      if (this.#output.limit(MOST_WAITING)) this.#truncated = true
    })
    void terminal.ended.then(
      ({ exitCode, signal }) =>
        (this.#exitCode = exitCodeOf(exitCode, signal as NodeJS.Signals | undefined)),
    )
    terminal.write(input)
    this.#running = {
      write(text) {
        if (terminal.unread > MOST_WRITTEN) throw unread()
        terminal.write(text)
      },
      resize: (size) => terminal.resize(size),
      resume: () => undefined,
      end,
    }
  }

  read(): Reading {
    // Errors are few, and must not wait behind a flood.
    const stderr = this.#errors.take(LARGEST_READ / 2)
    const stdout = this.#output.take(LARGEST_READ - Buffer.byteLength(JSON.stringify(stderr)))
    this.#running?.resume()
    const running = this.isRunning || this.#output.length + this.#errors.length > 0
    const truncated = this.#truncated
    this.#truncated = false
    this.isOver = !running
    return {
      stdout,
      stderr,
      running,
      ...(!running && { exitCode: this.#exitCode }),
      ...(truncated && { truncated }),
    }
  }

  write(text: string): void {
    this.#running?.write(text)
  }

  resize(size: TerminalSize): void {
    this.#running?.resize?.(size)
  }

  async end(): Promise<void> {
    await this.#running?.end()
  }
}

/** As shells tell of a program that a signal ended. */
function exitCodeOf(code: number | null, signal?: NodeJS.Signals | null): number {
  return signal ? 128 + constants.signals[signal] : (code ?? 1)
}

function unread(): Refusal {
  return new Refusal('This program does not read its input.')
}
