/**
 * The one way in which the shell answers its main page. Every channel first applies the trust rule:
 * nobody but the interface itself, in its window's main frame, is answered.
 */
import { ipcMain, type IpcMainEvent, type IpcMainInvokeEvent, type WebContents } from 'electron'
import { toResult } from '@zarvo/contracts/daemon/execution-cause'

type Trusts = (event: Pick<IpcMainEvent, 'sender' | 'senderFrame'>) => boolean
type Answer = (...args: unknown[]) => unknown
type AnswerPage = (page: WebContents, ...args: unknown[]) => unknown

export class Channels {
  readonly #trusts: Trusts

  constructor(trusts: Trusts) {
    this.#trusts = trusts
  }

  /** Answers with the result envelope, in which refusals and failures come back as well. */
  answer(channel: string, refusal: string | Error, handler: Answer): void {
    this.answerPage(channel, refusal, (_page, ...args) => handler(...args))
  }

  /** As `answer`, for handlers that must know which page asks. */
  answerPage(channel: string, refusal: string | Error, handler: AnswerPage): void {
    ipcMain.handle(channel, (event: IpcMainInvokeEvent, ...args: unknown[]) =>
      toResult(() => this.#admit(event, refusal, () => handler(event.sender, ...args))),
    )
  }

  /** Answers with the bare value; a refusal or failure makes the page's own call fail. */
  direct(channel: string, refusal: string, handler: AnswerPage): void {
    ipcMain.handle(channel, (event: IpcMainInvokeEvent, ...args: unknown[]) =>
      this.#admit(event, refusal, () => handler(event.sender, ...args)),
    )
  }

  /** Takes one-way messages; those of an untrusted sender are dropped without a word. */
  listen(channel: string, listener: (...args: unknown[]) => void): void {
    ipcMain.on(channel, (event: IpcMainEvent, ...args: unknown[]) => {
      if (this.#trusts(event)) listener(...args)
    })
  }

  #admit(event: IpcMainInvokeEvent, refusal: string | Error, answer: () => unknown): unknown {
    if (this.#trusts(event)) return answer()
    throw typeof refusal === 'string' ? new Error(refusal) : refusal
  }
}
