/**
 * The thread that keeps the screens of all terminals. Reading output, and above all writing down thousands
 * of lines, would hold up the keys that the host's first thread carries.
 */

import type { MessagePort } from 'node:worker_threads'
import type { TerminalColors } from '@zarvo/contracts/daemon/terminals'
import type { TerminalSize } from '../launch/index.ts'
import { type Picture, Screen } from './screen.ts'

/** What the thread is told of one screen, in order. */
export type ScreenOrder =
  | { type: 'open'; size: TerminalSize; colors: TerminalColors }
  | { type: 'write'; bytes: Uint8Array<ArrayBuffer> }
  | { type: 'resize'; size: TerminalSize }
  | { type: 'picture'; history: boolean }
  | { type: 'close' }

/** What it tells back. Pictures come in the order in which they were asked for. */
export type ScreenNews =
  | { type: 'reply'; text: string }
  | { type: 'read'; bytes: number }
  | { type: 'picture'; picture: Picture }

/** Every message names its screen by a number. */
export interface ScreenMessage<Content> {
  screen: number
  content: Content
}

export function serveScreens(port: MessagePort): void {
  const screens = new Map<number, Screen>()

  port.on('message', ({ screen: number, content }: ScreenMessage<ScreenOrder>) => {
    const tell = (news: ScreenNews) =>
      port.postMessage({ screen: number, content: news } satisfies ScreenMessage<ScreenNews>)
    if (content.type === 'open') {
      const reply = (text: string) => tell({ type: 'reply', text })
      screens.set(number, new Screen(content.size, content.colors, reply))
      return
    }
    const screen = screens.get(number)
    switch (content.type) {
      case 'write':
        return screen?.write(content.bytes, () =>
          tell({ type: 'read', bytes: content.bytes.length }),
        )
      case 'resize':
        return screen?.resize(content.size)
      case 'picture':
        return void screen
          ?.picture(content.history)
          .then((picture) => tell({ type: 'picture', picture }))
      case 'close':
        screens.delete(number)
    }
  })
}
