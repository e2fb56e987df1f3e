/** Finding and moving through what can take the focus inside a menu's popup. */

const ITEM_CLASS = 'editor-menu-item'
const ACTION_CLASS = 'editor-menu-item-action'

const FOCUSABLE = [
  `.${ITEM_CLASS}:not(:disabled)`,
  'input:not(:disabled, [type="hidden"], [aria-hidden="true"])',
  'textarea:not(:disabled)',
  'select:not(:disabled)',
  'button:not(:disabled)',
  'a[href]',
].join(',')

/** Everything that can take the focus, in order. Buttons at the end of a row are reached by pointer. */
export function focusableEntries(popup: HTMLElement): HTMLElement[] {
  return [...popup.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => !element.closest(`.${ACTION_CLASS}`),
  )
}

export function itemRows(popup: HTMLElement): HTMLElement[] {
  return [...popup.querySelectorAll<HTMLElement>(`.${ITEM_CLASS}:not(:disabled)`)]
}

/** Focuses without scrolling the page, then shows the element by the least movement. */
export function focusEntry(element: HTMLElement | undefined): void {
  element?.focus({ preventScroll: true })
  element?.scrollIntoView({ block: 'nearest' })
}

/** What a key leads to from the focused one of these elements; the arrows go on around the ends. */
export function reachedByKey(
  { key }: KeyboardEvent,
  column: readonly HTMLElement[],
): HTMLElement | undefined {
  const current = column.findIndex((element) => element === document.activeElement)
  if (key === 'ArrowDown') return column[current + 1] ?? column[0]
  if (key === 'ArrowUp') return column[current - 1] ?? column.at(-1)
  if (key === 'Home') return column[0]
  return key === 'End' ? column.at(-1) : undefined
}

/** What Tab would reach from the focused element, or nothing past either end. */
export function tabNeighbor(popup: HTMLElement, step: 1 | -1): HTMLElement | undefined {
  const stops = focusableEntries(popup).filter(
    (element) => element.tabIndex >= 0 || element === document.activeElement,
  )
  const current = stops.findIndex((element) => element === document.activeElement)
  if (current < 0) return step > 0 ? stops[0] : undefined
  return stops[current + step]
}
