/** Walking the rows of the tree by keyboard. */
import type { ExplorerRow } from './rows.ts'

/** After a pause like this the next letter begins a new search. */
const PAUSE = 700

export interface TreeKeyActions {
  focus: (file: string) => void
  /** Opens a file, opens or closes a folder. */
  activate: (row: ExplorerRow) => void
  /** The first entry of an open folder, which may have to be listed for it. */
  enter: (row: ExplorerRow) => void
  menu: (event: KeyboardEvent, row: ExplorerRow) => void
  rename: (row: ExplorerRow) => void
  remove: (row: ExplorerRow) => void
}

export function createTreeKeys(
  rows: () => readonly [ExplorerRow, ...ExplorerRow[]],
  isExpanded: (row: ExplorerRow) => boolean,
  actions: TreeKeyActions,
): (event: KeyboardEvent, row: ExplorerRow) => void {
  let typed = ''
  let typedAt = -Infinity

  function search(event: KeyboardEvent, row: ExplorerRow) {
    const letter = event.key.toLowerCase()
    typed = event.timeStamp - typedAt < PAUSE ? typed + letter : letter
    typedAt = event.timeStamp
    const all = rows()
    const next = all.findIndex(({ file }) => file === row.file) + 1
    const found = [...all.slice(next), ...all.slice(0, next)].find(({ name }) =>
      name.toLowerCase().startsWith(typed),
    )
    if (!found) return
    event.preventDefault()
    actions.focus(found.file)
  }

  /** The row `step` after this one, or the last one that way. */
  function move(row: ExplorerRow, step: 1 | -1) {
    const all = rows()
    const place = all.findIndex(({ file }) => file === row.file)
    actions.focus((all[place + step] ?? row).file)
  }

  return (event, row) => {
    const { key } = event
    if (key === 'ContextMenu' || (key === 'F10' && event.shiftKey)) {
      event.preventDefault()
      event.stopPropagation()
      actions.menu(event, row)
      return
    }
    switch (key) {
      case 'F2':
        actions.rename(row)
        break
      case 'Delete':
        actions.remove(row)
        break
      case 'ArrowDown':
        move(row, 1)
        break
      case 'ArrowUp':
        move(row, -1)
        break
      case 'Home':
        actions.focus(rows()[0].file)
        break
      case 'End':
        actions.focus((rows().at(-1) ?? row).file)
        break
      case 'ArrowRight':
        if (row.kind !== 'directory') break
        if (isExpanded(row)) actions.enter(row)
        else actions.activate(row)
        break
      case 'ArrowLeft':
        if (row.kind === 'directory' && isExpanded(row)) actions.activate(row)
        else if (row.parent !== undefined) actions.focus(row.parent)
        break
      case 'Enter':
      case ' ':
        actions.activate(row)
        break
      default:
        if (key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey) {
          search(event, row)
        }
        return
    }
    event.preventDefault()
  }
}
