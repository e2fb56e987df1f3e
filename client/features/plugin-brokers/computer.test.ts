/*
 * Runs the folder, process and usage brokers against mocked hosts, through the same named requests
 * that a plugin sends. Each test opens a broker, asks it by method name and compares both the
 * answer and what reached the mock. The steps within a test build on each other: handles, timers
 * and recorded calls carry over from one expectation to the next. Time is faked, so the keepalive
 * of processes runs only when a test advances the clock.
 */
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type BrokerFolder, type FolderIdentity, openPluginFolder } from './folder.ts'
import { openPluginProcesses } from './processes.ts'
import type { Reply } from './testing.ts'
import { openPluginUsage } from './usage.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A folder with so many files of a text. */
function folderOf(names: string[], text = 'text') {
  // Tests change this object to act as a reopened folder. The mock returns a copy per call, so a
  // broker sees the change at its next look and not in what it already took.
  const identity: FolderIdentity = {
    id: 'f',
    generation: 'one',
    root: '/home/garden',
    name: 'garden',
  }
  const entry = (name: string): ProjectEntry => ({
    file: `/home/garden/${name}`,
    name,
    kind: 'file',
  })
  // The list is the same for whichever directory is asked, so tests check the path by the recorded
  // call.
  const folder = {
    identity: vi.fn<BrokerFolder['identity']>(() => ({ ...identity })),
    list: vi.fn(async () => names.map(entry)),
    read: vi.fn(async () => text),
  }
  // Each call opens a broker with its own handles. Opening throws at once, while the returned
  // function is async and turns failures into rejections.
  const open = (isCore = false) => {
    const broker = openPluginFolder(folder, isCore)
    return async (method: string, ...args: unknown[]): Promise<Reply> =>
      broker.request(`daemon.folder.${method}`, args)
  }
  return { folder, identity, open }
}

test('a folder is read page by page, as much as one message carries', async () => {
  const { folder, open } = folderOf(Array.from({ length: 250 }, (_, at) => `${at}.txt`))
  const ask = open()
  // With 250 files and 100 to a page, the last page starts at 200 and ends at 250, which is the
  // full length, so its `next` is null.
  const pages = await Promise.all([0, 100, 200].map((offset) => ask('list', '', offset)))
  expect(pages.map(({ next }) => next)).toEqual([100, 200, null])
  expect(pages[2].entries.at(-1)).toEqual({ path: '249.txt', name: '249.txt', kind: 'file' })
  expect(folder.list).toHaveBeenCalledWith('/home/garden')
  expect((await open(true)('list', 'beds', 0)).entries).toHaveLength(250)
  expect(folder.list).toHaveBeenLastCalledWith('/home/garden/beds')

  // A name counts twice, once in the path and once as the name. The first entry takes about 40,000
  // of 49,152 bytes, so the second no longer fits and `next` is 1. The third needs about 100,000
  // and can't be sent even alone.
  const long = folderOf(['a'.repeat(20_000), 'b'.repeat(20_000), 'c'.repeat(50_000)]).open()
  expect(await long('list', '', 0)).toMatchObject({ next: 1 })
  await expect(long('list', '', 2)).rejects.toThrow('exceeds the plugin message budget')
})

test('a text stays as it was opened, and only four are open at once', async () => {
  const { folder, identity, open } = folderOf([], 'a'.repeat(8001) + 'b')
  const ask = open()
  // The four are opened together, so the limit has to count reads that are still under way.
  const [first] = await Promise.all(['a', 'b', 'c', 'd'].map((path) => ask('openText', path)))
  expect(first).toEqual({ id: 'text-1', length: 8002 })
  await expect(ask('openText', 'e')).rejects.toThrow('Close a plugin text handle')
  folder.read.mockResolvedValue('changed')
  // The text has 8002 characters, so two are left from 8000 on. They come from the text as opened,
  // although the file now reads 'changed'. An offset beyond the end gives an empty string.
  expect(await ask('readText', 'text-1', 8000)).toBe('ab')
  expect(await ask('readText', 'text-1', 9000)).toBe('')
  expect(await ask('readText', 'text-1', 0)).toHaveLength(8000)
  await ask('closeText', 'text-1')
  await expect(ask('readText', 'text-1', 0)).rejects.toThrow('is closed')
  await ask('openText', 'e')

  // Four texts are open again here, yet the path is what is complained of: it is checked before
  // the limit.
  for (const path of ['../a', '/a', 'a//b', 'b/.GIT/config', 'c:x', 'a\\b', '', 7]) {
    await expect(ask('openText', path), String(path)).rejects.toThrow('project-relative path')
  }
  identity.generation = 'two'
  await expect(ask('readText', 'text-2', 0)).rejects.toThrow('Folder changed.')
  folder.identity.mockReturnValue(undefined)
  expect(() => open()).toThrow('Open a project first.')
})

