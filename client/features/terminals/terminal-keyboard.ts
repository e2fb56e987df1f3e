/** The system's keyboard on a touch screen: it shows when a tap means typing, and not at every focus. */

/** Rows beside the cursor's that still count as where a program takes text. */
const NEAR_ROWS = 1
/** So much of the window's height is taken by a keyboard, less by a browser's bar. */
const KEYBOARD_PX = 80

export const isCoarsePointer = () => matchMedia('(pointer: coarse)').matches

export interface TapState {
  /** The program takes taps as clicks. */
  mouse: boolean
  cursorHidden: boolean
  cursorRow: number
}

export function opensKeyboard(
  tapRow: number,
  { mouse, cursorHidden, cursorRow }: TapState,
): boolean {
  return !mouse || (!cursorHidden && Math.abs(tapRow - cursorRow) <= NEAR_ROWS)
}

export function touchKeyboard(textarea: HTMLTextAreaElement) {
  const ended = new AbortController()
  const { visualViewport } = window
  let isOpen = false

  function hush(): void {
    if (isCoarsePointer()) textarea.inputMode = 'none'
  }

  function followHeight(): void {
    if (!visualViewport) return
    const { height, offsetTop } = visualViewport
    const wasOpen = isOpen
    isOpen = window.innerHeight - height - offsetTop >= KEYBOARD_PX
    // The system's Back closes it without taking the focus, and the next tap would raise it again.
    if (wasOpen && !isOpen) hush()
  }

  hush()
  textarea.addEventListener('blur', hush, { signal: ended.signal })
  visualViewport?.addEventListener('resize', followHeight, { signal: ended.signal })

  return {
    /** Only a field that takes focus anew brings back a keyboard that was closed. */
    show(): void {
      textarea.blur()
      textarea.inputMode = 'text'
      textarea.focus({ preventScroll: true })
    },
    quiet: hush,
    dispose(): void {
      ended.abort()
      textarea.removeAttribute('inputmode')
    },
  }
}
