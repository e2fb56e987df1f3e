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

/** What is read at once. Some of it takes long: a few letters can clear a screen. */
const BIT = 2048

/** So many units of unread output make a program wait, until half of them are read. */
const MOST_UNREAD = 1024 * 1024

export interface Picture extends TerminalSize {
  /** What a fresh emulator of this size reads to show the same. */
  text: string
}

/** How the screen reaches the program that draws it. */
export interface Drawer {
  /** Takes the answer to what it asked for. */
  reply(text: string): void
  /** It prints faster than is read, and has to wait. */
  hold(): void
  goOn(): void
}

export class Screen {
  /** What the program calls its terminal. */
  title = ''
  /** Where the program says that it works, as a `file` address. */
  location = ''
  readonly #emulator: Emulator
  readonly #serializer = new SerializeAddon()
  readonly #drawer: Drawer
  /** Output, and what has its place in between. */
  readonly #waiting: (string | (() => void))[] = []
  #unread = 0
  #isHeld = false

  constructor(size: TerminalSize, colors: TerminalColors, drawer: Drawer) {
    this.#drawer = drawer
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
    this.#emulator.onData(drawer.reply)
    this.#emulator.onTitleChange((title) => (this.title = cutText(title.trim(), MAX_TITLE)))
    this.#emulator.parser.registerOscHandler(7, (location) => {
      this.location = location.slice(0, MAX_LOCATION)
      return true
    })
    answerColors(this.#emulator.parser, colors, drawer.reply)
  }

  write(text: string): void {
    this.#unread += text.length
    if (!this.#isHeld && this.#unread > MOST_UNREAD) {
      this.#isHeld = true
      this.#drawer.hold()
    }
    this.#add(text)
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
        resolve({ cols, rows, text: statusText(this.#emulator, shown) })
      })
    })
  }

  #add(next: string | (() => void)): void {
    this.#waiting.push(next)
    takeTurns(this.#read)
  }

  readonly #read = (): boolean => {
    const [next] = this.#waiting
    if (typeof next === 'string') this.#readText(next)
    else {
      this.#waiting.shift()
      next?.()
    }
    return this.#waiting.length > 0
  }

  #readText(text: string): void {
    const bit = text.slice(0, BIT)
    if (bit.length < text.length) this.#waiting[0] = text.slice(BIT)
    else this.#waiting.shift()
    innerOf(this.#emulator)._inputHandler.parse(bit)
    this.#unread -= bit.length
    if (this.#isHeld && this.#unread < MOST_UNREAD / 2) {
      this.#isHeld = false
      this.#drawer.goOn()
    }
  }
}
