/**
 * What is typed into a folder's files and not saved yet. A draft ends only when the disk holds its text, or
 * when the person discards it.
 */
import { withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { ProjectFile } from '@zarvo/contracts/daemon/project-files'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { useMessages } from '@zarvo/ui/messages'
import { shallowReactive } from 'vue'
import type { FolderSession } from './folder-session.ts'
import { folderMessages } from './messages.ts'
import { useSourceAutosave } from './source-autosave.ts'
import { useSourceFilesStore } from './source-files.ts'

export interface FileDraft {
  /** The revision that the draft is based on, and the file's text then. */
  revision: string
  baseSource: string
  code: string
  /** A new one for each text, so that a save which is sent twice is done once. */
  operationId: string
  /** The folder's session in which the draft was begun. */
  generation: string
}

export interface FileDraftsOptions {
  folder: FolderSession
  bridge: Pick<
    ReturnType<typeof sourceBridge>,
    'saveProjectFile' | 'session' | 'resolveSourceRecovery'
  >
  /** Nothing can be saved now. */
  blocked: () => boolean
  refresh: (path: string) => Promise<void>
  saved: () => void
}

export type FileDrafts = ReturnType<typeof useFileDrafts>

export function useFileDrafts({ folder, bridge, blocked, refresh, saved }: FileDraftsOptions) {
  const texts = useMessages(folderMessages)
  const files = useSourceFilesStore()
  const { session, unwrap, textOf } = folder
  const drafts = shallowReactive(new Map<string, FileDraft>())
  /** More than one save can run at a time: the person's own beside that of the pause. */
  const saving = shallowReactive(new Map<string, Promise<void>>())

  const isKnown = (path: string) =>
    session.value !== undefined && withinEntry(path, session.value.project.root)
  const isStale = (path: string) => {
    const draft = drafts.get(path)
    const now = session.value?.workspace.generation
    return draft !== undefined && now !== undefined && draft.generation !== now
  }

  const autosave = useSourceAutosave(drafts, {
    blocked,
    saving: (path) => saving.has(path),
    known: isKnown,
    project: () => session.value?.project.root,
    save,
  })

  function edit(path: string, code: string): void {
    const file = files.opened.get(path)
    if (file?.source === undefined) return
    if (code === file.source && !saving.has(path)) {
      drafts.delete(path)
      return
    }
    const before = drafts.get(path)
    drafts.set(path, {
      revision: before?.revision ?? file.revision,
      baseSource: before?.baseSource ?? file.source,
      code,
      operationId: crypto.randomUUID(),
      generation: before?.generation ?? session.value?.workspace.generation ?? '',
    })
  }

  async function save(path: string): Promise<void> {
    autosave.cancel(path)
    const draft = drafts.get(path)
    if (!draft || !isKnown(path)) return
    if (isStale(path)) {
      files.errors.set(path, texts.value.staleDraft)
      return
    }
    if (blocked() || saving.has(path) || autosave.isComposing(path)) {
      autosave.defer(path)
      return
    }
    const running = send(path, draft).finally(() => saving.delete(path))
    saving.set(path, running)
    await running
  }

  async function send(path: string, sent: FileDraft): Promise<void> {
    const { revision, code: source, baseSource, operationId } = sent
    try {
      const { file } = unwrap(
        await bridge.saveProjectFile({ file: path, revision, source, baseSource, operationId }),
      )
      settle(path, sent, file)
      saved()
    } catch (failure) {
      const message = textOf(failure)
      const isRetained = message.includes('retained in journal') && (await readRecovery(path))
      // The review of retained files tells of it, with what can be done.
      if (!isRetained) folder.error.value = message
      await refresh(path)
    }
  }

  function settle(path: string, sent: FileDraft, file: ProjectFile): void {
    const version = files.begin(path)
    const now = drafts.get(path)
    if (now?.code === sent.code) drafts.delete(path)
    else if (now?.revision === sent.revision && file.source === sent.code) {
      // What was typed meanwhile goes on from what is saved now.
      const { revision, source: baseSource } = file
      drafts.set(path, { ...now, revision, baseSource, operationId: crypto.randomUUID() })
    }
    if (files.opened.has(path)) files.accept(path, file, version)
  }

  /** Whether the folder's session now lists the file among those that could not be written. */
  async function readRecovery(path: string): Promise<boolean> {
    const result = await bridge.session().catch(() => undefined)
    if (!result?.ok || !session.value) return false
    const { sourceRecovery } = result.value
    folder.amend({ sourceRecovery })
    return sourceRecovery.some(({ files: retained }) => retained.includes(path))
  }

  async function discard(path: string): Promise<void> {
    drafts.delete(path)
    try {
      const { sourceRecovery } = unwrap(await bridge.session())
      for (const { id, state, conflictId, files: retained } of sourceRecovery) {
        if (state !== 'conflict' || !conflictId || !retained.includes(path)) continue
        const operationId = crypto.randomUUID()
        // Each answers the session that the next one changes.
        // oxlint-disable-next-line no-await-in-loop
        const answer = await bridge.resolveSourceRecovery({
          operationId,
          id,
          conflictId,
          choice: 'disk',
        })
        folder.accept(unwrap(answer))
      }
    } catch (failure) {
      folder.fail(failure)
    }
    await refresh(path)
  }

  return {
    drafts,
    saving,
    isStale,
    composing: autosave.composing,
    edit,
    save,
    discard,
    saveAll: () => Promise.all([...drafts.keys()].map(save)),
    /** Whether there is a draft of an entry, or of anything in it. */
    hasWithin: (entry: string) => [...drafts.keys()].some((path) => withinEntry(path, entry)),
    rename(from: string, to: string): void {
      const draft = drafts.get(from)
      if (!draft) return
      drafts.delete(from)
      drafts.set(to, draft)
      autosave.rename(from, to)
    },
  }
}
