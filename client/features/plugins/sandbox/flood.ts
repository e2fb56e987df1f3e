/**
 * Messages in a second after which a worker, or a view, of a plugin from elsewhere is ended here. The
 * window has given it up by then, but would not be heard among what still waits to be carried.
 */
export const FLOOD = { worker: 2000, view: 1200, reason: 'Plugin exceeded its message budget.' }

/** Counts a message, and says whether that was one too many. */
export function floodWatch(most: number): () => boolean {
  let second = 0
  let carried = 0
  return () => {
    const now = Math.floor(performance.now() / 1000)
    if (now !== second) [second, carried] = [now, 0]
    carried += 1
    return carried > most
  }
}
