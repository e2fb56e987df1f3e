/** Naming new and existing entries in the tree, and deleting them. */
import { parentEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectEntry, ProjectFileMutation } from '@zarvo/contracts/daemon/project-files'
import { useMessages } from '@zarvo/ui/messages'
import { computed, ref, watch, type Ref } from 'vue'
import { errorMessage } from '../../errors/index.ts'
import { uiKitMessages } from '../messages/index.ts'
import type { FolderTree } from './folder-tree.ts'
import type { ExplorerRow } from './rows.ts'

/** Carries out a change and answers the entry as it is then; fails with a sentence for the person. */
export type MutateFolder = (mutation: ProjectFileMutation) => Promise<ProjectEntry>

/** What every change of the folder's files depends on, and where it leaves the explorer. */
export interface ChangeContext {
  tree: FolderTree
  /** The path of the folder shown. */
  project: () => string
  /** Nothing while the folder can only be read. */
  mutate: () => MutateFolder | undefined
  busy: () => boolean
  /** A change of the explorer's own is under way: there is one at a time. */
  saving: Ref<boolean>
  /** Makes an entry the one from which the keyboard goes on. */
  goOnFrom: (file: string) => Promise<void>
}

export interface NameEdit {
  action: 'create' | 'rename'
  kind: 'file' | 'directory'
  /** The entry that is renamed; for a new one, the path of the row in which it is named. */
  file: string
  /** The folder that the entry is in. */
  directory: string
  name: string
  /** Why the last attempt failed. */
  error: string
}

export function useFileChanges(
  context: ChangeContext & {
    /** Runs an action once the host is no longer busy. */
    defer: (action: () => void) => void
    /** A file has been made or renamed. */
    opened: (file: string) => void
  },
) {
  const { tree, saving, goOnFrom } = context
  const texts = useMessages(uiKitMessages)
  const editing = ref<NameEdit>()

  const canStart = () => !context.busy() && !saving.value && context.mutate() !== undefined

  /** The row in which a new entry is named: the first one in its folder, or in the whole tree. */
  const rows = computed<ExplorerRow[]>(() => {
    const edit = editing.value
    const all = tree.rows.value
    if (edit?.action !== 'create') return all
    const { file, kind, directory } = edit
    const place = all.findIndex((row) => row.file === directory)
    const level = (all[place]?.level ?? 0) + 1
    const named = { file, name: '', kind, level, parent: directory, position: 1, size: 1 }
    return all.toSpliced(place + 1, 0, named)
  })

  /** A rename ends with its row, which another program or a closed folder can take away. */
  watch([rows, saving], ([shown, isSaving]) => {
    const edit = editing.value
    if (!edit || isSaving || shown.some(({ file }) => file === edit.file)) return
    editing.value = undefined
  })

  async function nameNew(kind: 'file' | 'directory', directory: string): Promise<void> {
    if (!canStart()) return
    if (tree.rows.value.some(({ file }) => file === directory)) {
      tree.expand(directory)
      await tree.load(directory)
      if (!canStart()) return
    }
    editing.value = { action: 'create', kind, ...placeIn(directory), name: '', error: '' }
  }

  function rename({ file, name, kind, parent }: ExplorerRow): void {
    if (!canStart() || kind === 'symlink' || parent === undefined) return
    const directory = parentEntry(file)
    editing.value = { action: 'rename', kind, file, directory, name, error: '' }
  }

  /** Takes the naming of a new entry to another folder. */
  function moveTo(directory: string): void {
    const edit = editing.value
    if (saving.value || edit?.action !== 'create' || !context.mutate()) return
    editing.value = { ...edit, ...placeIn(directory), error: '' }
  }

  /** `left` when the person has gone on elsewhere, where the focus then stays. */
  async function commit(left = false): Promise<void> {
    const edit = editing.value
    const mutate = context.mutate()
    if (!edit || saving.value || !mutate) return
    if (context.busy()) {
      context.defer(() => void commit(left))
      return
    }
    const isUnchanged = tree.rows.value.some(
      ({ file, name }) => file === edit.file && name === edit.name,
    )
    if (edit.name.trim() === '' || isUnchanged) {
      cancel(left)
      return
    }
    saving.value = true
    edit.error = ''
    try {
      const entry = await mutate(mutationOf(edit))
      if (edit.action === 'rename') tree.expandAs(edit.file, entry.file)
      tree.expand(edit.directory)
      if (entry.kind === 'directory') tree.expand(entry.file)
      await tree.refresh(() => {
        if (edit.action === 'rename') tree.forget(edit.file)
        editing.value = undefined
      })
      await goOnFrom(entry.file)
      if (entry.kind === 'file') context.opened(entry.file)
    } catch (failure) {
      edit.error = errorMessage(failure)
    } finally {
      saving.value = false
    }
  }

  function mutationOf({ action, name, file, directory, kind }: NameEdit): ProjectFileMutation {
    const project = context.project()
    return action === 'rename'
      ? { action, project, name, file }
      : { action, project, name, directory, kind }
  }

  function cancel(left = false): void {
    const edit = editing.value
    if (!edit || saving.value) return
    editing.value = undefined
    if (!left) void goOnFrom(edit.action === 'rename' ? edit.file : edit.directory)
  }

  async function remove({ file, name, kind, parent }: ExplorerRow): Promise<void> {
    const mutate = context.mutate()
    if (!canStart() || !mutate || editing.value) return
    if (kind === 'symlink' || parent === undefined) return
    const { deleteFile, deleteFolder } = texts.value.explorer
    if (!window.confirm(kind === 'directory' ? deleteFolder(name) : deleteFile(name))) return
    saving.value = true
    tree.error.value = ''
    try {
      await mutate({ action: 'delete', project: context.project(), file })
      await tree.refresh(() => tree.forget(file))
      await goOnFrom(parent)
    } catch (failure) {
      tree.error.value = errorMessage(failure)
    } finally {
      saving.value = false
    }
  }

  return { editing, rows, nameNew, rename, moveTo, commit, cancel, remove }
}

function placeIn(directory: string): Pick<NameEdit, 'file' | 'directory'> {
  return { file: `${directory}/`, directory }
}
