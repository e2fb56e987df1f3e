/**
 * The files of the open folder: how they are read, what is typed into them and not saved yet, and what
 * changes them. A draft ends only when the disk holds its text, or when the person discards it.
 */
import { Queue } from '@zarvo/basics/queue'
import {
  joinEntry,
  parentEntry,
  relativeEntry,
  withinEntry,
} from '@zarvo/contracts/daemon/entry-paths'
import { DaemonUpdateRequired, type ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type {
  ProjectEntry,
  ProjectFile,
  ProjectFileMutation,
} from '@zarvo/contracts/daemon/project-files'
import type { FileChanges, SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import { type ContentJournal, IndexedContentJournal } from '@zarvo/modules/content-journal'
import { errorMessage } from '@zarvo/modules/errors'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { useMessages } from '@zarvo/ui/messages'
import { computed, onScopeDispose, ref, shallowReactive, watch } from 'vue'
import { type EnvironmentNavigation, useEnvironmentsStore } from '../environments/index.ts'
import { keepDrafts } from './kept-drafts.ts'
import { folderMessages } from './messages.ts'
import { nameOf } from './paths.ts'
import { useSourceAutosave } from './source-autosave.ts'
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

export type FolderEnvironments = Pick<
  EnvironmentNavigation,
  'canOpenRuntime' | 'openFolder' | 'markUnavailable'
>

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

/** The tabs in which the files show. */
export interface FileTabs {
  /** The folder is open, perhaps again: its files have to be read. */
  restore: (root: string) => void
  show: (path: string) => void
  rename: (before: string, after: string) => void
  close: (path: string) => void
}

/** A folder that goes away again so soon after it came back is the person's to open. In milliseconds. */
const STEADY = 10_000

export function useFolderFiles(
  directory: () => string,
  environments: FolderEnvironments,
  bridge: FolderBridge,
  tabs: FileTabs,
  journal: ContentJournal = new IndexedContentJournal(),
) {
  const texts = useMessages(folderMessages)
  const store = useEnvironmentsStore()
  const files = useSourceFilesStore()
  files.reset()

  const drafts = shallowReactive(new Map<string, FileDraft>())
  /** More than one save can run at a time: the person's own beside that of the pause. */
  const saving = shallowReactive(new Map<string, Promise<void>>())
  const mutating = ref(false)
  /** The person settles writes that failed; what is typed waits for them. */
  const recovering = ref(false)
  const opening = ref(false)
  const error = ref('')
  const treeRevision = ref(0)
  /** Goes up when Git may see other changes than before. */
  const changesRevision = ref(0)
  /** Goes up when the folder's session changed; reads that began before are dropped. */
  let epoch = 0
  let isOver = false

  const session = computed(() =>
    store.sourceSession?.project.root === directory() ? store.sourceSession : undefined,
  )

  function unwrap<Value>(result: ServiceResult<Value>): Value {
    if (result.ok) return result.value
    if (!result.daemonUpdate) throw new Error(result.error)
    store.daemonUpdate = result.daemonUpdate
    throw new DaemonUpdateRequired(result.daemonUpdate)
  }
  /** A pending update is told of elsewhere. */
  const textOf = (failure: unknown) =>
    failure instanceof DaemonUpdateRequired ? '' : errorMessage(failure)

  async function open(): Promise<void> {
    if (!environments.canOpenRuntime || opening.value) return
    opening.value = true
    error.value = ''
    try {
      const opened = await environments.openFolder(directory())
      if (opened) accept(opened)
      // The answer came from a service that has ended since.
      else isLost.value = !session.value
    } catch (failure) {
      error.value = textOf(failure)
    } finally {
      opening.value = false
    }
  }

  const kept = keepDrafts(directory, drafts, journal, (failure) => (error.value = textOf(failure)))
  async function takeUpDrafts(): Promise<void> {
    try {
      for (const path of await kept.takeUp()) {
        if (!files.opened.has(path)) tabs.show(path)
        void load(path)
      }
    } catch (failure) {
      error.value = textOf(failure)
    }
  }

  /** The service that had the folder open has ended. The folder is opened again once that can be. */
  const isLost = ref(false)
  let cameBackAt = -Infinity
  watch(
    session,
    (now, before) => {
      const isSame = before?.project.root === directory()
      isLost.value = !now && isSame && performance.now() - cameBackAt > STEADY
    },
    { flush: 'sync' },
  )
  watch(
    () => isLost.value && environments.canOpenRuntime && !store.recovering,
    (canOpen) => {
      if (!canOpen) return
      isLost.value = false
      cameBackAt = performance.now()
      void open()
    },
  )

  let generation: string | undefined
  function accept(next: SourceSession): void {
    const wasOpen = store.sourceSession !== null
    store.observedSource()
    store.sourceSession = next
    if (isOver) return
    if (!wasOpen || next.workspace.generation !== generation) {
      const isFirst = generation === undefined
      generation = next.workspace.generation
      epoch += 1
      // Editors go on showing what they have until it is read again.
      files.changed()
      tabs.restore(next.project.root)
      if (isFirst) void takeUpDrafts()
    }
    treeRevision.value += 1
    changesRevision.value += 1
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

  const isKnown = (path: string) =>
    session.value !== undefined && withinEntry(path, session.value.project.root)
  const isStale = (path: string) => {
    const draft = drafts.get(path)
    const now = session.value?.workspace.generation
    return draft !== undefined && now !== undefined && draft.generation !== now
  }

  const autosave = useSourceAutosave(drafts, {
    blocked: () => mutating.value || recovering.value,
    saving: (path) => saving.has(path),
    known: isKnown,
    project: () => session.value?.project.root,
    save: saveFile,
  })

  async function saveFile(path: string): Promise<void> {
    autosave.cancel(path)
    const draft = drafts.get(path)
    if (!draft || !isKnown(path)) return
    if (isStale(path)) {
      files.errors.set(path, texts.value.staleDraft)
      return
    }
    if (mutating.value || recovering.value || saving.has(path) || autosave.isComposing(path)) {
      autosave.defer(path)
      return
    }
    const save = sendDraft(path, draft).finally(() => saving.delete(path))
    saving.set(path, save)
    await save
  }

  async function sendDraft(path: string, sent: FileDraft): Promise<void> {
    const { revision, code: source, baseSource, operationId } = sent
    try {
      const { file } = unwrap(
        await bridge.saveProjectFile({ file: path, revision, source, baseSource, operationId }),
      )
      settleDraft(path, sent, file)
      changesRevision.value += 1
    } catch (failure) {
      const message = textOf(failure)
      const isRetained = message.includes('retained in journal') && (await readRecovery(path))
      // The review of retained files tells of it, with what can be done.
      if (!isRetained) error.value = message
      await refreshFile(path, true)
    }
  }

  function settleDraft(path: string, sent: FileDraft, file: ProjectFile): void {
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
    if (!result?.ok || !store.sourceSession) return false
    const { sourceRecovery } = result.value
    store.sourceSession = { ...store.sourceSession, sourceRecovery }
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
        accept(unwrap(answer))
      }
    } catch (failure) {
      error.value = textOf(failure)
    }
    await refreshFile(path, true)
  }

  const mutations = new Queue()
  const mutate = (mutation: ProjectFileMutation): Promise<ProjectEntry> =>
    mutations.run(() => applyMutation(mutation))

  async function applyMutation(mutation: ProjectFileMutation): Promise<ProjectEntry> {
    const hasDraft = (entry: string) => [...drafts.keys()].some((path) => withinEntry(path, entry))
    if (mutation.action === 'rename') {
      const { file, name, directory = parentEntry(file) } = mutation
      const destination = joinEntry(directory, name)
      if (destination !== mutation.file && hasDraft(destination)) {
        throw new Error(texts.value.destinationHasDraft)
      }
    }
    if (mutation.action === 'delete' && hasDraft(mutation.file)) {
      throw new Error(texts.value.entryHasDraft)
    }
    mutating.value = true
    try {
      const entry = unwrap(await bridge.mutateProjectFile(mutation))
      if (mutation.action === 'rename') followRename(mutation.file, entry.file)
      if (mutation.action === 'delete') {
        for (const path of files.opened.keys()) {
          if (withinEntry(path, mutation.file)) tabs.close(path)
        }
      }
      treeRevision.value += 1
      changesRevision.value += 1
      return entry
    } finally {
      mutating.value = false
    }
  }

  function followRename(from: string, to: string): void {
    if (from === to) return
    const moved = (path: string) => {
      const inside = relativeEntry(path, from)
      return inside === null ? undefined : joinEntry(to, inside)
    }
    for (const [path, draft] of drafts) {
      const after = moved(path)
      if (after === undefined) continue
      drafts.delete(path)
      drafts.set(after, draft)
      autosave.rename(path, after)
    }
    for (const path of files.opened.keys()) {
      const after = moved(path)
      if (after === undefined) continue
      // The editor keeps its text while the file is read under its new name.
      files.opened.set(after, files.opened.get(path) ?? null)
      tabs.rename(path, after)
      files.forget(path)
      void refreshFile(after, true)
    }
  }

  async function filesChanged(change: FileChanges): Promise<void> {
    const root = session.value?.project.root
    if (isOver || root === undefined || change.project !== root) return
    const changed = change.files
    const isAffected = (path: string) =>
      changed ? changed.some((entry) => withinEntry(path, entry)) : withinEntry(path, root)
    files.changed(isAffected)
    if (change.error) {
      environments.markUnavailable(directory(), change.error)
      return
    }
    if (change.fileWatching && store.sourceSession) {
      store.sourceSession = { ...store.sourceSession, fileWatching: change.fileWatching }
    }
    if (change.tree) treeRevision.value += 1
    changesRevision.value += 1
    if (change.sourceRecovery || !changed) await readSession()
    await Promise.all([...files.opened.keys()].filter(isAffected).map((path) => refreshFile(path)))
  }

  async function readSession(): Promise<void> {
    store.invalidateSource()
    try {
      const next = await store.readSource(async () => unwrap(await bridge.session()))
      if (next.project.root === directory()) accept(next)
    } catch (failure) {
      error.value = textOf(failure)
    }
  }

  const saveAll = () => Promise.all([...drafts.keys()].map(saveFile))
  /** Saves all that is typed. Whether the folder can be left: the person may want to keep the rest. */
  async function leave(): Promise<boolean> {
    await mutations.idle()
    await Promise.all(saving.values())
    await saveAll()
    // What was typed during the first round.
    await saveAll()
    const isLeft =
      drafts.size === 0 ||
      window.confirm(texts.value.leave([...drafts.keys()].map(nameOf).join(', ')))
    if (isLeft) {
      drafts.clear()
      await kept.keep()
    }
    return isLeft
  }

  function keepWindow(event: BeforeUnloadEvent): void {
    if (drafts.size > 0) event.preventDefault()
  }
  window.addEventListener('beforeunload', keepWindow)
  const unsubscribe = bridge.onFilesChanged((change) => void filesChanged(change))
  onScopeDispose(() => {
    // The window may take the tab away without asking, as for another account.
    void saveAll().then(kept.keep)
    isOver = true
    unsubscribe()
    window.removeEventListener('beforeunload', keepWindow)
  })

  watch(
    [directory, () => environments.canOpenRuntime],
    () => {
      if (!session.value) void open()
      else if (generation === undefined) accept(session.value)
    },
    { immediate: true },
  )

  return {
    session,
    drafts,
    saving,
    mutating,
    recovering,
    opening,
    error,
    treeRevision,
    changesRevision,
    files,
    isStale,
    composing: autosave.composing,
    open,
    accept,
    load,
    refreshFile,
    edit,
    saveFile,
    discard,
    mutate,
    leave,
  }
}
