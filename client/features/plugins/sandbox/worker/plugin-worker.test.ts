/*
 * Drives a PluginWorker with hand-made messages and checks what it posts back, without a real
 * worker or a script. `start` builds one around a plugin object and collects its posts in `said`;
 * `startRunning` goes on through a successful activation and hands out the API that the plugin was
 * given. The tests then send messages through `worker.receive` and compare `said`, or the requests
 * that `sent` draws from it. A request stays pending until a test answers it by its id, so the
 * fake clock decides when it times out.
 */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import type { Plugin, PluginWorkerApi } from '@zarvo/plugin-sdk/worker-api'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FromWorker } from '../messages.ts'
import { PluginWorker } from './plugin-worker.ts'

// Most requests here are never answered, and must not run out of time in the middle of later tests.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * A plugin must register `go` to become ready. Of the two resource types only `entry` declares a
 * mention search, so providing one for `plain` is refused.
 */
const contributes = {
  commands: [{ id: 'go', title: 'Go' }],
  views: [{ id: 'page', title: 'Page', html: 'page.html' }],
  resources: [{ type: 'entry', mention: { search: true } }, { type: 'plain' }],
}

/** A worker whose plugin is given here. What it says is kept, and requests wait for their answers. */
async function start(plugin: Partial<Plugin>, core = false) {
  const said: FromWorker[] = []
  const close = vi.fn()
  const worker = new PluginWorker({
    post: (message) => void said.push(message),
    close,
    // The code is ignored and the given object serves as the default export, which is why
    // `initialize` can carry an empty `code`.
    load: async () => ({ default: plugin }),
  })
  const manifest = manifestOf({}, contributes) as unknown as PluginManifest
  await worker.receive({ kind: 'initialize', code: '', manifest, locale: 'pt-BR', core })
  // Messages of other kinds become an empty array and vanish. The double brackets keep method and
  // arguments together as one pair, since flatMap takes away one level.
  const sent = () =>
    said.flatMap((message) => (message.kind === 'request' ? [[message.method, message.args]] : []))
  return { worker, said, sent, close }
}

/** A worker with a plugin that has started, and its API. */
async function startRunning(core = false) {
  // Assigned only once `activate` runs, which has happened by the time `start` resolves.
  let api!: PluginWorkerApi
  const go = vi.fn()
  const opened = await start(
    {
      activate(given) {
        api = given
        api.commands.register('go', go)
      },
    },
    core,
  )
  // A failed activation is posted as `fatal` and does not reject `start`, so it has to be caught
  // here.
  expect(opened.said).toEqual([{ kind: 'ready' }])
  return { ...opened, api, go }
}

// The rows fail at different steps: before activation, during it, or at the check for commands
// that follows. The short arrow functions return the result of their call, so a rejected promise
// from it would be awaited as well.
test.each<[Partial<Plugin>, string]>([
  [{}, 'Export default { activate(context) } from the plugin entry.'],
  [{ activate: () => {} }, 'Command was not registered: go'],
  [{ activate: () => Promise.reject(new Error('No luck.')) }, 'No luck.'],
  [
    { activate: ({ commands }) => commands.register('stop', () => {}) },
    'Invalid or duplicate plugin command registration.',
  ],
  [{ activate: ({ views }) => views.open('other') }, 'Undeclared plugin view.'],
  [{ activate: ({ records }) => records.provideMentions('plain', () => []) }, 'Declare mention'],
])('a plugin that cannot start says why (%#)', async (plugin, message) => {
  const { said } = await start(plugin)
  // The whole list is compared, so a `ready` posted beside the failure would fail the test too.
  expect(said).toEqual([{ kind: 'fatal', message: expect.stringContaining(message) }])
})

