/** Moving an entry into another folder of the tree by dragging it there. */
import { parentEntry, withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import { ref, type Ref } from 'vue'
import { errorMessage } from '../../errors/index.ts'
import type { ChangeContext } from './file-changes.ts'
import type { ExplorerRow } from './rows.ts'

/**
 * `dragged` is only read here: whoever starts a drag sets it through the returned ref, and without
 * it both handlers do nothing.
 */
export function useMoves(
  context: ChangeContext & {
    /** The folder under a drag. */
    dropTarget: Ref<string | undefined>
  },
) {
  const { tree, saving, dropTarget } = context
  const dragged = ref<ExplorerRow>()

  function takes({ kind, file }: ExplorerRow): boolean {
    const entry = dragged.value
    if (!entry || kind !== 'directory' || context.busy() || saving.value) return false
    // Refused are the folder that already holds the entry and any folder inside the entry itself.
    // With `/a/b` dragged, `/a` would change nothing and `/a/b/c` would put a folder below itself.
    return parentEntry(entry.file) !== file && !withinEntry(file, entry.file)
  }

  function dragOver(event: DragEvent, row: ExplorerRow): void {
    if (!dragged.value || !context.mutate()) return
    const isTaken = takes(row)
    dropTarget.value = isTaken ? row.file : undefined
    // A refused row returns before `preventDefault`, without which the browser allows no drop
    // there.
    if (!isTaken || !event.dataTransfer) return
    event.preventDefault()
    event.stopPropagation()
    event.dataTransfer.dropEffect = 'move'
  }

  async function drop(event: DragEvent, row: ExplorerRow): Promise<void> {
    const entry = dragged.value
    const mutate = context.mutate()
    if (!entry || !mutate || !takes(row)) return
    event.preventDefault()
    event.stopPropagation()
    dropTarget.value = undefined
    const { file, name } = entry
    const project = context.project()
    // Set before the first await, so that `takes` refuses a second drop while this one runs.
    saving.value = true
    tree.error.value = ''
    try {
      // A move is a rename that keeps `name` and gives another `directory`. The steps after it
      // need the new path from the answer.
      const moved = await mutate({ action: 'rename', project, file, name, directory: row.file })
      tree.expand(row.file)
      tree.expandAs(file, moved.file)
      await tree.refresh(() => tree.forget(file))
      await context.goOnFrom(moved.file)
    } catch (failure) {
      tree.error.value = errorMessage(failure)
    } finally {
      saving.value = false
    }
  }

  return { dragged, dragOver, drop }
}
