/** The keys of menus: on the trigger, and inside the popup. */
import { focusEntry, itemRows, reachedByKey, tabNeighbor } from './entries.ts'
import { createTypeahead, isTypedLetter } from './typeahead.ts'

/** What a key on the trigger asks for. */
export function triggerKey(event: KeyboardEvent): 'open' | 'open-last' | 'close' | undefined {
  if (event.isComposing || event.ctrlKey || event.metaKey || event.altKey) return undefined
  if (event.key === 'ArrowDown') return 'open'
  if (event.key === 'ArrowUp') return 'open-last'
  return event.key === 'Escape' ? 'close' : undefined
}

export interface PopupKeyActions {
  kind: () => 'menu' | 'dialog'
  /** Closes the menu and gives the focus back. */
  close: () => void
  /** Chooses the first item that can be chosen. */
  chooseFirst: () => void
}

/** Handles the keys pressed in a popup. None of them reaches the page below. */
export function createPopupKeys({ kind, close, chooseFirst }: PopupKeyActions) {
  const typeahead = createTypeahead()

  return (event: KeyboardEvent): void => {
    event.stopPropagation()
    const popup = event.currentTarget
    const target = event.target
    if (event.isComposing || event.defaultPrevented) return
    if (!(popup instanceof HTMLElement) || !(target instanceof HTMLElement)) return

    if (event.key === 'Escape') {
      event.preventDefault()
      close()
    } else if (event.key === 'Tab') {
      event.preventDefault()
      const next = kind() === 'dialog' && tabNeighbor(popup, event.shiftKey ? -1 : 1)
      if (next) focusEntry(next)
      else close()
    } else if (target.matches('.editor-menu-search')) {
      if (event.key === 'ArrowDown' && itemRows(popup).length > 0) {
        event.preventDefault()
        focusEntry(itemRows(popup)[0])
      } else if (event.key === 'Enter') {
        event.preventDefault()
        chooseFirst()
      }
    } else if (target === popup || target.matches('.editor-menu-item')) {
      onItemKey(event, popup)
    }
  }

  function onItemKey(event: KeyboardEvent, popup: HTMLElement): void {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    const reached = reachedByKey(event, itemRows(popup))
    if (reached) focusEntry(reached)
    else if (kind() === 'menu' && isTypedLetter(event)) {
      focusEntry(typeahead(itemRows(popup), event))
    } else return
    event.preventDefault()
  }
}
