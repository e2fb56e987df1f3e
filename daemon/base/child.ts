/**
 * A process of the service's own, for work that may not hold up the one that asks for it. It answers
 * questions, tells news by itself, and ends when nobody is connected to it any more.
 */

import { fork } from 'node:child_process'
import { once } from 'node:events'
import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import { MINUTE } from '@zarvo/basics/time'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { answer, Fault } from './refusal.ts'

interface ChildQuestion {
  number: number
  question: unknown
}

type ChildMessage = { number: number; result: ServiceResult } | { news: unknown }

/** How long a process without a question is kept for the next one. */
const KEPT = MINUTE
/** How long an answer may take, in milliseconds. A disk on a network that is gone never gives any. */
const PATIENCE = MINUTE / 2

/** The process ended before it had answered. */
export class ChildEnded extends Fault {}

/** There was no answer in time. */
export class ChildSilent extends Fault {}

export interface Child {
  /** Fails with what the other process refuses, or with `ChildEnded`. */
  ask(question: unknown): Promise<unknown>
  /** Lets it finish what it has begun, and end. */
  letGo(): void
  /** Ends it at once. */
  kill(): void
  /** Resolves when it has ended, whyever. */
  ended: Promise<void>
}

/** Starts one of the service's built programs. */
export function startChild(
  program: string,
  words: readonly string[],
  hear: (news: unknown) => void,
): Child {
  // Large files are copied as they are, instead of being written as JSON.
  const child = fork(program, words, { serialization: 'advanced', execArgv: [] })
  const waiting = new Map<number, (result?: ServiceResult) => void>()
  let count = 0

  child.on('message', (message: ChildMessage) => {
    if ('news' in message) return hear(message.news)
    waiting.get(message.number)?.(message.result)
    waiting.delete(message.number)
  })
  // Its last messages may come after its end. The runtime does not tell of both together where they were
  // cut off from here.
  const ended = Promise.all([once(child, 'exit'), once(child, 'disconnect')]).then(
    () => undefined,
    () => undefined,
  )
  void ended.then(() => {
    for (const settle of waiting.values()) settle()
  })

  return {
    async ask(question) {
      const number = (count += 1)
      const result = await new Promise<ServiceResult | undefined>((settle) => {
        waiting.set(number, settle)
        // One that cannot be reached is ending. Whoever asks again when it has ended gets another.
        const unsent = (failure: Error | null) => failure && ended.then(() => settle(undefined))
        child.send({ number, question } satisfies ChildQuestion, (failure) => void unsent(failure))
      })
      if (!result) throw new ChildEnded()
      if (!result.ok) throw new Refusal(result.error)
      return result.value
    },
    letGo: () => child.connected && child.disconnect(),
    kill: () => void child.kill('SIGKILL'),
    ended,
  }
}

/** Starts one of the service's programs when something is asked of it, and again after it has ended. */
export class ChildOnDemand {
  readonly #program: string
  readonly #patience: number
  #child: Child | undefined
  #leaving: NodeJS.Timeout | undefined
  /** Questions under way. */
  #asked = 0

  constructor(program: string, patience = PATIENCE) {
    this.#program = program
    this.#patience = patience
  }

  async ask(question: unknown): Promise<unknown> {
    const child = (this.#child ??= this.#start())
    clearTimeout(this.#leaving)
    this.#asked += 1
    let late: NodeJS.Timeout | undefined
    const silence = new Promise<never>((_, fail) => {
      late = setTimeout(() => {
        this.#replace(child)
        fail(new ChildSilent())
      }, this.#patience)
    })
    try {
      return await Promise.race([child.ask(question), silence])
    } finally {
      clearTimeout(late)
      this.#asked -= 1
      if (this.#asked === 0) this.#leaving = setTimeout(() => void this.close(), KEPT)
    }
  }

  /** Few questions without an answer take all that a process can do at once, so the next ones get another. */
  #replace(child: Child): void {
    if (this.#child !== child) return
    this.#child = undefined
    child.letGo()
    setTimeout(child.kill, this.#patience).unref()
  }

  async close(): Promise<void> {
    clearTimeout(this.#leaving)
    const child = this.#child
    this.#child = undefined
    child?.letGo()
    await child?.ended
  }

  #start(): Child {
    const child = startChild(this.#program, [], () => undefined)
    void child.ended.then(() => {
      if (this.#child === child) this.#child = undefined
    })
    return child
  }
}

interface Work {
  respond(question: unknown): unknown
  /** Waits for what must not be left half done when nobody is connected any more. */
  finish(): Promise<void> | undefined
  log: Log
}

/** In the started process: answers what it is asked, until it is let go. */
export function answerParent({ respond, finish, log }: Work): void {
  process.on('message', ({ number, question }: ChildQuestion) => {
    void answer(() => respond(question), log).then((result) => sendParent({ number, result }))
  })
  process.on('disconnect', () => {
    void Promise.resolve(finish()).finally(() => process.exit())
  })
  process.on('uncaughtException', (failure) => {
    log.fault(failure)
    process.exit(1)
  })
}

export function tellParent(news: unknown): void {
  sendParent({ news })
}

function sendParent(message: ChildMessage): void {
  // Whoever asked may be gone.
  if (process.connected) process.send?.(message, undefined, undefined, () => undefined)
}
