type Listener<News extends unknown[]> = (...news: News) => void

/** Listeners of one kind of news. Their functions can be handed on by themselves. */
export class Listeners<News> {
  readonly #listeners = new Set<Listener<[News]>>()

  get size(): number {
    return this.#listeners.size
  }

  /** Answers how to stop. */
  readonly add = (listener: (news: News) => void): (() => void) => {
    // A wrapper of its own, so that one function can listen twice.
    const entry = (news: News) => listener(news)
    this.#listeners.add(entry)
    return () => void this.#listeners.delete(entry)
  }

  readonly tell = (news: News): void => {
    for (const listener of this.#listeners) tell(listener, news)
  }

  clear(): void {
    this.#listeners.clear()
  }
}

/**
 * Tells a single listener. What it throws is only logged: it has no say in what others hear, or in
 * what becomes of the news.
 */
export function tell<News extends unknown[]>(listener: Listener<News>, ...news: News): void {
  try {
    listener(...news)
  } catch (failure) {
    console.error(failure)
  }
}
