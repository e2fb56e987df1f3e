/**
 * A terminal's screen as the service keeps it: an emulator without a display reads all output, answers
 * what programs ask of a terminal, and can write down what it shows for a view that comes later.
 */

import { SerializeAddon } from '@xterm/addon-serialize'
import { Unicode11Addon } from '@xterm/addon-unicode11'
import { Terminal as Emulator } from '@xterm/headless'
import { cutText } from '@zarvo/basics/text'
import type { TerminalColors } from '@zarvo/contracts/daemon/terminals'
import type { TerminalSize } from '../launch/index.ts'
import { answerColors } from './colors.ts'
import { innerOf } from './inner.ts'
import { statusText } from './status-text.ts'
import { takeTurns } from './turns.ts'

/** As many lines as a view keeps. */
const SCROLLBACK = 5000

/** A program may say anything of any length. In UTF-16 units. */
const MAX_TITLE = 120
const MAX_LOCATION = 8192

/** What is read at once, in bytes. Some of it takes long: a few letters can clear a screen. */
const BIT = 2048

export interface Picture extends TerminalSize {
  /** What a fresh emulator of this size reads to show the same. */
  text: string
  /** What the program calls its terminal. */
  title: string
  /** Where the program says that it works, as a `file` address. */
  location: string
}

export class Screen {
  readonly #emulator: Emulator
  readonly #serializer = new SerializeAddon()
  /** Output, and what has its place in between. */
  readonly #waiting: (Uint8Array | (() => void))[] = []
  #title = ''
  #location = ''

  /** `reply` takes what the program asked for. */
  constructor(size: TerminalSize, colors: TerminalColors, reply: (text: string) => void) {
    this.#emulator = new Emulator({
      ...size,
      scrollback: SCROLLBACK,
      allowProposedApi: true,
      // Reports of titles stay off: they would put foreign text into the person's input.
      windowOptions: { getWinSizeChars: true },
    })
    this.#emulator.loadAddon(this.#serializer)
    this.#emulator.loadAddon(new Unicode11Addon())
    this.#emulator.unicode.activeVersion = '11'
    this.#emulator.onData(reply)
    this.#emulator.onTitleChange((title) => (this.#title = cutText(title.trim(), MAX_TITLE)))
    this.#emulator.parser.registerOscHandler(7, (location) => {
      this.#location = location.slice(0, MAX_LOCATION)
      return true
    })
    answerColors(this.#emulator.parser, colors, reply)
  }

  /** Reads output bit by bit, and calls back when all of it is read. */
  write(output: Uint8Array, read: () => void = () => undefined): void {
    for (let start = 0; start < output.length; start += BIT) {
      this.#waiting.push(output.subarray(start, start + BIT))
    }
    this.#add(read)
  }

  /** Takes its place behind the output so far. */
  resize({ cols, rows }: TerminalSize): void {
    this.#add(() => this.#emulator.resize(cols, rows))
  }

  /** What the screen shows once all output so far is read; without `history`, only what is in sight. */
  picture(history: boolean): Promise<Picture> {
    return new Promise((resolve) => {
      this.#add(() => {
        const { cols, rows } = this.#emulator
        const shown = this.#serializer.serialize(history ? {} : { scrollback: 0 })
        const text = statusText(this.#emulator, shown)
        resolve({ cols, rows, text, title: this.#title, location: this.#location })
      })
    })
  }

  #add(next: () => void): void {
    this.#waiting.push(next)
    takeTurns(this.#read)
  }

  readonly #read = (): boolean => {
    const next = this.#waiting.shift()
    if (typeof next === 'function') next()
    else if (next) innerOf(this.#emulator)._inputHandler.parse(next)
    return this.#waiting.length > 0
  }
}