test('calls become requests with the arguments that the window counts', async () => {
  const { api, sent, worker, said } = await startRunning()
  void api.works.list()
  void api.works.list({ text: 'a' })
  void api.daemon.folder.list('docs')
  // The text is not a boolean and goes out as false. In the next call the undeclared field `more`
  // is left out.
  void api.meetings.prepare('yes' as never)
  void api.relations.connected('a', { group: 'b', more: 1 } as never)
  void api.tasks.apply('desk', [], undefined as never)
  // As a callback it is given more than it takes.
  void ['desk'].map(api.works.open as never)
  expect(sent()).toEqual([
    ['works.list', []],
    ['works.list', [{ text: 'a' }]],
    ['daemon.folder.list', ['docs', 0]],
    ['meetings.prepare', [false]],
    ['relations.connected', ['a', { group: 'b' }]],
    ['tasks.apply', ['desk', [], undefined]],
    ['works.open', ['desk']],
  ])

  const value = api.storage.get('a')
  const refused = api.storage.get('b')
  const [first, second] = said.slice(-2).map((message) => (message as { id: number }).id)
  // Answered in the opposite order, to show that answers find their request by id and not by turn.
  await worker.receive({ kind: 'response', id: second!, error: 'No.' })
  await worker.receive({ kind: 'response', id: first!, value: 7 })
  expect(await value).toBe(7)
  await expect(refused).rejects.toThrow('No.')
})

test('a plugin from elsewhere has its limits, the application’s own none', async () => {
  const { api, sent } = await startRunning()
  // The first 64 fill the limit, so the one at index 64 is refused at once and never posted.
  // `catch(String)` turns each failure into text that can be compared, and leaves no rejection
  // unhandled.
  const requests = Array.from({ length: 65 }, () => api.storage.get('a').catch(String))
  expect(await requests[64]).toMatch('Too many pending plugin requests.')
  expect(sent()).toHaveLength(64)
  // No longer wait is set for `storage.get`, so it has the general ten seconds.
  vi.advanceTimersByTime(10_000)
  expect(await requests[0]).toMatch('Plugin API request timed out.')

  const core = await startRunning(true)
  const asked = Array.from({ length: 65 }, () => core.api.storage.get('a').catch(String))
  vi.advanceTimersByTime(3_600_000)
  // A promise that is still pending loses to one that is already resolved, so the test sees the
  // waiting without having to wait itself.
  expect(await Promise.race([asked[64], Promise.resolve('waiting')])).toBe('waiting')
})

test('commands, searches and listeners answer by themselves, and fail alone', async () => {
  const { api, worker, said, go } = await startRunning()
  // Only the first call fails; the second invocation shows that the command still works
  // afterwards.
  go.mockRejectedValueOnce(new Error('No.'))
  const heard: unknown[] = []
  api.calendar.onChange((event) => heard.push(['calendar', event]))
  api.calendarSync.onChange((event) => heard.push(['sync', event]))
  api.locale.onChange((locale) => heard.push(locale))
  api.views.onMessage('page', () => {
    throw new Error('Broken.')
  })
  api.records.provideMentions('entry', (query, { workId }) => [query, workId])
  // Emptied in place, because the worker goes on pushing to this same array.
  said.length = 0
  await worker.receive({ kind: 'invoke', id: 1, command: 'go' })
  await worker.receive({ kind: 'invoke', id: 2, command: 'go', arg: 7 })
  await worker.receive({ kind: 'mentions', id: 3, type: 'entry', query: 'a', workId: 'b' })
  // No search was registered for `plain`, and the answer is null, which differs from an empty list
  // of finds.
  await worker.receive({ kind: 'mentions', id: 4, type: 'plain', query: 'a', workId: 'b' })
  await worker.receive({ kind: 'view', view: 'page', message: 1, instance: { id: '', context: 0 } })
  await worker.receive({ kind: 'calendar-event', event: { type: 'changed' } })
  await worker.receive({ kind: 'calendar-event', event: { type: 'sync' } })
  // This is the locale that the plugin started with, so its listener hears only the change to
  // `en-US` below.
  await worker.receive({ kind: 'locale', locale: 'pt-BR' })
  await worker.receive({ kind: 'locale', locale: 'en-US' })
  expect(go).toHaveBeenLastCalledWith(7)
  expect(said).toEqual([
    { kind: 'result', id: 1, error: 'No.' },
    { kind: 'result', id: 2 },
    { kind: 'mentions-result', id: 3, value: ['a', 'b'] },
    { kind: 'mentions-result', id: 4, value: null },
    { kind: 'log', message: 'Broken.' },
  ])
  expect(heard).toEqual([['calendar', { type: 'changed' }], ['sync', { type: 'sync' }], 'en-US'])
})

