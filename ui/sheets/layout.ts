/** The phone layout, in which menus and dialogs are bottom sheets. */

export function sheetsMode(): boolean {
  return document.documentElement.hasAttribute('data-sheets')
}

/** Whether anything can scroll vertically in an element, the element itself included. */
export function hasScrollableContent(element: Element): boolean {
  return scrollsVertically(element) || [...element.querySelectorAll('*')].some(scrollsVertically)
}

export function scrollsVertically(element: Element): boolean {
  if (element.scrollHeight <= element.clientHeight + 1) return false
  const overflow = getComputedStyle(element).overflowY
  return overflow === 'auto' || overflow === 'scroll'
}
