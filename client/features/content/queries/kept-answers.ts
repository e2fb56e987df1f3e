/**
 * Answers of the content service that the window keeps. Whoever asks the same while an answer is on its
 * way shares it, and an answer counts for as long as nothing that it covers has changed since it was
 * asked for: what was read before a write never stands in for what came of it.
 */
import { shallowRef } from 'vue'

export interface KeptAnswer<Answer> {
  /** The time when it was asked for, in changes. */
  askedAt: number
  answer: Answer
}

export function createKeptAnswers<Answer>(
  /** How many are kept; the one that came longest ago makes room. */
  most: number,
  /** How many changes there were. */
  now: () => number,
) {
  /** By question. Each change makes a new map. */
  const kept = shallowRef<ReadonlyMap<string, KeptAnswer<Answer>>>(new Map())
  const running = new Map<string, KeptAnswer<Promise<Answer>>>()

  function keep(question: string, askedAt: number, answer: Answer): void {
    const next = new Map(kept.value)
    next.delete(question)
    next.set(question, { askedAt, answer })
    for (const oldest of next.keys()) {
      if (next.size <= most) break
      next.delete(oldest)
    }
    kept.value = next
  }

  function fresh(question: string, changedAt = now()): Answer | undefined {
    const held = kept.value.get(question)
    return held && held.askedAt >= changedAt ? held.answer : undefined
  }

  return {
    kept,
    fresh,

    /** `changedAt` tells when something that the question covers changed last; by default all does. */
    ask(question: string, request: () => Promise<Answer>, changedAt = now): Promise<Answer> {
      const since = changedAt()
      const held = fresh(question, since)
      if (held !== undefined) return Promise.resolve(held)
      const earlier = running.get(question)
      if (earlier && earlier.askedAt >= since) return earlier.answer

      const askedAt = now()
      const own: KeptAnswer<Promise<Answer>> = {
        askedAt,
        answer: request()
          .then((answer) => {
            const isNewest = running.get(question) === own
            if (isNewest && askedAt >= changedAt()) keep(question, askedAt, answer)
            return answer
          })
          .finally(() => {
            // After a change, a newer request has the place.
            if (running.get(question) === own) running.delete(question)
          }),
      }
      running.set(question, own)
      return own.answer
    },

    /** Forgets all answers, also those that are still on their way. */
    clear(): void {
      kept.value = new Map()
      running.clear()
    },

    /** Changes the kept answers themselves, before the service has confirmed what they will be. */
    rewrite(change: (answer: Answer) => Answer): void {
      kept.value = new Map(
        [...kept.value].map(([question, { askedAt, answer }]) => [
          question,
          { askedAt, answer: change(answer) },
        ]),
      )
    },
  }
}
