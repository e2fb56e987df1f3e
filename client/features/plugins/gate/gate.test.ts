import { type PluginBundle, validateBundle } from '@zarvo/plugin-sdk/bundle'
import { ICON, manifestOf, pluginStorageInMemory } from '@zarvo/plugin-sdk/testing'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { PluginManager } from '../manager/manager.ts'
import { searchMentions } from '../manager/mentions.ts'
import type { PluginServices } from '../manager/services.ts'
import { DaemonPluginStorage } from '../manager/storage.ts'
import type { PluginRuntime, PluginRuntimeOptions } from '../runtime/types.ts'

/**
 * Sixty are more than one page holds, and the single accented title lets the search by text find
 * exactly one.
 */
const works = Array.from({ length: 60 }, (_, number) => ({
  id: `desk-${number}`,
  title: number === 7 ? 'Ação' : `Desk ${number}`,
  personal: number < 50,
}))

const broker = { request: vi.fn(), dispose: vi.fn() }
/**
 * There is no openAgents and no openRecords here, which the refusals below rely on:
 * 'agents.context' passes its permission and then finds no host.
 */
const services = {
  applyTheme: vi.fn(),
  recordUsage: vi.fn(),
  notify: vi.fn(),
  openView: vi.fn(),
  isInSettings: vi.fn(() => false),
  openTasks: vi.fn(() => broker),
  openSearch: vi.fn(() => broker),
  openFolder: vi.fn(async () => broker),
  openProcesses: vi.fn(async () => broker),
  works: () => works,
  coreCommands: { list: () => [{ id: 'settings', title: 'Open Settings' }], run: vi.fn() },
} satisfies PluginServices
// Clears the recorded calls, not the behaviour given to a mock.
beforeEach(() => void vi.clearAllMocks())

const runtime = {
  ready: Promise.resolve(),
  invoke: vi.fn(async () => undefined),
  mentions: vi.fn(),
  send: vi.fn(),
  closeView: vi.fn(),
  tell: vi.fn(),
  localeChange: vi.fn(),
  dispose: async () => {},
} satisfies PluginRuntime

const view = (id: string) => ({ id, title: id, html: 'page.html', theme: 'zarvo' })

/** A plugin that runs with some permissions. It may be one of the application's own. */
async function run(
  permissions: string[] = [],
  { core = false, contributes = {}, manifest: more = {} } = {},
) {
  // Being core hangs on the id alone: 'zarvo.tasks' is in the list handed to the manager below,
  // 'acme.notes' is not.
  const id = core ? 'zarvo.tasks' : 'acme.notes'
  const manifest = manifestOf(
    { id, permissions, ...more },
    {
      commands: [{ id: 'go', title: 'Go' }],
      views: [view('side'), view('page')],
      activities: [{ id: 'side', title: 'Side', icon: ICON, view: 'side' }],
      ...contributes,
    },
  )
  const bundle: PluginBundle = validateBundle({
    manifest,
    files: { 'main.js': 'a', 'page.html': '<p>' },
  })
  const service = pluginStorageInMemory()
  service.installs.set(id, { bundle, enabled: true })
  let options!: PluginRuntimeOptions
  const manager = new PluginManager(
    new DaemonPluginStorage({ ...service, subscribe: () => () => {} }),
    (_, given) => {
      // The manager builds the runtime when it activates the plugin; this catches the options
      // meant for it, and ask uses them from then on.
      options = given
      return runtime
    },
    services,
    ['zarvo.tasks'],
  )
  await manager.initialize()
  await manager.activate(id)
  return {
    id,
    manager,
    service,
    ask: (method: string, ...args: unknown[]) => options.request(method, args),
  }
}

