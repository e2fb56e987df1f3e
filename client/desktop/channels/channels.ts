/**
 * The one way in which the shell answers its main page. Every channel first applies the trust rule:
 * nobody but the interface itself, in its window's main frame, is answered.
 */
import { ipcMain, type IpcMainEvent, type IpcMainInvokeEvent, type WebContents } from 'electron'
import { toResult } from '@zarvo/contracts/daemon/execution-cause'

type Sender = Pick<IpcMainEvent, 'sender' | 'senderFrame'>

/** The page that asks. */
export interface Asker {
  page: WebContents
  /** Whether it still is the page that asked, for answers that took a while. */
  isTrusted: () => boolean
}

type Handler = (asker: Asker, ...args: unknown[]) => unknown

export class Channels {
  readonly #trusts: (sender: Sender) => boolean

  constructor(trusts: (sender: Sender) => boolean) {
    this.#trusts = trusts
  }

  /** Answers with the result envelope, in which refusals and failures come back as well. */
  answer(channel: string, refusal: string | Error, handler: Handler): void {
    ipcMain.handle(channel, (event: IpcMainInvokeEvent, ...args: unknown[]) =>
      toResult(() => this.#admit(event, refusal, handler, args)),
    )
  }

  /** Answers with the bare value; a refusal or failure makes the page's own call fail. */
  direct(channel: string, refusal: string, handler: Handler): void {
    ipcMain.handle(channel, (event: IpcMainInvokeEvent, ...args: unknown[]) =>
      this.#admit(event, refusal, handler, args),
    )
  }

  /** Takes one-way messages; those of an untrusted sender are dropped without a word. */
  listen(channel: string, listener: (...args: unknown[]) => void): void {
    ipcMain.on(channel, (event: IpcMainEvent, ...args: unknown[]) => {
      if (this.#trusts(event)) listener(...args)
    })
  }

  #admit(sender: Sender, refusal: string | Error, handler: Handler, args: unknown[]): unknown {
    const isTrusted = () => this.#trusts(sender)
    if (isTrusted()) return handler({ page: sender.sender, isTrusted }, ...args)
    throw typeof refusal === 'string' ? new Error(refusal) : refusal
  }
}
