/**
 * A process of the service's own, for work that may not hold up the one that asks for it. It answers
 * questions, tells news by itself, and ends when nobody is connected to it any more.
 */

import { fork } from 'node:child_process'
import { once } from 'node:events'
import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { answer, Fault } from './refusal.ts'

interface ChildQuestion {
  number: number
  question: unknown
}

type ChildMessage = { number: number; result: ServiceResult } | { news: unknown }

/** The process ended before it had answered. */
export class ChildEnded extends Fault {}

export interface Child {
  /** Fails with what the other process refuses, or with `ChildEnded`. */
  ask(question: unknown): Promise<unknown>
  /** Lets it finish what it has begun, and end. */
  letGo(): void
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
  const ended = once(child, 'close').then(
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
        child.send(
          { number, question } satisfies ChildQuestion,
          (failure) => failure && settle(undefined),
        )
      })
      if (!result) throw new ChildEnded()
      if (!result.ok) throw new Refusal(result.error)
      return result.value
    },
    letGo: () => child.connected && child.disconnect(),
    ended,
  }
}

/** In the started process: answers what it is asked. */
export function answerParent(respond: (question: unknown) => unknown, log: Log): void {
  process.on('message', ({ number, question }: ChildQuestion) => {
    void answer(() => respond(question), log).then((result) => sendParent({ number, result }))
  })
}

export function tellParent(news: unknown): void {
  sendParent({ news })
}

function sendParent(message: ChildMessage): void {
  // Whoever asked may be gone.
  if (process.connected) process.send?.(message, undefined, undefined, () => undefined)
}
