/*
 * Checks that text typed into a folder's files survives slow and failed saves, changes on disk, a
 * lost session and a new window. Each test gets its folder from `openFolder`, which plays the
 * disk, the watcher and the service. An edit makes a draft, the fake clock is moved on until the
 * autosave sends it, and the test then answers that save by hand. The fake timers and a fresh
 * Pinia have to be in place before a folder is opened.
 */
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { ProjectFile, ProjectFileSave } from '@zarvo/contracts/daemon/project-files'
import type { FileChanges, SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useEnvironmentsStore } from '../environments/index.ts'
import { type FolderBridge, useFolderFiles } from './folder-files.ts'

const root = '/site'
const file = '/site/a.txt'
const scopes: ReturnType<typeof effectScope>[] = []

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
})
afterEach(() => {
  // The scopes end while the fake timers are still in place, so nothing of one folder runs on into
  // the next test.
  for (const scope of scopes.splice(0)) scope.stop()
  vi.useRealTimers()
})

/** A folder with one file, whose saves are answered when the test says so. */
async function openFolder(journal = journalInMemory()) {
  let disk = 'one'
  let generation = 'first'
  let tell: (change: FileChanges) => void = () => {}
  const saves: (ProjectFileSave & { answer: (failure?: string) => Promise<unknown> })[] = []
  // The revision follows from the text: after a save of `one two` it is `of one two`.
  const read = (): ProjectFile => ({ file, revision: `of ${disk}`, source: disk })
  const session = () =>
    ({
      workspace: { daemonFolderId: 'folder', generation },
      project: { root, name: 'site' },
      fileWatching: { state: 'ready' },
      sourceRecovery: [],
      checkouts: [],
    }) as unknown as SourceSession
  const ok = async <Value>(value: Value) => ({ ok: true as const, value })

  const bridge: Partial<FolderBridge> = {
    readProjectFile: () => ok(read()),
    session: () => ok(session()),
    mutateProjectFile: () => ok({ file: '/site/b.txt', name: 'b.txt', kind: 'file' }),
    saveProjectFile: (save) =>
      new Promise((resolve) => {
        saves.push({
          ...(save as ProjectFileSave),
          // The disk takes the text before `read` makes the answer; a failure leaves it as it was.
          // The timers are moved on by nothing to let the folder deal with the answer, so a test
          // can check right after awaiting this.
          answer(failure) {
            if (failure === undefined) disk = save.source
            const result: ServiceResult<{ file: ProjectFile }> =
              failure === undefined
                ? { ok: true, value: { file: read() } }
                : { ok: false, error: failure }
            resolve(result)
            return vi.advanceTimersByTimeAsync(0)
          },
        })
      }),
    onFilesChanged: (listener) => {
      tell = listener
      return () => {}
    },
  }
  const openings = vi.fn(async () => session())
  const environments = {
    canOpenRuntime: true,
    openFolder: openings,
    markUnavailable: () => void (useEnvironmentsStore().sourceSession = null),
  }
  const tabs = { restore: () => {}, show: () => {}, rename: () => {}, close: () => {} }
  const scope = effectScope()
  scopes.push(scope)
  const model = scope.run(() =>
    useFolderFiles(() => root, environments, bridge as FolderBridge, tabs, journal),
  )!
  await vi.advanceTimersByTimeAsync(0)
  await model.load(file)
  return {
    model,
    saves,
    async write(text: string) {
      // Changed before the announcement, since that is what makes the folder read the file again.
      disk = text
      tell({ project: root, files: [file] })
      await vi.advanceTimersByTimeAsync(0)
    },
    openings,
    async lose() {
      tell({ project: root, files: null, error: 'The service has ended.' })
      await vi.advanceTimersByTimeAsync(0)
    },
    async reopen() {
      // A draft begun under `first` is stale from here on.
      generation = 'second'
      await model.open()
    },
  }
}

test('what is typed or undone while a save runs is saved after it', async () => {
  const { model, saves } = await openFolder()
  model.edit(file, 'one two')
  await vi.advanceTimersByTimeAsync(600)
  // This equals the opened file's text, which would drop the draft if no save ran. Here it is
  // kept, and once `one two` is on disk it is based on that, so the second save takes the text
  // back to `one`.
  model.edit(file, 'one')
  await saves[0]?.answer()
  await vi.advanceTimersByTimeAsync(600)
  expect(saves.map(({ baseSource, source }) => [baseSource, source])).toEqual([
    ['one', 'one two'],
    ['one two', 'one'],
  ])
  await saves[1]?.answer()
  expect(model.drafts.size).toBe(0)
})

test('a draft outlives another text on disk and a save that fails, and ends when the disk has it', async () => {
  const { model, saves, write } = await openFolder()
  model.edit(file, 'mine')
  await write('theirs')
  expect(model.files.opened.get(file)?.source).toBe('theirs')
  await vi.advanceTimersByTimeAsync(600)
  // The draft keeps the revision and text it began with, though the opened file already shows
  // `theirs`.
  expect(saves[0]).toMatchObject({ revision: 'of one', baseSource: 'one', source: 'mine' })
  // These words make the folder look for the file in `sourceRecovery`; that list is empty here, so
  // the draft stays and the message is shown as an ordinary error.
  await saves[0]?.answer('Changed in the same place. Your text is retained in journal.')
  expect(model.drafts.get(file)?.code).toBe('mine')
  // No save has succeeded: the draft ends because the disk now holds the same text.
  await write('mine')
  expect(model.drafts.size).toBe(0)
})

test('a folder with a text that cannot be saved is left only if the person says so', async () => {
  const { model, saves, reopen } = await openFolder()
  model.edit(file, 'mine')
  await reopen()
  vi.stubGlobal('confirm', () => false)
  // A draft of another generation is refused with a message instead of being sent, hence no saves.
  expect([await model.leave(), saves.length]).toEqual([false, 0])
  expect(model.files.errors.get(file)).toContain('previous workspace session')
  vi.unstubAllGlobals()
})

test('drafts go along with a renamed file, and keep theirs from being deleted', async () => {
  const { model } = await openFolder()
  model.edit(file, 'mine')
  await expect(model.mutate({ action: 'delete', project: root, file })).rejects.toThrow('unsaved')
  await model.mutate({ action: 'rename', project: root, file, name: 'b.txt' })
  expect([...model.drafts.keys()]).toEqual(['/site/b.txt'])
})

test('a folder comes back by itself, unless it goes away again at once', async () => {
  const { model, openings, lose } = await openFolder()
  await lose()
  // One opening by `openFolder`, one by the return. The clock stands still before the second loss,
  // so no third follows.
  expect([openings.mock.calls.length, model.session.value?.project.root]).toEqual([2, root])
  await lose()
  expect([openings.mock.calls.length, model.session.value]).toEqual([2, undefined])
})

test('the next window goes on with what the last one could not save', async () => {
  const journal = journalInMemory()
  const { model } = await openFolder(journal)
  model.edit(file, 'mine')
  await vi.advanceTimersByTimeAsync(1000)
  // Stands for the next window: the two share the journal, while disk and generation start again
  // as `one` and `first`, so the draft is not stale there.
  setActivePinia(createPinia())
  const next = await openFolder(journal)
  expect(next.model.drafts.get(file)?.code).toBe('mine')
  await vi.advanceTimersByTimeAsync(600)
  await next.saves[0]?.answer()
  expect([next.model.drafts.size, await journal.entries('')]).toEqual([0, []])
})
