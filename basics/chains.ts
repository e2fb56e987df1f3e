/** Runs work in order: each piece begins after the one before it in its chain, however that ended. */
export class Chains {
  readonly #last = new Map<string, Promise<unknown>>()

  run<Result>(chain: string, work: () => Promise<Result>): Promise<Result> {
    const before = this.#last.get(chain) ?? Promise.resolve()
    const result = before.then(work, work)
    const settled = result.catch(() => undefined)
    this.#last.set(chain, settled)
    void settled.then(() => {
      if (this.#last.get(chain) === settled) this.#last.delete(chain)
    })
    return result
  }

  /** Resolves when the last piece of the chain has ended. */
  async idle(chain: string): Promise<void> {
    await this.#last.get(chain)
  }
}
