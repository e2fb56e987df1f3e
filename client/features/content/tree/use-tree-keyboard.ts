/** The keys of a tree, beyond those that every tree of the kit has. */
import type { TreeKeys } from '@zarvo/ui/tree'
import { keyLetter, useContentClipboardStore } from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import type { DocsTreeRow } from './rows.ts'
import type { Picks } from './use-picks.ts'

export interface TreeKeyboardOptions {
  navigation: ContentNavigation
  rows: () => readonly DocsTreeRow[]
  rowOf: (key: string | undefined) => DocsTreeRow | undefined
  keys: Pick<TreeKeys, 'focused' | 'places' | 'focusRow' | 'onKeydown'>
  picks: Picks
  expandedOf: (row: DocsTreeRow) => boolean | undefined
  toggle: (row: DocsTreeRow) => void
  act: (row: DocsTreeRow, id: string) => void
  pasteShortcut: (event: KeyboardEvent, row: DocsTreeRow) => void
}

export function useTreeKeyboard(options: TreeKeyboardOptions) {
  const { navigation, rows, rowOf, keys, picks, expandedOf, act } = options
  const clipboard = useContentClipboardStore()

  /** Answers whether the keys were a command for the clipboard or the picks. */
  function runCommand(event: KeyboardEvent, row: DocsTreeRow): boolean {
    if (!(event.ctrlKey || event.metaKey) || event.altKey) return false
    const letter = keyLetter(event)
    if (event.shiftKey) {
      if (letter !== 'v') return false
      options.pasteShortcut(event, row)
      return true
    }
    if (letter === 'c') act(row, 'copy')
    else if (letter === 'x') act(row, 'cut')
    else if (letter === 'a') picks.pickAll(row)
    else return false
    event.preventDefault()
    return true
  }

  /** The arrow to the right goes into a row, the one to the left out of it. */
  function crossLevel({ key }: KeyboardEvent, row: DocsTreeRow): boolean {
    const isOpen = expandedOf(row)
    if (key === 'ArrowRight' && isOpen === false) {
      options.toggle(row)
      const next = rows()[(keys.places.value.get(row.key) ?? -1) + 1]
      // An empty folder, or one whose contents are on their way, has none yet.
      if (next?.parent === row.key) void keys.focusRow(next.key)
      return true
    }
    if (key === 'ArrowLeft' && !isOpen && row.parent === undefined) {
      const [first] = rows()
      if (first) void keys.focusRow(first.key)
      return true
    }
    return false
  }

  /** Has the picks follow the focus, or ends them. */
  function followFocus({ key, shiftKey }: KeyboardEvent, from: DocsTreeRow): void {
    const isStep = key === 'ArrowDown' || key === 'ArrowUp'
    if (!isStep && key !== 'Home' && key !== 'End') return
    if (isStep && shiftKey) {
      picks.beginAt(from)
      picks.pickRange(rowOf(keys.focused.value) ?? from)
    } else if (!picks.selecting.value) {
      picks.clear()
    }
  }

  return function keyboard(event: KeyboardEvent): void {
    const { target, key } = event
    // Menus and name fields inside a row have keys of their own.
    const row = target instanceof HTMLElement ? rowOf(target.dataset['rowKey']) : undefined
    if (!row || runCommand(event, row)) return
    if (key === 'Escape') {
      const isCut = clipboard.entry?.mode === 'cut'
      if (!picks.hasPicks.value && !isCut) return
      event.preventDefault()
      if (picks.hasPicks.value) picks.clear()
      else clipboard.clear()
      return
    }
    if ((key === 'F2' || key === 'Delete') && navigation.renamingResource) return
    if (crossLevel(event, row)) {
      event.preventDefault()
      event.stopPropagation()
      return
    }
    keys.onKeydown(event, row.key)
    followFocus(event, row)
  }
}
