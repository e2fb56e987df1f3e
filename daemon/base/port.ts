/**
 * Questions from one thread to another. Each takes a port of its own along, on which its answer
 * comes back, so those under way at the same time never mix.
 */

import { once } from 'node:events'
import { MessageChannel, type MessagePort, type Worker } from 'node:worker_threads'
import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { answer } from './refusal.ts'

export interface ThreadQuestion<Question> {
  question: Question
  port: MessagePort
}

/** Fails with what the other thread refuses, and when that ends before it has answered. */
export async function askThread<Question, Answer>(
  thread: Worker,
  question: Question,
): Promise<Answer> {
  const { port1: here, port2: port } = new MessageChannel()
  const answered = once(here, 'message') as Promise<[ServiceResult<Answer>]>
  const ended = once(here, 'close').then((): never => {
    throw new Error('A thread ended before it answered.')
  })
  thread.postMessage({ question, port } satisfies ThreadQuestion<Question>, [port])
  try {
    const [result] = await Promise.race([answered, ended])
    if (!result.ok) throw new Refusal(result.error)
    return result.value
  } finally {
    here.close()
  }
}

/** Answers a question in the thread that was asked. */
export async function answerThread<Question>(
  { question, port }: ThreadQuestion<Question>,
  respond: (question: Question) => unknown,
  log: Log,
): Promise<void> {
  port.postMessage(await answer(() => respond(question), log))
  port.close()
}

/** Ends a thread with its failure, which loses its class on the way out: a refusal is marked as one. */
export function failThread(failure: unknown): never {
  throw failure instanceof Refusal ? Object.assign(failure, { isRefusal: true }) : failure
}

/** What a thread failed with, as it was thrown there. */
export function failureOfThread(failure: unknown): unknown {
  const { isRefusal, message } = Object(failure) as { isRefusal?: boolean; message?: string }
  return isRefusal ? new Refusal(message) : failure
}
