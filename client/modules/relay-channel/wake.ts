import { onPageSeen } from '@zarvo/ui/page-seen'

/**
 * Calls back when the page is shown again and when the browser is back online. Answers how to stop.
 * Phones throttle the timers of hidden pages, which would try again much later by themselves.
 */
export function browserWake(listener: () => void): () => void {
  if (typeof document === 'undefined') return () => undefined
  const stopLooking = onPageSeen(listener)
  addEventListener('online', listener)
  return () => {
    stopLooking()
    removeEventListener('online', listener)
  }
}
