/**
 * Lets a whole row open the menu behind its "more" button: by a right-click, or by a long press where
 * the button itself is hidden.
 */
const KEEP_THEIR_OWN_MENU =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [data-editor-menu-popup]'

/** Listens on the row around `trigger`, when there is one; returns a function that stops it. */
export function openFromRow(trigger: HTMLElement, open: (event: MouseEvent) => void): () => void {
  const row = trigger.closest('.editor-hover-actions')
  if (!row) return () => {}
  const stopped = new AbortController()
  const { signal } = stopped
  let pointerType = ''

  row.addEventListener(
    'pointerdown',
    (event) => {
      pointerType = (event as PointerEvent).pointerType
    },
    { capture: true, signal },
  )
  row.addEventListener(
    'contextmenu',
    (event) => {
      if (event.defaultPrevented || !(event instanceof MouseEvent)) return
      if (event.target instanceof Element && event.target.closest(KEEP_THEIR_OWN_MENU)) return
      open(event)
    },
    { signal },
  )
  // A long press opens the menu; the drag that it would also begin must not.
  row.addEventListener(
    'dragstart',
    (event) => {
      if (pointerType === 'touch') event.preventDefault()
    },
    { capture: true, signal },
  )
  return () => stopped.abort()
}
