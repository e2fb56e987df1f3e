/** Asks the plugin's worker, which answers all open pages: each takes what is meant for it. */
import type { Asked, Told } from './protocol.ts'

/** In milliseconds. The worker's command may go on for longer. */
const WAIT = 180_000
const MOST_ANSWER = 2_097_152
/** The window passes on no larger message, and would close the page for one. */
const MOST_ASKED = 65_000

export interface BridgeTexts {
  timedOut: string
  tooLarge: string
  manifestTooLarge: string
}

interface Pending {
  text: string
  timer: ReturnType<typeof setTimeout>
  resolve: (value: unknown) => void
  reject: (failure: Error) => void
}

export type Ask = <Answer>(action: string, fields?: object) => Promise<Answer>

export function createBridge(texts: () => BridgeTexts) {
  const client = crypto.randomUUID()
  const pending = new Map<number, Pending>()
  let last = 0

  function take(request: number): Pending | undefined {
    const asked = pending.get(request)
    pending.delete(request)
    clearTimeout(asked?.timer)
    return asked
  }

  function hear(told: Extract<Told, { type: 'response' }>): void {
    const { request, chunk = '', error, done } = told
    const asked = pending.get(request)
    if (told.client !== client || !asked) return
    asked.text += chunk
    if (asked.text.length > MOST_ANSWER) take(request)?.reject(new Error(texts().tooLarge))
    else if (done) {
      take(request)
      if (error !== undefined) asked.reject(new Error(error))
      else asked.resolve(JSON.parse(asked.text))
    }
  }

  const ask: Ask = (action, fields = {}) => {
    const request = ++last
    const message: Asked = { ...fields, action, client, request }
    const { length } = new TextEncoder().encode(JSON.stringify(message))
    if (length > MOST_ASKED) return Promise.reject(new Error(texts().manifestTooLarge))
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => take(request)?.reject(new Error(texts().timedOut)), WAIT)
      pending.set(request, {
        text: '',
        timer,
        resolve: (value) => resolve(value as never),
        reject,
      })
      zarvo.postMessage(message)
    })
  }

  return {
    ask,
    /** Whatever else the worker tells this view. */
    onTold: (listener: (told: Exclude<Told, { type: 'response' }>) => void) =>
      zarvo.onMessage((message) => {
        const told = message as Told
        if (told.type === 'response') hear(told)
        else listener(told)
      }),
  }
}