// Each row holds a method, its arguments, the permissions declared and a part of the sentence
// expected. Several rows pass one check to reach the next: 'search.query' declares its permission
// and still fails, as the plugin is not core. 'toString' and the key 'constructor' stand for names
// that every object inherits.
test.each<[string, unknown[], string[], string]>([
  ['storage.get', ['a'], [], 'Plugin does not declare storage.'],
  ['storage.get', [], ['storage'], 'Unsupported plugin API request.'],
  ['storage.set', ['constructor', 1], ['storage'], 'Invalid plugin storage key.'],
  ['toString', [], [], 'Unsupported plugin API request.'],
  ['processes.kill', ['a'], [], 'Unsupported plugin API request.'],
  ['notifications.show', ['a'.repeat(501)], ['notifications'], 'Unsupported plugin API request.'],
  ['search.query', [{}], ['search'], 'Only plugins bundled with Zarvo can search all content.'],
  ['commands.list', [], ['commands'], 'Only plugins bundled with Zarvo can run other commands.'],
  ['agents.write', [{}, { web: false }], ['agents'], 'Plugin does not declare agents:web.'],
  ['agents.context', [], ['agents'], 'This client has no agent host.'],
  ['records.list', ['a', 'b'], [], 'Plugin declares no record types.'],
  ['tasks.query', ['a'.repeat(65_600)], ['tasks'], 'exceeds its size limit'],
  ['works.list', [{ cursor: '12345678' }], ['works:read'], 'belongs to another list'],
  ['works.get', [Array(101).fill('a')], ['works:read'], 'Name at most 100 Desks.'],
  ['works.open', ['desk-1'], ['works:read'], 'This Desk is unavailable.'],
  ['views.setBadge', ['side', 1.5], [], 'A badge is a whole number of zero or more.'],
  ['views.open', ['other'], [], 'Unknown plugin view.'],
  ['views.open', ['side', { key: 'a', title: 'A' }], [], 'Only docked plugin views open keyed'],
  ['views.close', ['side'], [], 'Only docked plugin views close their tabs.'],
])('%s with %j is refused', async (method, args, permissions, sentence) => {
  const { ask } = await run(permissions)
  await expect(ask(method, ...args)).rejects.toThrow(sentence)
})

test('a plugin reads Desks page by page, and finds them without their accents', async () => {
  const { ask } = await run(['works:read'])
  expect(await ask('works.list')).toMatchObject({ next: '50', total: 60 })
  // Ten of the sixty remain after the fiftieth, fewer than the limit of 100, so no further page is
  // named.
  expect(await ask('works.list', { cursor: '50', limit: 100 })).toMatchObject({ next: null })
  // The blanks around the text, its case and the accents make no difference. The exact comparison
  // also shows that the field personal is not handed to the plugin.
  expect(await ask('works.list', { text: ' acao ' })).toEqual({
    works: [{ id: 'desk-7', title: 'Ação' }],
    next: null,
    total: 1,
  })
  // An id that is not found is left out, with no gap in its place.
  expect(await ask('works.get', ['desk-9', 'none'])).toEqual([{ id: 'desk-9', title: 'Desk 9' }])
})

test('one broker answers a family for as long as the plugin runs', async () => {
  const { id, ask, manager } = await run(['tasks'])
  broker.request.mockResolvedValueOnce([1])
  expect(await ask('tasks.query', { a: 1 })).toEqual([1])
  let answer = (_value: unknown) => {}
  broker.request.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const late = ask('tasks.context')
  // The expectation is attached before the plugin is turned off, so that the rejection has a
  // handler when it comes.
  const refused = expect(late).rejects.toThrow('Plugin runtime has been revoked.')
  // The broker must hold the request before the plugin stops; otherwise an earlier check could
  // refuse it and the one after the answer would go untested.
  await expect.poll(() => broker.request.mock.calls.length).toBe(2)
  expect(services.openTasks).toHaveBeenCalledOnce()
  const [[{ emit }]] = services.openTasks.mock.calls as unknown as [
    [{ emit(event: unknown): void }],
  ]
  emit('changed')
  expect(runtime.tell).toHaveBeenCalledWith('task', 'changed')

  await manager.setEnabled(id, false)
  answer('late')
  await refused
  // Still one call in all, the one for 'changed': news after the end goes nowhere.
  emit('late')
  expect(runtime.tell).toHaveBeenCalledOnce()
  expect(broker.dispose).toHaveBeenCalledOnce()
})

