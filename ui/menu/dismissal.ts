/** What closes an open menu from outside of it. */
import { inFloating, inLaterFloating } from '../floating/index.ts'
import { ignoreNextClick } from '../pointer/index.ts'
import { sheetsMode } from '../sheets/index.ts'

export interface OpenMenu {
  popup: HTMLElement
  trigger: HTMLElement | null
  /** The element that gets the focus back; a scroll closes the menu only when it moved this. */
  anchor: HTMLElement | null
  /** Whether presses and focus outside close it. Asked each time, since it may change. */
  isModal: () => boolean
  close: (giveFocusBack: boolean) => void
}

/** Starts listening for an open menu; returns a function that stops it. */
export function closeFromOutside({ popup, trigger, anchor, isModal, close }: OpenMenu): () => void {
  const stopped = new AbortController()
  const { signal } = stopped
  const capture = { capture: true, signal }
  const positionAtOpening = positionOf(anchor)

  const isOwn = (node: Node) => popup.contains(node) || Boolean(trigger?.contains(node))

  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!isModal() || !(target instanceof Node)) return
      if (isOwn(target) || inLaterFloating(target, popup)) return
      close(false)
      // Around a sheet the page is dimmed: a tap there only closes the sheet.
      if (sheetsMode()) ignoreNextClick()
    },
    capture,
  )

  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (!isModal() || !(target instanceof Node)) return
      if (!isOwn(target) && !inFloating(target)) close(false)
    },
    capture,
  )

  document.addEventListener(
    'scroll',
    ({ target }) => {
      if (sheetsMode() || !(target instanceof Node) || popup.contains(target)) return
      if (anchor && target.contains(anchor) && positionOf(anchor) !== positionAtOpening)
        close(false)
    },
    capture,
  )

  window.addEventListener(
    'resize',
    () => {
      // A plugin's frame grows to show its sheet: that is not the window changing.
      const lifted = document.documentElement.hasAttribute('data-lifted')
      if (!sheetsMode() && !lifted) close(true)
    },
    { signal },
  )

  window.addEventListener(
    'blur',
    () => {
      // The system's colour chooser takes the window's focus while a panel waits for its answer.
      const focused = document.activeElement
      const choosingColor =
        popup.role === 'dialog' &&
        focused?.matches('input[type="color"]') &&
        popup.contains(focused)
      if (!choosingColor) close(false)
    },
    { signal },
  )

  return () => stopped.abort()
}

function positionOf(element: Element | null): string | undefined {
  if (!element) return undefined
  const { left, top } = element.getBoundingClientRect()
  return `${left} ${top}`
}
