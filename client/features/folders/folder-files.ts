/**
 * The files of the open folder as a window works with them: they are read when they are shown, and again
 * when other programs change them, while what is typed into them is saved.
 */
import { withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { FileChanges } from '@zarvo/contracts/daemon/workspace-events'
import { type ContentJournal, pageJournal } from '@zarvo/modules/content-journal'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { beforeLeaving } from '@zarvo/modules/leaving'
import { useMessages } from '@zarvo/ui/messages'
import { onScopeDispose, ref } from 'vue'
import { useFileDrafts } from './file-drafts.ts'
import { type FolderEnvironments, useFolderSession } from './folder-session.ts'
import { keepDrafts } from './kept-drafts.ts'
import { folderMessages } from './messages.ts'
import { useMutations } from './mutations.ts'
import { nameOf } from './paths.ts'
import { useSourceFilesStore } from './source-files.ts'

export type FolderBridge = Pick<
  ReturnType<typeof sourceBridge>,
  | 'listDirectory'
  | 'readProjectFile'
  | 'saveProjectFile'
  | 'mutateProjectFile'
  | 'session'
  | 'resolveSourceRecovery'
  | 'onFilesChanged'
>

/** The tabs in which the files show. */
export interface FileTabs {
  /** The folder is open, perhaps again: its files have to be read. */
  restore: (root: string) => void
  show: (path: string) => void
  rename: (before: string, after: string) => void
  close: (path: string) => void
}

export function useFolderFiles(
  directory: () => string,
  environments: FolderEnvironments,
  bridge: FolderBridge,
  tabs: FileTabs,
  journal: ContentJournal = pageJournal,
) {
  const texts = useMessages(folderMessages)
  const files = useSourceFilesStore()
  files.reset()

  const mutating = ref(false)
  /** The person settles writes that failed; what is typed waits for them. */
  const recovering = ref(false)
  const treeRevision = ref(0)
  /** Goes up when Git may see other changes than before. */
  const changesRevision = ref(0)
  /** Goes up when the folder's session changed; reads that began before are dropped. */
  let epoch = 0

  const changed = () => {
    treeRevision.value += 1
    changesRevision.value += 1
  }
  const folder = useFolderSession({
    directory,
    environments,
    bridge,
    told: changed,
    began({ project }, isFirst) {
      epoch += 1
      // Editors go on showing what they have until it is read again.
      files.changed()
      tabs.restore(project.root)
      if (isFirst) void takeUpDrafts()
    },
  })
  const { session, unwrap, textOf } = folder
  const typed = useFileDrafts({
    folder,
    bridge,
    blocked: () => mutating.value || recovering.value,
    refresh: (path) => refreshFile(path, true),
    saved: () => (changesRevision.value += 1),
  })
  const { drafts } = typed
  const mutations = useMutations({
    folder,
    bridge,
    typed,
    mutating,
    refresh: (path) => refreshFile(path, true),
    tabs,
    done: changed,
  })

  const kept = keepDrafts(directory, drafts, journal, folder.fail)
  async function takeUpDrafts(): Promise<void> {
    try {
      for (const path of await kept.takeUp()) {
        if (!files.opened.has(path)) tabs.show(path)
        void load(path)
      }
    } catch (failure) {
      folder.fail(failure)
    }
  }

  async function refreshFile(path: string, force = false): Promise<void> {
    const watching = session.value?.fileWatching
    const hearsAll = watching?.state === 'ready' && !watching.mode
    if (!force && hearsAll && files.fresh(path)) return
    const own = epoch
    const { version, promise } = files.read(path, async () =>
      unwrap(await bridge.readProjectFile(path)),
    )
    const isCurrent = () => epoch === own && files.opened.has(path) && files.current(path, version)
    try {
      const file = await promise
      if (!isCurrent()) return
      files.accept(path, file, version)
      if (drafts.get(path)?.code === file.source) drafts.delete(path)
    } catch (failure) {
      if (isCurrent()) files.errors.set(path, textOf(failure))
    }
  }

  /** Opens a file without showing it. */
  async function load(path: string): Promise<void> {
    if (!files.opened.has(path)) files.opened.set(path, null)
    await refreshFile(path)
  }

  async function hear(change: FileChanges): Promise<void> {
    const root = session.value?.project.root
    if (root === undefined || change.project !== root) return
    const { files: entries, fileWatching } = change
    const isAffected = (path: string) =>
      entries ? entries.some((entry) => withinEntry(path, entry)) : withinEntry(path, root)
    files.changed(isAffected)
    if (change.error) {
      environments.markUnavailable(directory(), change.error)
      return
    }
    if (fileWatching) folder.amend({ fileWatching })
    if (change.tree) treeRevision.value += 1
    changesRevision.value += 1
    if (change.sourceRecovery || !entries) await folder.reread()
    await Promise.all([...files.opened.keys()].filter(isAffected).map((path) => refreshFile(path)))
  }

  async function saveNow(): Promise<void> {
    await mutations.idle()
    await Promise.all(typed.saving.values())
    await typed.saveAll()
    // What was typed during the first round.
    await typed.saveAll()
  }

  /** Saves all that is typed. Whether the folder can be left: the person may want to keep the rest. */
  async function leave(): Promise<boolean> {
    await saveNow()
    const isLeft =
      drafts.size === 0 ||
      window.confirm(texts.value.leave([...drafts.keys()].map(nameOf).join(', ')))
    if (isLeft) {
      drafts.clear()
      await kept.keep()
    }
    return isLeft
  }

  // What cannot be saved in time is kept at least.
  beforeLeaving(async () => {
    await Promise.all([kept.keep(), saveNow()])
    await kept.keep()
  })
  function keepWindow(event: BeforeUnloadEvent): void {
    if (drafts.size > 0) event.preventDefault()
  }
  window.addEventListener('beforeunload', keepWindow)
  const unsubscribe = bridge.onFilesChanged((change) => void hear(change))
  onScopeDispose(() => {
    // The window may take the tab away without asking, as for another account.
    void typed.saveAll().then(kept.keep)
    unsubscribe()
    window.removeEventListener('beforeunload', keepWindow)
  })
  folder.keepOpen()

  return {
    session,
    drafts,
    saving: typed.saving,
    mutating,
    recovering,
    opening: folder.opening,
    error: folder.error,
    treeRevision,
    changesRevision,
    files,
    isStale: typed.isStale,
    composing: typed.composing,
    open: folder.open,
    accept: folder.accept,
    load,
    refreshFile,
    edit: typed.edit,
    saveFile: typed.save,
    discard: typed.discard,
    mutate: mutations.mutate,
    leave,
  }
}
