/** Follows a pressed pointer wherever it goes in the window, until it is let go. */

export interface PointerFollower {
  move: (event: PointerEvent) => void
  /** The pointer was released; nothing more is heard of it. */
  release: (event: PointerEvent) => void
  /** The system took the pointer away, to scroll for example. */
  cancel: () => void
}

/** Other pointers are ignored. The returned function stops the following. */
export function followPointer(press: PointerEvent, follower: PointerFollower): () => void {
  const stopped = new AbortController()
  const listen = (type: string, heard: (event: PointerEvent) => void) => {
    window.addEventListener(
      type,
      (event) => {
        if (event instanceof PointerEvent && event.pointerId === press.pointerId) heard(event)
      },
      { signal: stopped.signal },
    )
  }
  listen('pointermove', follower.move)
  listen('pointerup', (event) => {
    stopped.abort()
    follower.release(event)
  })
  listen('pointercancel', () => {
    stopped.abort()
    follower.cancel()
  })
  return () => stopped.abort()
}
