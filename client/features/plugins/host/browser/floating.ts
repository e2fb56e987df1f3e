/** Menus, selects and popovers that are open somewhere, whichever part of the kit shows them. */
import type { BrowserBounds } from '@zarvo/contracts/daemon/shell'

const FLOATING = '[data-editor-menu-popup], .editor-menu-popup, [popover]:popover-open'

export function floatingOver(
  { x, y, width, height }: BrowserBounds,
  root: ParentNode = document,
): boolean {
  return [...root.querySelectorAll(FLOATING)].some((element) => {
    const box = element.getBoundingClientRect()
    const isDrawn = box.width > 0 && box.height > 0
    return (
      isDrawn && box.left < x + width && box.right > x && box.top < y + height && box.bottom > y
    )
  })
}
