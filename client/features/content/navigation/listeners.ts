/**
 * Listeners of one kind of news. A failing one is written to the log: it has no say in what the
 * others hear, or in what becomes of the news.
 */
export function createListeners<News>() {
  const listeners = new Set<(news: News) => void>()
  return {
    /** Answers how to stop. */
    add(listener: (news: News) => void): () => void {
      // A wrapper of its own, so that one function can listen twice.
      const entry = (news: News) => listener(news)
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },
    tell(news: News): void {
      for (const listener of listeners) {
        try {
          listener(news)
        } catch (failure) {
          console.error(failure)
        }
      }
    },
  }
}
