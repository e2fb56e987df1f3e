/** Keeps what a plugin from elsewhere says from filling the window's time, however much it says. */
import { createMessagePacer } from '../runtime/pacer.ts'
import type { Weight } from './excess.ts'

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

/** Bytes that the window takes in of one worker or view in a second. The rest waits here. */
const SHARE = 3 * 1024 * 1024

/** Hands on messages in their order, and calls `overflow` once too many of them wait. */
export function weightPacer<Message extends Weight>(
  handle: (message: Message) => void,
  overflow: () => void,
) {
  return createMessagePacer({
    handle,
    overflow,
    cost: ({ weight }) => weight,
    perSecond: SHARE,
    period: 100,
    backlog: 400,
  })
}
