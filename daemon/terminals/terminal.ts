/** One terminal: a program, the screen that it draws, and the views that follow it. */

import { readlinkSync } from 'node:fs'
import { hostname } from 'node:os'
import { basename, isAbsolute } from 'node:path'
import { StringDecoder } from 'node:string_decoder'
import { fileURLToPath } from 'node:url'
import { Refusal } from '@zarvo/basics/refusal'
import type { TerminalColors, TerminalRecord } from '@zarvo/contracts/daemon/terminals'
import type { Command, Ended, Launch, TerminalProgram, TerminalSize } from '../launch/index.ts'
import { Control } from './control.ts'
import { LARGEST_PIECE, type Output, OutputLog, piecesOf, wholeLength } from './output-log.ts'
import type { Picture } from './screen.ts'
import type { RemoteScreen, Screens } from './screens.ts'
import { type Followed, type Room, type Send, Viewer } from './viewer.ts'

/** Output that follows soon goes along: most comes in many small pieces. In milliseconds. */
const GATHER = 5

/** What a program may leave unread of what is typed, in bytes. */
const MOST_TYPED = 1024 * 1024
/** What it may leave unread of what it asked for. */
const MOST_ANSWERED = 64 * 1024

/** The least time between two sizes, in milliseconds. */
const RESIZE_PAUSE = 100

export interface Start extends TerminalSize {
  id: string
  command: Command
  folder: string
  environment: NodeJS.ProcessEnv
  colors: TerminalColors
}

/** What a terminal is started with, besides what is asked for. */
export interface Surroundings {
  launch: Launch
  screens: Screens
  now: () => Date
}

export class Terminal implements Followed {
  readonly id: string
  readonly log = new OutputLog()
  readonly control: Control<Viewer>
  lastOutput = 0
  ended: Ended | undefined

  readonly #viewers = new Set<Viewer>()
  readonly #start: Start
  readonly #screen: RemoteScreen
  readonly #decoder = new StringDecoder('utf8')
  #size: TerminalSize
  /** What a view asked for last. */
  #wanted: TerminalSize
  #resizing: NodeJS.Timeout | undefined
  #lastResize = 0
  /** What the program called its terminal, and where the shell was, when that was last looked at. */
  #title = ''
  #folder: string
  #isClosed = false
  #program: TerminalProgram | undefined
  #gathered = ''
  #flushing: NodeJS.Timeout | NodeJS.Immediate | undefined

  private constructor(start: Start, screens: Screens, now: () => Date) {
    this.id = start.id
    this.#folder = start.folder
    this.control = new Control(now, () => {
      for (const viewer of this.#viewers) if (viewer.isReady) this.#tellControl(viewer)
    })
    this.#start = start
    this.#size = this.#wanted = { cols: start.cols, rows: start.rows }
    const running = () => (this.ended ? undefined : this.#program?.terminal)
    this.#screen = screens.open(this.#size, start.colors, {
      reply(text) {
        const program = running()
        // One that only asks and never listens gets no more answers.
        if (program && program.unread < MOST_ANSWERED) program.write(text)
      },
      hold: () => running()?.pause(),
      goOn: () => running()?.resume(),
    })
  }

