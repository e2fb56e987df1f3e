/**
 * Holds the browser's own undo to the text that the person is in. Without a text in focus it goes to
 * whichever was written in last, be it in a tab that nobody sees: words would vanish there unnoticed.
 */
export function keepUndoInSight(): void {
  window.addEventListener(
    'beforeinput',
    (event) => {
      const { inputType, target } = event
      const isUndo = inputType === 'historyUndo' || inputType === 'historyRedo'
      if (!isUndo || !(target instanceof Element) || isMeant(target)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
}

/** Who has clicked beside the text still means the one before them. */
function isMeant(text: Element): boolean {
  const { activeElement, body } = document
  if (activeElement && activeElement !== body) return text.contains(activeElement)
  return text.checkVisibility({ visibilityProperty: true })
}