test('a broker that could not be opened is opened again, but for programs', async () => {
  const permissions = ['daemon:folder:read', 'process']
  const { ask } = await run(permissions, { manifest: { executables: ['kubectl'] } })
  broker.request.mockResolvedValue('read')
  for (const [open, method] of [
    [services.openFolder, 'daemon.folder.info'],
    [services.openProcesses, 'processes.read'],
  ] as const) {
    // Both openings fail just once. The folder is therefore read at the second try, while the
    // programs repeat the first failure although their service would now open.
    open.mockRejectedValueOnce(new Error('No folder is open.'))
    await expect(ask(method)).rejects.toThrow('No folder is open.')
  }
  expect(await ask('daemon.folder.info')).toBe('read')
  await expect(ask('processes.read')).rejects.toThrow('No folder is open.')
})

test('agents’ preferences of several changes at once are all kept', async () => {
  const { ask, service } = await run(['agents'])
  // Each change reads the stored preferences and writes them back. Were the two to overlap, the
  // later write would lose the other's favourite.
  await Promise.all([
    ask('agents.setPreferences', { favorite: 'a', on: true }),
    ask('agents.setPreferences', { favorite: 'b', on: true }),
  ])
  expect(await ask('agents.preferences')).toMatchObject({ favorites: ['a', 'b'] })
  expect(service.values.get('@zarvo/agents preferences')).toMatchObject({ favorites: ['a', 'b'] })
})

test('the palette runs the window’s commands, a plugin’s, and opens activities', async () => {
  const { ask } = await run(['commands'], { core: true })
  // The three forms of id: 'zarvo:' before a command of the window, a plugin's id and a colon
  // before its command, and an at sign before an activity.
  expect(await ask('commands.list')).toMatchObject([
    { id: 'zarvo:settings', source: 'Zarvo' },
    { id: 'zarvo.tasks:go', source: 'Notes' },
    { id: 'zarvo.tasks@side', kind: 'activity' },
  ])
  await ask('commands.execute', 'zarvo:settings')
  expect(services.coreCommands.run).toHaveBeenCalledWith('settings')
  await ask('commands.execute', 'zarvo.tasks:go', 7)
  expect(runtime.invoke).toHaveBeenCalledWith('go', 7)
  await ask('commands.execute', 'zarvo.tasks@side')
  expect(services.openView).toHaveBeenCalledWith(expect.objectContaining({ activityId: 'side' }))
  await expect(ask('commands.execute', 'acme.other:go')).rejects.toThrow('Unknown command.')
})

test('a plugin that never stops showing itself leaves the person their window', async () => {
  const { ask, id, manager } = await run()
  const open = (key: string) => ask('views.open', 'page', { key, title: 'Page' })
  services.isInSettings.mockReturnValue(true)
  // As it starts, it may.
  await open('a')
  await expect(open('b')).rejects.toThrow('The person is in Settings.')
  // In Settings the plugin may still open a view while it carries out a command that the person
  // gave.
  runtime.invoke.mockImplementationOnce(() => open('c') as Promise<undefined>)
  await manager.execute(id, 'go')
  services.isInSettings.mockReturnValue(false)

  const connect = (key: string) =>
    manager.connectView(id, 'page', { kind: 'instance', key }, () => {})
  // With 32 views connected a new key is refused, but a key already among them only brings its tab
  // forward and is let through.
  for (let tab = 0; tab < 32; tab++) connect(`tab-${tab}`)
  await expect(open('d')).rejects.toThrow('Close a view of this plugin')
  await open('tab-7')
  // One opening of this tab went before, so six succeed in a row and the seventh is too much. The
  // application's own plugin below opens twelve without being stopped.
  for (let time = 0; time < 5; time++) await open('tab-7')
  await expect(open('tab-7')).rejects.toThrow('shows too much at once')

  const own = await run([], { core: true })
  for (let time = 0; time < 12; time++) await own.ask('views.open', 'page')
})

