/**
 * What a bridge script gets for `require('electron')`. It talks to the main process through the one
 * function that the runtime puts into the page, and hands the script's objects to the page the way
 * an isolated context does: nothing is shared, everything is copied on the way.
 */
import { type LongText, LongTexts, piecesOf, takeOut } from '../long-texts.ts'
import type { RuntimeAnswer, RuntimeCall } from '../messages.ts'

declare global {
  interface Window {
    zarvoDesktopRuntime?: (call: RuntimeCall) => Promise<RuntimeAnswer>
  }
}

const call = window.zarvoDesktopRuntime
delete window.zarvoDesktopRuntime

let cursor: RuntimeCall['cursor']
for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const) {
  const see = ({ screenX: x, screenY: y }: PointerEvent) => void (cursor = { x, y })
  // Before the page's own listeners, which may be about to tell of it.
  addEventListener(type, see, { capture: true, passive: true })
}

/** Long texts on their way, behind which every other message waits. */
let ahead: Promise<void> | undefined

async function tell(message: Pick<RuntimeCall, 'kind' | 'channel' | 'args'>) {
  const texts: LongText[] = []
  const args = message.args.map((argument, place) => takeOut(argument, texts, [String(place)]))
  if (texts.length > 0 || ahead) {
    const own = sendAhead(texts, ahead)
    ahead = own
    try {
      await own
    } finally {
      if (ahead === own) ahead = undefined
    }
  }
  return call?.({ ...message, args, cursor })
}

async function sendAhead(texts: readonly LongText[], before: Promise<void> | undefined) {
  // One that failed is its own sender's concern.
  await before?.catch(() => undefined)
  for (const piece of piecesOf(texts)) {
    // The page can draw between two of them.
    await call?.({ kind: 'text', channel: '', args: [piece] })
  }
}

/** Asks for the long texts of an answer. */
async function complete(answer: RuntimeAnswer): Promise<void> {
  const texts = new LongTexts()
  for (;;) {
    const next = await call?.({ kind: 'more', channel: '', args: [answer.more] })
    if (!next?.value) break
    texts.add(next.value as LongText)
  }
  texts.putBack(answer)
}

type Listener = (event: { sender: unknown }, ...args: unknown[]) => void

const listeners = new Map<string, Set<Listener>>()

export const ipcRenderer = {
  async invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    const answer = await tell({ kind: 'invoke', channel, args })
    if (answer?.more !== undefined) await complete(answer)
    if (answer && 'error' in answer) {
      throw new Error(`Error invoking remote method '${channel}': ${answer.error}`)
    }
    return answer?.value
  },

  send(channel: string, ...args: unknown[]): void {
    void tell({ kind: 'send', channel, args })
  },

  on(channel: string, listener: Listener) {
    const registered = listeners.get(channel) ?? new Set()
    listeners.set(channel, registered.add(listener))
    return ipcRenderer
  },

  off(channel: string, listener: Listener) {
    listeners.get(channel)?.delete(listener)
    return ipcRenderer
  },
}

/** Keeps one question open: each answer brings what the main process has sent meanwhile. */
async function receive(): Promise<void> {
  for (;;) {
    const answer = await call?.({ kind: 'receive', channel: '', args: [] })
    if (!answer?.messages) return
    for (const { channel, args } of answer.messages) {
      for (const listener of listeners.get(channel) ?? []) {
        queueMicrotask(() => listener({ sender: ipcRenderer }, ...args))
      }
    }
  }
}

void receive()

export const contextBridge = {
  exposeInMainWorld(name: string, api: unknown): void {
    Object.defineProperty(window, name, { value: frozen(copied(api)), enumerable: true })
  },
}

function frozen(value: unknown): unknown {
  if (typeof value === 'object' && value !== null) Object.values(value).forEach(frozen)
  return Object.freeze(value)
}

/** The copy of a value that reaches the other side; functions are called there, and answer here. */
function copied(value: unknown): unknown {
  if (typeof value === 'function') {
    return (...args: unknown[]) => copied(value(...args.map(handedOver)))
  }
  if (value instanceof Promise) {
    return value.then(copied, (failure) => {
      throw new Error(failure instanceof Error ? failure.message : String(failure))
    })
  }
  if (Array.isArray(value)) return value.map(copied)
  if (typeof value !== 'object' || value === null) return value
  if (Object.getPrototypeOf(value) !== Object.prototype) return structuredClone(value)
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, copied(member)]))
}

/** What the page gives is cloned, as everywhere between contexts: an object that only stands for another fails. */
function handedOver(argument: unknown): unknown {
  return typeof argument === 'function' ? copied(argument) : structuredClone(argument)
}
