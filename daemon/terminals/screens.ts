/** The screens of all terminals, as the host's first thread reaches them in the one that keeps them. */

import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import type { TerminalColors } from '@zarvo/contracts/daemon/terminals'
import type { Context } from '../base/context.ts'
import type { TerminalSize } from '../launch/index.ts'
import type { Picture } from './screen.ts'
import type { ScreenMessage, ScreenNews, ScreenOrder } from './screen-thread.ts'

const encoder = new TextEncoder()

/** So many bytes of unread output make a program wait, until half of them are read. */
const MOST_UNREAD = 1024 * 1024

/** How a screen reaches the program that draws it. */
export interface Drawer {
  /** Takes the answer to what it asked for. */
  reply(text: string): void
  /** It prints faster than is read, and has to wait. */
  hold(): void
  goOn(): void
}

export interface Screens {
  open(size: TerminalSize, colors: TerminalColors, drawer: Drawer): RemoteScreen
  close(): void
}

export class RemoteScreen {
  readonly #order: (order: ScreenOrder) => void
  readonly #drawer: Drawer
  readonly #awaited: ((picture: Picture) => void)[] = []
  #unread = 0
  #isHeld = false
  #isClosed = false

  constructor(order: (order: ScreenOrder) => void, drawer: Drawer) {
    this.#order = order
    this.#drawer = drawer
  }

  write(text: string): void {
    const bytes = encoder.encode(text)
    this.#unread += bytes.length
    if (!this.#isHeld && this.#unread > MOST_UNREAD) {
      this.#isHeld = true
      this.#drawer.hold()
    }
    this.#order({ type: 'write', bytes })
  }

  /** Takes its place behind the output so far. */
  resize(size: TerminalSize): void {
    this.#order({ type: 'resize', size })
  }

  /** What the screen shows once all output so far is read; without `history`, only what is in sight. */
  picture(history: boolean): Promise<Picture> {
    this.#order({ type: 'picture', history })
    return new Promise((resolve) => this.#awaited.push(resolve))
  }

  /** Once all that was asked before is answered. */
  close(): void {
    if (this.#isClosed) return
    this.#isClosed = true
    void this.picture(false).then(() => this.#order({ type: 'close' }))
  }

  hear(news: ScreenNews): void {
    if (news.type === 'reply') this.#drawer.reply(news.text)
    else if (news.type === 'picture') this.#awaited.shift()?.(news.picture)
    else {
      this.#unread -= news.bytes
      if (!this.#isHeld || this.#unread > MOST_UNREAD / 2) return
      this.#isHeld = false
      this.#drawer.goOn()
    }
  }
}

export function openScreens({ system }: Context): Screens {
  const screens = new Map<number, RemoteScreen>()
  let opened = 0
  let thread: Worker | undefined

  /** A fault in it ends the host like one in its own thread: nothing knows the screens any more. */
  function start(): Worker {
    const worker = new Worker(join(system.programs, 'screen-thread.js'))
    worker.on('message', ({ screen, content }: ScreenMessage<ScreenNews>) => {
      screens.get(screen)?.hear(content)
    })
    worker.unref()
    return worker
  }

  return {
    open(size, colors, drawer) {
      const worker = (thread ??= start())
      const number = (opened += 1)
      const order = (content: ScreenOrder) => {
        if (content.type === 'close') screens.delete(number)
        const message: ScreenMessage<ScreenOrder> = { screen: number, content }
        // Output changes hands without being copied.
        worker.postMessage(message, content.type === 'write' ? [content.bytes.buffer] : [])
      }
      const screen = new RemoteScreen(order, drawer)
      screens.set(number, screen)
      order({ type: 'open', size, colors })
      return screen
    },
    close: () => void thread?.terminate(),
  }
}
