/** Changes of the folder's tree, one after another; drafts and tabs go along with what is renamed. */
import { Queue } from '@zarvo/basics/queue'
import {
  joinEntry,
  parentEntry,
  relativeEntry,
  withinEntry,
} from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectEntry, ProjectFileMutation } from '@zarvo/contracts/daemon/project-files'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { useMessages } from '@zarvo/ui/messages'
import type { Ref } from 'vue'
import type { FileDrafts } from './file-drafts.ts'
import type { FolderSession } from './folder-session.ts'
import { folderMessages } from './messages.ts'
import { useSourceFilesStore } from './source-files.ts'

/**
 * Takes renames, deletes and other changes of project entries through a queue, so that each is
 * checked and applied against what the one before it left behind. While the service works on a
 * change, `mutating` holds back the saving of drafts. Once it has succeeded, drafts, open files
 * and tabs follow, and done() tells the owner.
 */
export interface MutationsOptions {
  folder: FolderSession
  bridge: Pick<ReturnType<typeof sourceBridge>, 'mutateProjectFile'>
  typed: FileDrafts
  /** A change is under way. */
  mutating: Ref<boolean>
  refresh: (path: string) => Promise<void>
  tabs: { rename: (before: string, after: string) => void; close: (path: string) => void }
  done: () => void
}

export function useMutations(options: MutationsOptions) {
  const { folder, bridge, typed, mutating, refresh, tabs, done } = options
  const texts = useMessages(folderMessages)
  const files = useSourceFilesStore()
  const queue = new Queue()

  /** Says no to what would cost somebody their text. */
  function check(mutation: ProjectFileMutation): void {
    if (mutation.action === 'rename') {
      const { file, name, directory = parentEntry(file) } = mutation
      const destination = joinEntry(directory, name)
      // A rename to its own path is let through; otherwise the file's own draft would stand in its
      // way.
      if (destination !== file && typed.hasWithin(destination)) {
        throw new Error(texts.value.destinationHasDraft)
      }
    }
    if (mutation.action === 'delete' && typed.hasWithin(mutation.file)) {
      throw new Error(texts.value.entryHasDraft)
    }
  }

  async function apply(mutation: ProjectFileMutation): Promise<ProjectEntry> {
    // Checked when the change's turn comes, not when it was asked for, since drafts may have come
    // or gone while it waited.
    check(mutation)
    mutating.value = true
    try {
      // Throws when the service refused, so drafts and tabs are touched only after the tree has
      // really changed.
      const entry = folder.unwrap(await bridge.mutateProjectFile(mutation))
      if (mutation.action === 'rename') follow(mutation.file, entry.file)
      if (mutation.action === 'delete') {
        for (const path of files.opened.keys()) {
          if (withinEntry(path, mutation.file)) tabs.close(path)
        }
      }
      done()
      return entry
    } finally {
      // Also after a failure, or drafts would stay blocked.
      mutating.value = false
    }
  }

  function follow(from: string, to: string): void {
    if (from === to) return
    const moved = (path: string) => {
      const inside = relativeEntry(path, from)
      return inside === null ? undefined : joinEntry(to, inside)
    }
    // Drafts go first, so that the reads started below find them under the new path.
    for (const path of typed.drafts.keys()) {
      const after = moved(path)
      if (after !== undefined) typed.rename(path, after)
    }
    for (const path of files.opened.keys()) {
      const after = moved(path)
      if (after === undefined) continue
      // The editor keeps its text while the file is read under its new name.
      files.opened.set(after, files.opened.get(path) ?? null)
      tabs.rename(path, after)
      // Comes after the record was copied; a read of the old path that is still running no longer
      // counts as current.
      files.forget(path)
      void refresh(after)
    }
  }

  return {
    mutate: (mutation: ProjectFileMutation): Promise<ProjectEntry> =>
      queue.run(() => apply(mutation)),
    // saveNow waits here, so that drafts are saved after a running rename has moved them.
    idle: () => queue.idle(),
  }
}
