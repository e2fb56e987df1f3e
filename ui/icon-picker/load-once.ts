/**
 * Shares one load among all who ask. A failed load reaches everyone who waited for it and is then
 * forgotten, so that the next call starts over.
 */
export function loadOnce<T>(load: () => Promise<T>): () => Promise<T> {
  let pending: Promise<T> | undefined
  return () =>
    (pending ??= load().catch((error: unknown) => {
      pending = undefined
      throw error
    }))
}