test('programs run for as long as their plugin does', async () => {
  const pluginProcess = vi.fn(async (_request: unknown) => ({ ok: true as const, value: 'id' }))
  const broker = await openPluginProcesses({ pluginProcess }, ['kubectl'])
  const ask = (method: string, ...args: unknown[]) => broker.request(`processes.${method}`, args)
  const sent = () => pluginProcess.mock.lastCall?.[0]
  // The scope is made by the broker, so the test takes it from the first request and expects it in
  // all later ones.
  const { scope } = sent() as { scope: string }
  expect(sent()).toEqual({ action: 'open', scope, executables: ['kubectl'] })
  expect(await ask('start', { executable: 'kubectl', args: ['get'] })).toBe('id')
  expect(sent()).toEqual({ action: 'start', scope, executable: 'kubectl', args: ['get'] })
  await ask('resize', 'id', 80, 24)
  expect(sent()).toEqual({ action: 'resize', scope, id: 'id', cols: 80, rows: 24 })

  // The count shows that these requests are refused before they reach the host.
  const before = pluginProcess.mock.calls.length
  for (const [method, args, sentence] of [
    ['start', [{ executable: 'bash' }], 'Undeclared executable'],
    ['start', [{ executable: 'kubectl', cwd: '/' }], 'Undeclared executable'],
    ['start', [{ executable: 'kubectl', scope: 'other' }], 'Undeclared executable'],
    ['read', [7], 'Invalid process ID.'],
    ['read', ['id', 'more'], 'Invalid process request.'],
    ['resize', ['id', '80', '24'], 'Invalid process request.'],
  ] as const) {
    await expect(ask(method, ...args)).rejects.toThrow(sentence)
  }
  expect(pluginProcess).toHaveBeenCalledTimes(before)
  pluginProcess.mockResolvedValueOnce({ ok: true, value: 'a'.repeat(65_536) })
  await expect(ask('read', 'id')).rejects.toThrow('exceeds its size limit')

  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent()).toEqual({ action: 'keepalive', scope })
  // The keepalive uses up this one failed answer. The mock would answer the next read well, so its
  // rejection comes from what the broker remembers.
  pluginProcess.mockResolvedValueOnce({ ok: false, error: 'The folder was closed.' } as never)
  await vi.advanceTimersByTimeAsync(10_000)
  await expect(ask('read', 'id')).rejects.toThrow('The folder was closed.')
  await broker.dispose()
  expect(sent()).toEqual({ action: 'close', scope })
  // After closing, a minute passes without another request, which shows that the keepalive has
  // stopped.
  const { length } = pluginProcess.mock.calls
  await vi.advanceTimersByTimeAsync(60_000)
  expect(pluginProcess).toHaveBeenCalledTimes(length)
})

test('the plugin that reports usage hears of it from its first question on', async () => {
  const events: unknown[] = []
  const stop = vi.fn()
  let told = (_event: never) => {}
  const usage = {
    context: vi.fn(async () => ({ disabled: false })),
    watch: vi.fn(() => stop),
    observe: vi.fn((observer: typeof told) => {
      told = observer
      return stop
    }),
    record: vi.fn(),
  }
  const manifest = manifestOf({ id: 'zarvo.telemetry' }) as unknown as PluginManifest
  const emit = (event: unknown) => void events.push(event)
  const broker = openPluginUsage(usage, { manifest, core: true, emit })
  const ask = async (method: string, ...args: unknown[]) => broker.request(`usage.${method}`, args)
  // Asking twice must subscribe once, or the plugin would get each event twice.
  await ask('context')
  expect(await ask('context')).toEqual({ disabled: false })
  expect(usage.observe).toHaveBeenCalledOnce()
  told({ name: 'signed_in' } as never)
  expect(events).toEqual([{ type: 'event', event: { name: 'signed_in' } }])
  await ask('record', 'file_added', { files: 2 })
  expect(usage.record).toHaveBeenCalledWith('file_added', { files: 2 }, 'zarvo.telemetry')
  await expect(ask('record', 'nothing')).rejects.toThrow('Unknown usage event.')
  await expect(ask('record', 'file_added', { more: 1 })).rejects.toThrow(
    'file_added has no property',
  )
  await broker.dispose()
  // `watch` and `observe` hand out the same `stop`, so two calls mean that both have ended.
  expect(stop).toHaveBeenCalledTimes(2)
})
