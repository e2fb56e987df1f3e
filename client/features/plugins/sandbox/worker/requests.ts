/** The plugin's requests to the window, and how long each is waited for. */
import { fieldsOf } from '@zarvo/basics/json'
import type { FromWorker, ToWorker } from '../messages.ts'

const MOST_PENDING = 64
const SECOND = 1000
const MINUTE = 60 * SECOND

/** By the beginning of a method's name; the first that fits. People answer some of these themselves. */
const PATIENCE = [
  ['calendarSync.connect', 15 * MINUTE],
  ['comments.offerAccess', 10 * MINUTE],
  ['agents.', 90 * SECOND],
  ['connections.', 90 * SECOND],
  ['calendarSync.', 90 * SECOND],
  ['imports.', 5 * MINUTE],
  ['meetings.prepare', 30 * MINUTE],
  ['meetings.allow', 10 * MINUTE],
  ['meetings.start', MINUTE],
  ['meetings.stop', MINUTE],
  ['', 10 * SECOND],
] as const

function patienceFor(method: string, args: readonly unknown[]): number {
  // The time that the run itself has, and a minute for its answer.
  if (method === 'agents.write') return fieldsOf(args[1]).web === true ? 11 * MINUTE : 6 * MINUTE
  return PATIENCE.find(([name]) => method.startsWith(name))?.[1] ?? 0
}

interface Pending {
  resolve(value: unknown): void
  reject(failure: Error): void
  timer?: ReturnType<typeof setTimeout>
}

export class Requests {
  readonly #post: (message: FromWorker) => void
  readonly #pending = new Map<number, Pending>()
  #lastId = 0
  #isClosed = false

  constructor(post: (message: FromWorker) => void) {
    this.#post = post
  }

  /** The application's own plugins may ask as much as they like, and wait for ever. */
  send(method: string, args: unknown[], isCore: boolean): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (this.#isClosed) throw new Error('Plugin stopped.')
      if (!isCore && this.#pending.size >= MOST_PENDING) {
        throw new Error('Too many pending plugin requests.')
      }
      const id = ++this.#lastId
      // First, since an argument that cannot be sent throws here.
      this.#post({ kind: 'request', id, method, args })
      const timeOut = () => {
        this.#pending.delete(id)
        reject(new Error('Plugin API request timed out.'))
      }
      const timer = isCore ? undefined : setTimeout(timeOut, patienceFor(method, args))
      this.#pending.set(id, { resolve, reject, timer })
    })
  }

  settle({ id, value, error }: Extract<ToWorker, { kind: 'response' }>): void {
    const request = this.#take(id)
    if (error === undefined) request?.resolve(value)
    else request?.reject(new Error(error))
  }

  close(): void {
    this.#isClosed = true
    for (const id of this.#pending.keys()) this.#take(id)?.reject(new Error('Plugin stopped.'))
  }

  #take(id: number): Pending | undefined {
    const request = this.#pending.get(id)
    clearTimeout(request?.timer)
    this.#pending.delete(id)
    return request
  }
}
