type Work<Result> = () => Result | Promise<Result>

/**
 * Queues by name. The work of one runs piece by piece, in the order in which it was given, and waits
 * for no other queue. Each piece answers its own caller; one that fails keeps no next one from
 * starting.
 */
export class Queues {
  /** The newest piece of each queue that has not run empty, as a promise that never fails. */
  readonly #last = new Map<string, Promise<unknown>>()

  run<Result>(name: string, work: Work<Result>): Promise<Result> {
    const before = this.#last.get(name) ?? Promise.resolve()
    const result = before.then(work)
    const settled = result.catch(() => undefined)
    this.#last.set(name, settled)
    void settled.then(() => {
      if (this.#last.get(name) === settled) this.#last.delete(name)
    })
    return result
  }

  /** Resolves when everything given to the queue so far has ended. */
  async idle(name: string): Promise<void> {
    await this.#last.get(name)
  }
}

/** A single queue. Its functions can be handed on by themselves. */
export class Queue {
  readonly #queues = new Queues()

  readonly run = <Result>(work: Work<Result>): Promise<Result> => this.#queues.run('', work)

  readonly idle = (): Promise<void> => this.#queues.idle('')
}
