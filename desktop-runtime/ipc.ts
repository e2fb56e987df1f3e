/** The message channels between pages and the main process. */
import type { RuntimeAnswer, RuntimeCall } from './messages.ts'
import type { WebContents, WebFrameMain } from './web-contents.ts'

export interface IpcMainEvent {
  sender: WebContents
  senderFrame: WebFrameMain | null
}
export type IpcMainInvokeEvent = IpcMainEvent

type Handler = (event: IpcMainInvokeEvent, ...args: never[]) => unknown
type Listener = (event: IpcMainEvent, ...args: never[]) => void

class IpcMain {
  readonly #handlers = new Map<string, Handler>()
  readonly #listeners = new Map<string, Set<Listener>>()

  handle(channel: string, handler: Handler): void {
    // A call gets one answer, so a channel has one handler at most, while its listeners are
    // unlimited.
    if (this.#handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`)
    }
    this.#handlers.set(channel, handler)
  }

  on(channel: string, listener: Listener): this {
    const registered = this.#listeners.get(channel) ?? new Set()
    // A set keeps a listener that is registered twice from running twice.
    this.#listeners.set(channel, registered.add(listener))
    return this
  }

  /**
   * Kinds other than `send` are treated as an invoke. A handler's failure is returned as text, not
   * thrown, so that the page's call gets an answer.
   */
  async answer(event: IpcMainEvent, { kind, channel, args }: RuntimeCall): Promise<RuntimeAnswer> {
    if (kind === 'send') {
      for (const listener of this.#listeners.get(channel) ?? []) {
        listener(event, ...(args as never[]))
      }
      return {}
    }
    const handler = this.#handlers.get(channel)
    if (!handler) return { error: `Error: No handler registered for '${channel}'` }
    try {
      // Awaited inside the `try`, so that a rejected promise is caught as well as a throw; `new
      // Error('x')` is returned as `Error: x`.
      return { value: await handler(event, ...(args as never[])) }
    } catch (failure) {
      return { error: String(failure) }
    }
  }
}

export const ipcMain = new IpcMain()
