/**
 * Keeps the click that ends what the person is doing now from pressing anything. The next press or key
 * is a new beginning, with or without that click.
 */
export function ignoreNextClick(): void {
  const done = new AbortController()
  const ignore = (event: Event) => {
    if (event.type === 'click') {
      event.preventDefault()
      event.stopPropagation()
    }
    done.abort()
  }
  for (const type of ['click', 'pointerdown', 'keydown']) {
    window.addEventListener(type, ignore, { capture: true, signal: done.signal })
  }
}
