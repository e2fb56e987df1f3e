/**
 * A view whose menus and dialogs would be cut at its edges covers the window while one is open. Its
 * content stays drawn over the place that it had, which it is told.
 */
import { onScopeDispose } from 'vue'
import type { ViewPort } from './port.ts'

export function useLifting({ frame, post }: ViewPort, surface: () => HTMLElement | null) {
  /** Where the view's own place lies, seen from its frame. */
  function tellPlace() {
    const place = surface()?.getBoundingClientRect()
    const lifted = frame()?.getBoundingClientRect()
    if (!place || !lifted) return
    const { width, height } = place
    const box = { left: place.left - lifted.left, top: place.top - lifted.top, width, height }
    post({ kind: 'plugin-sheet-box', box })
  }
  const settle = () => removeEventListener('resize', tellPlace)
  onScopeDispose(settle)

  return {
    /** As a popover the frame lies over everything, and never leaves its place in the document. */
    lift(isLifted: boolean) {
      const element = frame()
      if (!element || element.matches(':popover-open') === isLifted) return
      if (isLifted) {
        element.popover = 'manual'
        element.showPopover()
        addEventListener('resize', tellPlace)
        tellPlace()
      } else {
        element.hidePopover()
        element.popover = null
        settle()
        post({ kind: 'plugin-sheet-box', box: null })
      }
    },
  }
}
