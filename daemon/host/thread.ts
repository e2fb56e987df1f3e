/** A thread of the host as one of its modules. */

import { once } from 'node:events'
import { SHARE_ENV, Worker } from 'node:worker_threads'
import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import type { StartModule } from '../base/host-module.ts'
import { wait } from '@zarvo/basics/node/wait'
import { Pauses } from '@zarvo/basics/pauses'
import { askThread, failureOfThread } from '../base/port.ts'
import { forPerson } from '../base/refusal.ts'

export interface Thread<Question, Answer> {
  module: StartModule
  ask(question: Question): Promise<Answer>
}

interface ThreadEvents {
  /** Gets what the thread tells. */
  heard(message: unknown): void
  /** The reason is there when the thread failed. */
  ended?(reason?: Refusal): void
}

/** Runs a built program beside the host's own thread, and starts it anew when it fails. */
export function threadOf<Question, Answer>(
  program: string,
  log: Log,
  { heard, ended }: ThreadEvents,
): Thread<Question, Answer> {
  let thread: Worker | undefined

  function module() {
    const stopping = new AbortController()

    async function keepRunning() {
      const pauses = new Pauses()
      while (!stopping.signal.aborted) {
        // A copy of the environment would leave the thread in the time zone that it began in.
        thread = new Worker(program, { env: SHARE_ENV }).on('message', (message) => {
          // It runs, so that a failure to come has nothing to do with those before.
          pauses.reset()
          heard(message)
        })
        const reason = await once(thread, 'exit').then(
          () => undefined,
          (failure: unknown) => forPerson(failureOfThread(failure), log),
        )
        thread = undefined
        ended?.(reason)
        await wait(pauses.next(), stopping.signal)
      }
    }

    const running = keepRunning()
    return {
      async close() {
        stopping.abort()
        thread?.postMessage('end')
        await running
      },
    }
  }

  return {
    module,
    async ask(question) {
      if (!thread) throw new Refusal('Your content is still being made ready on this device.')
      return askThread(thread, question)
    },
  }
}