test('a view talks to its plugin while both are there', async () => {
  const { id, manager, ask } = await run()
  const deliver = vi.fn()
  const connect = (context: unknown) => manager.connectView(id, 'page', context, deliver)
  expect(() => connect({ kind: 'web-link', viewer: 'a' })).toThrow(
    'Invalid web link viewer context.',
  )
  // As JSON this is 4,097 bytes, since the quotes count.
  const state = 'a'.repeat(4095)
  expect(() => connect({ kind: 'instance', key: 'a', state })).toThrow('size limit')

  const connection = connect({ kind: 'instance', key: 'a', more: 1 })
  // The unknown field more is gone and the absent state has become null. The refused connections
  // above used up no number, so this is still 'view-1'.
  const instance = { id: 'view-1', context: { kind: 'instance', key: 'a', state: null } }
  connection.send({ hello: 1 })
  expect(runtime.send).toHaveBeenCalledWith('page', { hello: 1 }, instance)
  await ask('views.postMessage', 'page', 'all')
  // Without an id a message goes to the views connected to the page; with one, only to that view,
  // and 'view-2' does not exist.
  await ask('views.postMessage', 'page', 'another', 'view-2')
  expect(deliver.mock.calls).toEqual([['all']])

  const revoke = vi.fn()
  manager.trackViewResource(id, 'page', revoke)
  await manager.setEnabled(id, false)
  expect(revoke).toHaveBeenCalledOnce()
  // Once the plugin is off, the connection does nothing: one send in all, from before, and no
  // closing told to the runtime.
  connection.send('late')
  connection.dispose()
  expect([runtime.send.mock.calls.length, runtime.closeView.mock.calls.length]).toEqual([1, 0])
  expect(() => manager.viewHtml(id, 'page')).toThrow('Plugin view is unavailable.')
})

test('a search for mentions keeps what can be offered, and names who failed', async () => {
  const resource = {
    type: 'entry',
    title: 'Entry',
    icon: ICON,
    schema: { type: 'object', properties: { name: { type: 'string' } }, required: ['name'] },
    titleField: 'name',
    mention: { search: true },
  }
  const { manager } = await run([], { contributes: { resources: [resource] } })
  const found = (name: string) => ({ fields: { name }, detail: ' a \n b ' })
  const many = Array.from({ length: 20 }, (_, number) => found(`Entry ${number}`))
  // The second 'One', the blank title and the 7 fall away. That leaves 21, of which the first
  // eight are kept.
  runtime.mentions.mockResolvedValueOnce([found('One'), found('One'), found(' '), 7, ...many])
  const search = () => searchMentions(manager, 'desk', 'a'.repeat(300))
  const [group] = await search()
  // Of the 300 letters typed, 200 reach the plugin.
  expect(runtime.mentions).toHaveBeenCalledWith('entry', 'a'.repeat(200), 'desk')
  expect(group).toMatchObject({ kind: 'plugin:acme.notes/entry', title: 'Entry' })
  expect(group!.results).toHaveLength(8)
  expect(group!.results[0]).toEqual({ title: 'One', fields: { name: 'One' }, detail: 'a b' })

  // A failure still yields a group, empty but for a notice that names the plugin; an answer of
  // null yields none.
  runtime.mentions.mockRejectedValueOnce(new Error('No sign-in.'))
  expect(await search()).toMatchObject([{ results: [], notice: 'Notes: No sign-in.' }])
  runtime.mentions.mockResolvedValueOnce(null)
  expect(await search()).toEqual([])

  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  let answer = (_found: unknown) => {}
  runtime.mentions.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const late = search()
  // After five seconds the search goes on without the plugin.
  await vi.advanceTimersByTimeAsync(5000)
  expect(await late).toEqual([])
  // It is not waited for again until it has answered.
  runtime.mentions.mockResolvedValue([found('One')])
  expect(await search()).toEqual([])
  answer([])
  // Moves no time on, but lets the callbacks of the answered promise run, after which the plugin
  // is asked again.
  await vi.advanceTimersByTimeAsync(0)
  expect(await search()).toMatchObject([{ results: [{ title: 'One' }] }])
})
