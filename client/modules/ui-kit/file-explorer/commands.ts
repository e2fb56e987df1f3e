/** What the person can have done with the focused row, from the toolbar, a menu or the host's own controls. */
import type { EditorMenuItem } from '@zarvo/ui/menu'
import { useMessages } from '@zarvo/ui/messages'
import { computed, type Ref } from 'vue'
import { uiKitMessages } from '../messages/index.ts'
import { menuItems, toolbarButtons } from './menus.ts'
import type { ChangeContext, useFileChanges } from './file-changes.ts'
import type { ExplorerRow } from './rows.ts'
import type { useUploads } from './uploads.ts'

export interface CommandsOptions extends ChangeContext {
  changes: ReturnType<typeof useFileChanges>
  uploads: ReturnType<typeof useUploads>
  /** The path of the row that the keyboard is on. */
  focused: Ref<string | undefined>
  focusedRow: Readonly<Ref<ExplorerRow>>
  /** The host's own items in the menu of the root. */
  rootActions: () => readonly EditorMenuItem[]
  runOnRoot: (id: string) => void
}

/**
 * Toolbar, menus and host all end in `run`, which looks an id up and applies it to the focused
 * row. The changes and uploads are carried out by the composables passed in; here it is only
 * decided which row or folder they concern.
 */
export function useCommands(options: CommandsOptions) {
  const { tree, changes, uploads, focused, focusedRow, rootActions } = options
  const messages = useMessages(uiKitMessages)
  const texts = computed(() => messages.value.explorer)

  /** Where new entries go that are asked for on a row. */
  const directoryOf = ({ file, kind, parent }: ExplorerRow) =>
    kind === 'directory' ? file : (parent ?? options.project())

  function newFile(kind: 'file' | 'directory' = 'file', directory?: string): void {
    void changes.nameNew(kind, directory ?? directoryOf(focusedRow.value))
  }

  function upload(directory?: string): void {
    const row = focusedRow.value
    // A folder that is given wins over the focused row. Without one, nothing is uploaded from a
    // symlink, whereas a new file asked for there goes into the folder around it.
    if (directory !== undefined) uploads.choose(directory)
    else if (row.kind !== 'symlink') uploads.choose(directoryOf(row))
  }

  function collapseAll(): void {
    tree.collapseAll()
    // The focused row may lie in a folder that has just closed, so the keyboard goes back to the
    // root.
    focused.value = options.project()
  }

  // Every entry is handed the row. Those wrapped in a function leave it out, as `newFile` would
  // take it for a kind and `upload` for a folder.
  const commands: Partial<Record<string, (row: ExplorerRow) => unknown>> = {
    'new-file': () => newFile(),
    'new-folder': () => newFile('directory'),
    upload: () => upload(),
    rename: changes.rename,
    delete: changes.remove,
    refresh: () => tree.refresh(),
    collapse: collapseAll,
  }

  function run(id: string): void {
    const row = focusedRow.value
    const isRoot = row.parent === undefined
    // On the root, an action of the host's comes before a command with the same id. An id that
    // neither knows does nothing.
    if (isRoot && rootActions().some((action) => action.id === id)) options.runOnRoot(id)
    else void commands[id]?.(row)
  }

  const state = computed(() => ({
    waiting: options.busy() || options.saving.value,
    readOnly: options.mutate() === undefined,
    naming: changes.editing.value !== undefined,
    loading: tree.loading.value.size > 0,
  }))

  return {
    newFile,
    upload,
    collapseAll,
    run,
    runFor(row: ExplorerRow, id: string): void {
      // Has to come first, because `run` acts on the focused row and not on one passed to it.
      focused.value = row.file
      run(id)
    },
    tools: computed(() => toolbarButtons(texts.value, focusedRow.value, state.value)),
    // The whole menu is disabled during a change or while a name is being typed, so that no second
    // change begins beside it.
    menuOf: (row: ExplorerRow) => ({
      items: menuItems(texts.value, row, state.value, rootActions()),
      disabled: options.saving.value || state.value.naming,
    }),
  }
}
