/** Allows something a number of times within a stretch of time, separately for each name. */
export class RateLimit {
  readonly #counts = new Map<string, { count: number; until: number }>()
  #nextCleaning = 0

  constructor(
    readonly most: number,
    readonly stretch: number,
    readonly now: () => Date,
  ) {}

  /** Counts one more time and says whether it is still allowed. */
  take(name: string): boolean {
    const now = this.now().getTime()
    this.#clean(now)
    const known = this.#counts.get(name)
    const entry = known && known.until > now ? known : { count: 0, until: now + this.stretch }
    entry.count += 1
    this.#counts.set(name, entry)
    return entry.count <= this.most
  }

  /** Takes back what was counted for a name. */
  forget(name: string): void {
    this.#counts.delete(name)
  }

  #clean(now: number): void {
    if (now < this.#nextCleaning) return
    this.#nextCleaning = now + this.stretch
    for (const [name, { until }] of this.#counts) {
      if (until <= now) this.#counts.delete(name)
    }
  }
}
