/** Drags that begin on a row: into another folder of the tree, and of files to wherever takes them. */
import { BOARD_FILE_DRAG, type BoardFileDrag } from '@zarvo/contracts/daemon/board'
import { parentEntry, withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import { ref, type Ref } from 'vue'
import { errorMessage } from '../../errors/index.ts'
import type { ChangeContext } from './file-changes.ts'
import type { ExplorerRow } from './rows.ts'

/**
 * `start` remembers the row, `over` marks the folder beneath it, `drop` moves the entry there, and
 * `end` clears up however the drag went out. The remembered row is what tells a drag of the tree's
 * own from one that began elsewhere.
 */
export function useDrags(
  context: ChangeContext & {
    /** The folder under a drag. */
    dropTarget: Ref<string | undefined>
    /** Nothing is dragged now. */
    blocked: () => boolean
    /** A file is being dragged; nothing once that is over. */
    dragging: (file?: BoardFileDrag) => void
  },
) {
  const { tree, saving, dropTarget } = context
  const dragged = ref<ExplorerRow>()

  function canDrag({ kind, parent }: ExplorerRow): boolean {
    if (context.busy() || context.blocked() || parent === undefined) return false
    // A file can be dragged even from a folder that is only read, since other places may take it.
    // A folder can only be moved within the tree, which needs `mutate`.
    return kind === 'file' || (kind === 'directory' && context.mutate() !== undefined)
  }

  function start(event: DragEvent, row: ExplorerRow): void {
    if (!canDrag(row) || !event.dataTransfer) {
      event.preventDefault()
      return
    }
    dragged.value = row
    event.dataTransfer.effectAllowed = 'copyMove'
    // Only files carry data for other places and are announced to the host.
    if (row.kind !== 'file') return
    const file: BoardFileDrag = { project: context.project(), file: row.file }
    event.dataTransfer.setData(BOARD_FILE_DRAG, JSON.stringify(file))
    context.dragging(file)
  }

  function end(): void {
    dragged.value = undefined
    dropTarget.value = undefined
    context.dragging()
  }

  function takes({ kind, file }: ExplorerRow): boolean {
    const entry = dragged.value
    if (!entry || kind !== 'directory' || context.busy() || saving.value) return false
    // An entry is not taken by the folder it is already in, nor a folder by one inside it: `a/x`
    // can go to `b` but not to `a`, and `a` cannot go to `a/b`.
    return parentEntry(entry.file) !== file && !withinEntry(file, entry.file)
  }

  function over(event: DragEvent, row: ExplorerRow): void {
    if (!dragged.value || !context.mutate()) return
    const isTaken = takes(row)
    dropTarget.value = isTaken ? row.file : undefined
    if (!isTaken || !event.dataTransfer) return
    // The browser allows a drop only where this event's default is prevented, so a row that takes
    // nothing returns before.
    event.preventDefault()
    event.stopPropagation()
    event.dataTransfer.dropEffect = 'move'
  }

  async function drop(event: DragEvent, row: ExplorerRow): Promise<void> {
    // Held here because `end` can clear `dragged` while the move is still under way.
    const entry = dragged.value
    const mutate = context.mutate()
    if (!entry || !mutate || !takes(row)) return
    event.preventDefault()
    event.stopPropagation()
    dropTarget.value = undefined
    const { file, name } = entry
    const project = context.project()
    saving.value = true
    tree.error.value = ''
    try {
      // A move is a rename that keeps the name and gives another folder.
      const moved = await mutate({ action: 'rename', project, file, name, directory: row.file })
      tree.expand(row.file)
      // Before the refresh, what was open under the old path is passed on to the new one; the old
      // path is forgotten in the course of it.
      tree.expandAs(file, moved.file)
      await tree.refresh(() => tree.forget(file))
      await context.goOnFrom(moved.file)
    } catch (failure) {
      tree.error.value = errorMessage(failure)
    } finally {
      saving.value = false
    }
  }

  return { dragged, canDrag, start, end, over, drop }
}
