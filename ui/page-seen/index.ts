/**
 * Calls back whenever the person comes back to this page, from another tab or a hidden window. Answers
 * how to stop.
 */
export function onPageSeen(listener: () => void): () => void {
  const look = () => {
    if (!document.hidden) listener()
  }
  document.addEventListener('visibilitychange', look)
  return () => document.removeEventListener('visibilitychange', look)
}