test('what agents tell and write is put together again', async () => {
  const { api, worker, said } = await startRunning()
  const heard = vi.fn()
  const onText = vi.fn()
  api.agents.onActivity(heard)
  void api.agents.write({}, { prompt: 'a' }, { onText })
  const tell = (event: unknown) => worker.receive({ kind: 'agent-event', event })
  // `offset` is the place in the whole text where a piece begins: the first piece of `a` has 8
  // characters, so its second comes at 8.
  const piece = (agentChunk: string, offset: number, text: string, end = false) =>
    tell({ agentChunk, offset, text, end })
  await piece('a', 0, '{"type":')
  await piece('b', 0, '{"type"')
  // `b` has 7 characters by now, so a piece for offset 3 does not join on and `b` is never heard.
  // `a` is finished in spite of the pieces between.
  await piece('b', 3, ':1}', true)
  await piece('a', 8, '"done"}', true)
  expect(heard.mock.calls).toEqual([[{ type: 'done' }]])

  const { writeId } = (said.at(-1) as { args: { writeId: string }[] }).args[1]!
  expect(writeId).toMatch(/^[0-9a-f]{32}$/)
  const write = (offset: number, text: string) => tell({ type: 'write', writeId, offset, text })
  await write(0, 'Hel')
  await write(3, 'lo')
  // `Hello` ends at 5, so a piece at 9 is passed over. Offset 0 then starts the text anew, and
  // `onText` is given the whole text so far each time.
  await write(9, 'gap')
  await write(0, 'New')
  expect(onText.mock.calls.flat()).toEqual(['Hel', 'Hello', 'New'])
  // Text of a write goes to its own `onText` and does not reach the activity listener.
  expect(heard).toHaveBeenCalledOnce()
})

test('a large answer is read in pieces', async () => {
  const { api, worker, said } = await startRunning()
  // Answers whatever was posted last, so a test must first wait until the next request is out, or
  // it would answer the old id again.
  const answer = (value: unknown) =>
    worker.receive({ kind: 'response', id: (said.at(-1) as { id: number }).id, value })
  const files = api.agents.files({})
  await answer({ transfer: 't' })
  await vi.waitFor(() => expect(said.at(-1)).toMatchObject({ args: ['t', 0] }))
  await answer({ chunk: '[1,', next: 3 })
  await vi.waitFor(() => expect(said.at(-1)).toMatchObject({ args: ['t', 3] }))
  // A null `next` ends the transfer, and only then is the joined text `[1,2]` parsed.
  await answer({ chunk: '2]', next: null })
  expect(await files).toEqual([1, 2])
})

test('what a plugin registered ends with it, the newest first', async () => {
  const ended: string[] = []
  const item = (name: string) => ({ dispose: () => void ended.push(name) })
  const { worker, said, close } = await start({
    activate({ commands, subscriptions }) {
      commands.register('go', () => {})
      subscriptions.add(item('first'))
      subscriptions.add(item('early')).dispose()
      subscriptions.add(item('last'))
    },
    deactivate: () => void ended.push('deactivate'),
  })
  await worker.receive({ kind: 'dispose' })
  // `early` was disposed during activation and is not ended twice. `deactivate` runs while the
  // other items still stand, and these follow in reverse order.
  expect(ended).toEqual(['early', 'deactivate', 'last', 'first'])
  expect(said.at(-1)).toEqual({ kind: 'disposed' })
  expect(close).toHaveBeenCalledOnce()
})
