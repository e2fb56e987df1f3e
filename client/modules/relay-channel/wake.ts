/**
 * Calls back when the page is shown again and when the browser is back online. Answers how to stop.
 * Phones throttle the timers of hidden pages, which would try again much later by themselves.
 */
export function browserWake(listener: () => void): () => void {
  if (typeof document === 'undefined') return () => undefined
  const stopping = new AbortController()
  const { signal } = stopping
  const shown = () => {
    if (document.visibilityState === 'visible') listener()
  }
  document.addEventListener('visibilitychange', shown, { signal })
  addEventListener('online', () => listener(), { signal })
  return () => stopping.abort()
}