  static async start(start: Start, { launch, screens, now }: Surroundings): Promise<Terminal> {
    const terminal = new Terminal(start, screens, now)
    const program = await launch.startInTerminal(
      start.command,
      { ...start, isPersonal: true },
      (bytes) => terminal.#hear(terminal.#decoder.write(bytes)),
    )
    terminal.#program = program
    void program.terminal.ended.then((ended) => terminal.#end(ended))
    return terminal
  }

  /** Shows the terminal to a view from now on. */
  follow(send: Send, room?: Room): Viewer {
    const viewer = new Viewer(this, send, () => this.#tellControl(viewer), room)
    this.#viewers.add(viewer)
    return viewer
  }

  unfollow(viewer: Viewer): void {
    viewer.close()
    this.#viewers.delete(viewer)
    this.control.release(viewer)
    this.#letGo()
  }

  write(text: string): void {
    const program = this.#program?.terminal
    if (!program || this.ended) throw new Refusal('The program in this terminal has ended.')
    if (program.unread > MOST_TYPED) {
      throw new Refusal('The program in this terminal does not read what is typed.')
    }
    // What is typed is for a program that knows the size before.
    if (this.#resizing) this.#applySize()
    program.write(text)
  }

  /**
   * Every new size lays out thousands of lines anew, so while a window is being drawn larger, the
   * terminal follows it now and then.
   */
  resize(size: TerminalSize): void {
    this.#wanted = size
    const pause = this.#lastResize + RESIZE_PAUSE - performance.now()
    if (pause <= 0) this.#applySize()
    else this.#resizing ??= setTimeout(() => this.#applySize(), pause)
  }

  /** Program, screen and output change their size at one point. */
  #applySize(): void {
    clearTimeout(this.#resizing)
    this.#resizing = undefined
    const size = this.#wanted
    if (this.ended || (size.cols === this.#size.cols && size.rows === this.#size.rows)) return
    this.#flush()
    this.#size = size
    this.#lastResize = performance.now()
    this.#program?.terminal.resize(size)
    this.#screen.resize(size)
    this.#add({ type: 'resize', ...size })
  }

  async picture(history: boolean): Promise<Picture> {
    const picture = await this.#screen.picture(history)
    this.#title = picture.title
    this.#folder = pathOf(picture.location) ?? folderOf(this.#program?.terminal.pid) ?? this.#folder
    return picture
  }

  record(): TerminalRecord {
    return {
      id: this.id,
      title: this.#title,
      directory: this.#folder,
      shell: basename(this.#start.command[0] ?? ''),
      ...this.#size,
      running: !this.ended,
      ...this.ended,
    }
  }

  /** Ends the program as a closed terminal does, and resolves when it is gone. */
  async close(): Promise<void> {
    await this.#program?.end()
    await this.#program?.terminal.ended
    this.#isClosed = true
    this.#letGo()
  }

  /** The screen is kept until nobody looks at it any more. */
  #letGo(): void {
    if (this.#isClosed && this.#viewers.size === 0) this.#screen.close()
  }

  #hear(text: string): void {
    this.#gathered += text
    if (this.#gathered.length >= LARGEST_PIECE) return this.#flush()
    if (this.#flushing) return
    // The first text after a pause may be the echo of a key.
    const rest = this.lastOutput + GATHER - performance.now()
    this.#flushing =
      rest > 0 ? setTimeout(() => this.#flush(), rest) : setImmediate(() => this.#flush())
  }

  #flush(): void {
    clearTimeout(this.#flushing as NodeJS.Timeout)
    clearImmediate(this.#flushing as NodeJS.Immediate)
    this.#flushing = undefined
    const length = this.ended ? this.#gathered.length : wholeLength(this.#gathered)
    if (length === 0) return
    const text = this.#gathered.slice(0, length)
    this.#gathered = this.#gathered.slice(length)
    this.lastOutput = performance.now()
    this.#screen.write(text)
    for (const data of piecesOf(text)) this.#add({ type: 'data', data })
  }

  #add(output: Output): void {
    this.log.add(output)
    for (const viewer of this.#viewers) viewer.pump()
  }

  #end(ended: Ended): void {
    this.ended = ended
    this.#gathered += this.#decoder.end()
    this.#flush()
    this.#add({ type: 'exit', ...ended })
    this.control.free()
  }

  #tellControl(viewer: Viewer): void {
    const { holder, lease } = this.control
    if (holder === viewer) return viewer.send({ type: 'control', lease })
    viewer.send({ type: 'control', ...(holder && { controller: 'window' }) })
  }
}

/** The path of a place on this computer: a shell may run on another one. */
function pathOf(location: string): string | undefined {
  if (!URL.canParse(location)) return undefined
  const url = new URL(location)
  if (url.protocol !== 'file:' || !['', 'localhost', hostname()].includes(url.hostname)) return
  url.hostname = ''
  try {
    return fileURLToPath(url)
  } catch {
    return undefined
  }
}

function folderOf(pid = 0): string | undefined {
  try {
    const folder = readlinkSync(`/proc/${pid}/cwd`)
    return isAbsolute(folder) ? folder : undefined
  } catch {
    // It has ended, or the system does not tell.
    return undefined
  }
}
