import type { RuntimeAnswer, RuntimeMessage } from './messages.ts'

/** The messages to a page, and the page's open question for them, whose answer carries them all. */
export class Outbox {
  #waiting: RuntimeMessage[] = []
  #question: ((answer: RuntimeAnswer) => void) | undefined

  send(message: RuntimeMessage): void {
    this.#waiting.push(message)
    this.#deliver()
  }

  next(): Promise<RuntimeAnswer> {
    return new Promise((resolve) => {
      this.#question = resolve
      this.#deliver()
    })
  }

  /** The document that asked is gone, and so is everybody whom the messages were for. */
  clear(): void {
    this.#waiting = []
    this.#question = undefined
  }

  #deliver(): void {
    if (!this.#question || this.#waiting.length === 0) return
    this.#question({ messages: this.#waiting })
    this.#question = undefined
    this.#waiting = []
  }
}
