/** Has the tree show the folder as it is, and in it the file that the host shows. */
import { nextTick, type Ref, watch } from 'vue'
import type { FolderTree } from './folder-tree.ts'

export interface UpkeepOptions {
  tree: FolderTree
  list: Readonly<Ref<HTMLElement | null>>
  focused: Ref<string | undefined>
  selectedFile: () => string | undefined
  /** The explorer can be seen. */
  active: () => boolean
  /** Goes up when the folder's tree has changed. */
  revision: () => number | undefined
  /** A change of the folder is under way, or a name is being typed. */
  changing: () => boolean
}

export function useUpkeep(options: UpkeepOptions): void {
  const { tree, list, focused, selectedFile, active, revision, changing } = options

  async function reveal(file = ''): Promise<void> {
    if (!(await tree.reveal(file))) return
    focused.value = file
    await nextTick()
    if (!active()) return
    list.value?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' })
  }
  watch(selectedFile, reveal, { immediate: true })

  /** A changed folder is read again as soon as it is in sight and nothing is under way. */
  let shown = revision()
  watch([active, revision, changing], ([isActive, now, isChanging], [wasActive]) => {
    const isDue = isActive && !isChanging && now !== shown
    if (isDue) shown = now
    if (isDue || (isActive && !wasActive)) void tree.refresh()
  })
}
