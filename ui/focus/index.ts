/**
 * Where the focus was before a dialog opened or a row went, to give it back. Whoever had it may be gone by
 * then, as a row is that was deleted: what stands nearest takes it, or the next key would go nowhere.
 */
import { nextTick } from 'vue'

const CONTROLS =
  'button:not(:disabled), [href], input:not(:disabled), [tabindex]:not([role="separator"])'

interface Place {
  parent: Element
  beside: (Element | null)[]
}

/** Returns what gives it back. */
export function rememberFocus(): () => void {
  const opener = document.activeElement
  const places = opener ? placesOf(opener) : []
  return () => {
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    // The buttons of a row hide while nobody is at the row.
    if (document.activeElement === opener) return
    // What comes in its place is only being drawn.
    void nextTick(() => {
      if (document.activeElement === document.body) nearest(places)?.focus({ preventScroll: true })
    })
  }
}

/** Beyond them is something else, which the focus would bring to the front. */
const SCREENS = '[role="tabpanel"], dialog'

/** From the element outwards, as far as the same screen goes. */
function placesOf(element: Element): Place[] {
  const { parentElement: parent, nextElementSibling, previousElementSibling } = element
  if (!parent || parent === document.body || parent.parentElement === document.body) return []
  if (element.matches(SCREENS)) return []
  return [{ parent, beside: [nextElementSibling, previousElementSibling] }, ...placesOf(parent)]
}

function nearest(places: readonly Place[]): HTMLElement | undefined {
  for (const { parent, beside } of places) {
    if (!parent.isConnected) continue
    for (const area of [...beside, ...parent.children]) {
      const found = area && parent.contains(area) && controlIn(area)
      if (found) return found
    }
  }
  return undefined
}

function controlIn(area: Element): HTMLElement | undefined {
  const own = area instanceof HTMLElement && area.matches(CONTROLS) ? [area] : []
  return [...own, ...area.querySelectorAll<HTMLElement>(CONTROLS)].find((control) =>
    control.checkVisibility({ visibilityProperty: true }),
  )
}
