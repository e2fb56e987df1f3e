/**
 * Puts the focus into an element that may not accept it yet, trying again on each frame. A press or
 * a key anywhere means that the person has gone on, and ends it. Returns a function that ends it too.
 */
export function focusWhenReady<Target extends Element>(
  getElement: () => Target | null | undefined,
  focus: (element: Target) => void,
  frames = 30,
): () => void {
  const stopped = new AbortController()
  let frame = 0
  const stop = () => {
    stopped.abort()
    cancelAnimationFrame(frame)
  }
  for (const type of ['pointerdown', 'keydown']) {
    window.addEventListener(type, stop, { capture: true, signal: stopped.signal })
  }

  const attempt = (left: number) => {
    const element = getElement()
    if (!element?.isConnected) return stop()
    focus(element)
    if (stopped.signal.aborted) return
    if (left === 0 || element.contains(document.activeElement)) return stop()
    frame = requestAnimationFrame(() => attempt(left - 1))
  }
  attempt(frames)
  return stop
}
