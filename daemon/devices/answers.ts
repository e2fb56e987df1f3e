/**
 * What each device has asked, so that a request runs once however often it comes: a device sends it
 * again when its channel dropped before the answer. Keys that people type would double otherwise.
 */

import { MINUTE } from '@zarvo/basics/time'
import type { Database } from '@zarvo/sqlite/database'
import { deviceValue, keepDeviceValue, saveIfPossible } from '../base/state.ts'

const LIFE = 5 * MINUTE
const MOST = { answers: 2000, bytes: 32 * 1024 * 1024 }

/**
 * So many numbers are taken on disk at once. A request costs no write then, and after a restart the
 * count goes on above all that were used.
 */
const BLOCK = 1000

interface Answer {
  /** The reply as it travels. */
  reply: Promise<Uint8Array>
  at: number
  /** None while it still runs. */
  bytes?: number
}

export class DeviceAnswers {
  readonly #state: Database
  readonly #name: string
  readonly #answers = new Map<string, Answer>()
  #bytes = 0
  #reserved: number
  /** The highest number that a request of this device had. */
  last: number

  constructor(state: Database, fingerprint: string) {
    this.#state = state
    this.#name = `channel-counter:${fingerprint}`
    this.last = this.#reserved = Number(deviceValue(state, this.#name) ?? 0)
  }

  /** The answer to a request that came before, or will be once that has run. */
  find(id: string): Promise<Uint8Array> | undefined {
    return this.#answers.get(id)?.reply
  }

  count(counter: number): void {
    if (counter <= this.last) return
    this.last = counter
    if (counter <= this.#reserved) return
    this.#reserved = counter + BLOCK
    const text = String(this.#reserved)
    saveIfPossible(this.#state, () => keepDeviceValue(this.#state, this.#name, text))
  }

  keep(id: string, reply: Promise<Uint8Array>): void {
    const answer: Answer = { reply, at: performance.now() }
    this.#answers.set(id, answer)
    void reply.then((value) => {
      answer.bytes = value.byteLength
      this.#bytes += answer.bytes
      this.forget()
    })
  }

  /** Lets go of what nobody asks for any more. */
  forget(): void {
    const old = performance.now() - LIFE
    for (const [id, { at, bytes }] of this.#answers) {
      const isFull = this.#answers.size > MOST.answers || this.#bytes > MOST.bytes
      if (at > old && !isFull) return
      // What still runs must not begin a second time.
      if (bytes === undefined) continue
      this.#answers.delete(id)
      this.#bytes -= bytes
    }
  }
}
