/*
 * Drives a real `PluginManager` over storage in memory and runtimes that start, fail and stop when
 * a test says so. `open` builds and initializes a manager over the current `service`, and each
 * runtime that it creates is added to `runs`. What a test puts into `service` before `open` counts
 * as saved earlier, and a second `open` in one test acts as the next window over the same storage.
 * Nothing runs until a test calls `start` on the manager. `service` and `runs` are new for each
 * test, but the mocks in `services` are shared and lose their calls with each `open`.
 */
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'
import { manifestOf, MIDNIGHT, pluginStorageInMemory, themeBundle } from '@zarvo/plugin-sdk/testing'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { PluginRuntimeOptions } from '../runtime/types.ts'
import { registrationOf } from './builtins.ts'
import { PluginManager } from './manager.ts'
import { DaemonPluginStorage } from './storage.ts'

/** A plugin that runs until the test says otherwise. */
interface Run {
  id: string
  /**
   * What the manager gave to the runtime. Tests call `log`, `failed` and `request` on it in the
   * place of the plugin.
   */
  options: PluginRuntimeOptions
  start(): void
  /**
   * Rejects `ready` and reports the stop to the manager. After `start` the promise has settled
   * already, and only the report counts.
   */
  fail(message: string): void
  dispose: ReturnType<typeof vi.fn>
}

let service: ReturnType<typeof pluginStorageInMemory>
let storage: DaemonPluginStorage
let runs: Run[]
beforeEach(() => {
  service = pluginStorageInMemory()
  runs = []
})

const services = { applyTheme: vi.fn(), recordUsage: vi.fn(), notify: vi.fn() }

async function open(core: string[] = ['zarvo.tasks', 'zarvo.github']) {
  vi.clearAllMocks()
  // This `subscribe` never calls back, so a test that changes `service` behind the manager has to
  // call `invalidate` and `sync` itself.
  storage = new DaemonPluginStorage({ ...service, subscribe: () => () => {} })
  const manager = new PluginManager(
    storage,
    ({ manifest }, options) => {
      let start = () => {}
      let reject: (failure: Error) => void = () => {}
      // The executor runs at once, so `start` and `reject` belong to this promise before anything
      // below can call them.
      const ready = new Promise<void>((...settle) => ([start, reject] = settle))
      // Whoever still waits for the start is let go with a failure; without this, stopping a
      // plugin during its start would leave them waiting.
      const dispose = vi.fn(async () => reject(new Error('Plugin stopped.')))
      const fail = (message: string) => {
        reject(new Error(message))
        options.failed(message)
      }
      runs.push({ id: manifest.id, options, start, fail, dispose })
      const nothing = () => {}
      const runtime = { send: nothing, closeView: nothing, tell: nothing, localeChange: vi.fn() }
      const ask = async () => undefined
      return { ready, invoke: ask, mentions: ask, dispose, ...runtime }
    },
    services,
    core,
  )
  await manager.initialize()
  return manager
}

/**
 * `change` is spread after `id`, so an id in it wins, which the case of `acme.log-entry` below
 * uses.
 */
const bundleOf = (id = 'acme.notes', change: object = {}, contributes: object = {}) =>
  ({
    manifest: manifestOf({ id, ...change }, contributes),
    files: { 'main.js': 'export {}' },
  }) as unknown as PluginBundle
/**
 * A real timer fires only after the promise callbacks that are already queued, and those that they
 * queue in turn, so work that needs no timer of its own is done by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))
const stateOf = (manager: PluginManager, id = 'acme.notes') => {
  const { enabled, status } = manager.info(id) ?? {}
  return [enabled, status]
}

/** A manager with one plugin from elsewhere that runs. */
async function openRunning() {
  // Saved directly and not through `install`, which would leave the plugin off.
  service.installs.set('acme.notes', { bundle: bundleOf(), enabled: true })
  const manager = await open()
  manager.start()
  await settled()
  runs[0]?.start()
  await settled()
  return manager
}

test('an installed plugin runs once it is on, and leaves nothing when it is removed', async () => {
  const manager = await open()
  manager.start()
  await manager.install(bundleOf())
  expect(stateOf(manager)).toEqual([false, 'disabled'])
  await manager.setEnabled('acme.notes', true)
  expect(stateOf(manager)).toEqual([true, 'activating'])
  await settled()
  runs[0]!.start()
  await settled()
  expect(stateOf(manager)).toEqual([true, 'active'])

  // Another version stops the run of the old one and is off again, although the plugin was on
  // before.
  await manager.install(bundleOf('acme.notes', { version: '2.0.0' }))
  expect(runs[0]!.dispose).toHaveBeenCalledOnce()
  expect(manager.info('acme.notes')).toMatchObject({ enabled: false, revision: expect.any(Number) })
  await manager.remove('acme.notes')
  expect(manager.list()).toEqual([])
  expect(service.installs.size).toBe(0)
  // Usage gets `third-party` in place of the plugin's id. Neither the update that turned it off
  // nor the removal adds a line.
  expect(services.recordUsage.mock.calls).toEqual([
    ['plugin_installed', { plugin: 'third-party' }],
    ['plugin_enabled', { plugin: 'third-party' }],
    ['plugin_installed', { plugin: 'third-party' }],
  ])
})

test('a plugin that stops for the fourth time in five minutes stays off until the person acts', async () => {
  // Only `Date` is faked: `settled` needs a `setTimeout` that really fires.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const manager = await openRunning()
  for (const time of [0, 100_000, 200_000, 300_000]) {
    vi.setSystemTime(time)
    // Lets the restart that followed the last stop get as far as its new run, which `at(-1)` then
    // picks.
    await settled()
    runs.at(-1)!.fail(`stop at ${time}`)
  }
  // The first has just become too old to count.
  expect(stateOf(manager)).toEqual([true, 'activating'])
  await settled()
  // Still at 300,000 ms. The stops at 100,000, 200,000 and 300,000 count and this is the fourth,
  // while the one at 0 is exactly five minutes old and has dropped out.
  runs.at(-1)!.fail('again')
  expect(stateOf(manager)).toEqual([true, 'error'])
  await settled()
  // The first run and one restart after each of the four stops in the loop; the fifth stop brings
  // no other.
  expect(runs).toHaveLength(5)
  expect(manager.info('acme.notes')?.logs.at(-1)).toBe('again')

  await manager.reload('acme.notes')
  expect(stateOf(manager)).toEqual([true, 'activating'])
})

test('a run that was stopped has no say any more', async () => {
  const manager = await openRunning()
  const [run] = runs
  // Nobody starts the run that follows the reload, so `activate` is still waiting when the plugin
  // is turned off.
  const starting = manager.reload('acme.notes').then(() => manager.activate('acme.notes'))
  // Attached before the rejection comes, so that it is never an unhandled one.
  const cancelled = expect(starting).rejects.toThrow()
  await settled()
  await manager.setEnabled('acme.notes', false)
  await cancelled
  // These are the options of the first run, which the reload has ended. Its line must not reach
  // the logs, nor its failure the status.
  run!.options.log('late')
  run!.options.failed('late')
  await expect(run!.options.request('storage.get', ['a'])).rejects.toThrow('revoked')
  expect(manager.info('acme.notes')).toMatchObject({ status: 'disabled', logs: [] })
})

test('what cannot be saved changes nothing', async () => {
  const manager = await openRunning()
  // `setEnabled` saves before it stops the run. In the other order a failed save would leave a
  // stopped plugin that is still saved as on.
  vi.spyOn(storage, 'put').mockRejectedValueOnce(new Error('The disk is full.'))
  await expect(manager.setEnabled('acme.notes', false)).rejects.toThrow('The disk is full.')
  expect(stateOf(manager)).toEqual([true, 'active'])
  expect(runs[0]!.dispose).not.toHaveBeenCalled()
})

test('a package takes nothing that is the application’s or another plugin’s', async () => {
  // `zarvo.tasks` is never registered here. That `open` names it as core is enough to refuse a
  // package with its id.
  const manager = await open()
  const tool = (name: string) => ({
    agentTools: [
      {
        name,
        description: 'Lists.',
        access: 'read',
        inputSchema: { type: 'object' },
        handler: 'main.js',
      },
    ],
  })
  const command = { id: 'go', title: 'Go', keybinding: 'Mod+K' }
  // Its tool matters for the case of `acme.log-entry` below: the end of one plugin's id and the
  // start of another's tool name can make the same name, so different ids alone don't keep tools
  // apart.
  await manager.install(bundleOf('acme.log', {}, tool('entry_list')))
  for (const [bundle, sentence] of [
    [bundleOf('zarvo.tasks'), 'Notes is a core plugin that ships with Zarvo'],
    [bundleOf('acme.keys', {}, { commands: [command] }), 'built-in handlers or kinds'],
    [
      bundleOf('acme.net', { network: ['https:'] }),
      'Only plugins bundled with Zarvo can use network',
    ],
    [
      bundleOf('acme-log.a', { id: 'acme.log-entry' }, tool('list')),
      'prefix acme_log_entry with Notes',
    ],
    [{ manifest: {} }, 'Expected a plugin bundle'],
  ] as const) {
    await expect(manager.install(bundle)).rejects.toThrow(sentence)
  }
  // Only `acme.log` is there: none of the refused packages left an entry behind.
  expect(manager.list()).toHaveLength(1)
})

test('a profile holds 32 plugins, and one that has more still starts', async () => {
  for (let number = 0; number < 33; number++) {
    service.installs.set(`acme.p${number}`, {
      bundle: themeBundle(`acme.p${number}`),
      enabled: true,
    })
  }
  const manager = await open()
  expect(manager.list()).toHaveLength(33)
  expect(services.notify).toHaveBeenCalledWith('Too many installed plugins in this profile.')
  // The limit is for new ids. One that is installed already may be replaced even with 33 plugins.
  await manager.install(themeBundle('acme.p1'))
  await expect(manager.install(themeBundle('acme.new'))).rejects.toThrow('up to 32 plugins')
  // Two have to go: after the first there are 32, which still refuses a new one, and after the
  // second 31.
  await manager.remove('acme.p2')
  await manager.remove('acme.p3')
  await manager.install(themeBundle('acme.new'))
})

test('a theme shows while its plugin is on, and comes back with it', async () => {
  const manager = await open()
  await manager.install(themeBundle())
  const midnight = 'acme.themes:midnight'
  await expect(manager.selectTheme(midnight)).rejects.toThrow('Enable the plugin before')
  await manager.setEnabled('acme.themes', true)
  expect(manager.themes()).toEqual([{ id: midnight, plugin: 'Night themes', title: 'Midnight' }])
  await manager.selectTheme(midnight)
  expect(services.applyTheme).toHaveBeenLastCalledWith(MIDNIGHT)
  expect(services.recordUsage).toHaveBeenLastCalledWith('theme_changed', { color_scheme: 'dark' })

  await manager.setEnabled('acme.themes', false)
  // `undefined` gives the window its own look again. The choice itself is kept, so turning the
  // plugin on brings the theme back without another `selectTheme`.
  expect(services.applyTheme).toHaveBeenLastCalledWith(undefined)
  expect(manager.themeId()).toBe('default')
  await manager.setEnabled('acme.themes', true)
  expect(manager.themeId()).toBe(midnight)

  // The next window finds it, and without its plugin has its own look.
  const next = await open()
  // `open` has cleared the earlier calls, so this one comes from the new manager, which applies
  // the saved theme while it initializes.
  expect(services.applyTheme).toHaveBeenLastCalledWith(MIDNIGHT)
  await next.dispose()
  expect(services.applyTheme).toHaveBeenLastCalledWith(undefined)
  await expect(next.reload('acme.themes')).rejects.toThrow('Plugin manager closed.')
  // No manager was started in this test, so showing a theme needs no run of its plugin.
  expect(runs).toEqual([])
})

test('a plugin is shown in the language of the interface, and nobody changes what others see', async () => {
  const l10n = { 'pt-BR': { Notes: 'Notas' } }
  service.installs.set('acme.notes', { bundle: bundleOf('acme.notes', { l10n }), enabled: true })
  const manager = await open()
  const name = () => manager.info('acme.notes')?.manifest.name
  expect(name()).toBe('Notes')
  manager.setLocale('pt-BR')
  expect(name()).toBe('Notas')
  // All who ask share one localized manifest, which is why it is frozen and a write to it throws.
  expect(() => Object.assign(manager.list()[0]!.manifest, { name: 'Mine' })).toThrow(TypeError)
  // The plugin has no texts for `de`, so its own words show.
  manager.setLocale('de')
  expect(name()).toBe('Notes')
})

test('what another client saved is taken over, and what it left alone goes on', async () => {
  service.installs.set('acme.other', { bundle: bundleOf('acme.other'), enabled: true })
  const manager = await openRunning()
  // Written past the manager, as another client would do it. `acme.notes` is left as it was.
  service.installs.set('acme.other', { bundle: bundleOf('acme.other'), enabled: false })
  service.installs.set('acme.new', { bundle: bundleOf('acme.new'), enabled: true })
  storage.invalidate()
  await manager.sync()
  await settled()
  // `acme.other` keeps its first place although its entry was replaced, since setting a key that a
  // `Map` has doesn't move it.
  expect(manager.list().map(({ manifest, enabled }) => [manifest.id, enabled])).toEqual([
    ['acme.other', false],
    ['acme.notes', true],
    ['acme.new', true],
  ])
  // Only the plugin that changed was stopped. `acme.new` got a run without another `start`,
  // because the manager starts what is idle after each change.
  expect(runs.map(({ id, dispose }) => [id, dispose.mock.calls.length])).toEqual([
    ['acme.other', 1],
    ['acme.notes', 0],
    ['acme.new', 0],
  ])
  service.installs.clear()
  storage.invalidate()
  await manager.sync()
  expect(manager.list()).toEqual([])
})

/**
 * What becomes of one of the application's own plugins at a start, by what was there before: whether it
 * was saved and on, was ever registered, and was ever chosen by the person.
 */
test.each([
  // saved on, registered, chosen, starts on → on
  [undefined, false, false, true, true],
  [undefined, false, false, false, false],
  [undefined, true, false, true, false],
  [true, true, false, true, true],
  [true, true, false, false, false],
  [true, true, true, false, true],
  [false, true, false, true, false],
  [false, true, true, false, false],
])(
  'saved %s, registered %s, chosen %s, starts %s: %s',
  async (saved, registered, chosen, startsOn, on) => {
    // A saved bundle with `apiVersion: 0` can't be loaded, but whether it was on is still known
    // and has to lead to the same result. With nothing saved there is nothing to damage.
    for (const damaged of saved === undefined ? [false] : [false, true]) {
      // `beforeEach` runs once for each row, not for each round of this loop, so the second round
      // would otherwise find what the first one saved.
      service = pluginStorageInMemory()
      const id = 'zarvo.tasks'
      const old = bundleOf(id, damaged ? { apiVersion: 0 } : { version: '0.9.0' })
      if (saved !== undefined) service.installs.set(id, { bundle: old, enabled: saved })
      if (registered) service.values.set(`@zarvo/builtins ${id}`, true)
      if (chosen) service.values.set(`@zarvo/builtins chosen.${id}`, true)
      const manager = await open()
      // With saved on, not chosen and starting off, the new default wins and it goes off; had the
      // person chosen it, it would stay on. One that was registered but is no longer saved comes
      // back off, even if it starts on.
      await manager.registerBuiltin(bundleOf(id), { enabled: startsOn })
      expect(manager.info(id)).toMatchObject({
        core: true,
        enabled: on,
        manifest: { version: '1.0.0' },
      })
      expect(manager.unloadablePlugins()).toEqual([])

      // The next start with the same build has nothing to save.
      const asked = service.asked.length
      await manager.registerBuiltin(bundleOf(id), { enabled: startsOn })
      // Reads are left out of the comparison: a plugin that is on but starts off has its choice
      // looked up each time.
      expect(service.asked.slice(asked).filter(({ method }) => method !== 'get')).toEqual([])
      await expect(manager.remove(id)).rejects.toThrow('Core plugins ship with Zarvo')
    }
  },
)

test('a plugin of the application’s own that could not be registered is, after the next reading', async () => {
  const manager = await open()
  const load = vi.fn(async () => ({ default: bundleOf('zarvo.tasks') }))
  load.mockRejectedValue(new Error('Away'))
  const register = registrationOf(
    [
      { id: 'zarvo.search' },
      { id: 'zarvo.tasks', load },
      {
        id: 'zarvo.github',
        load: async () => ({ default: bundleOf('zarvo.github') }),
        startsOff: true,
      },
    ],
    manager,
    storage,
  )
  const states = () => manager.list().map(({ manifest, enabled }) => [manifest.id, enabled])
  // The failure reaches the caller, but only after the plugin behind the failed one has been
  // registered too.
  await expect(register()).rejects.toThrow('Away')
  expect(states()).toEqual([['zarvo.github', false]])
  load.mockResolvedValue({ default: bundleOf('zarvo.tasks') })
  // Two calls at once must end with one entry for the plugin, and leave the one that is already
  // there as it is.
  await Promise.all([register(), register()])
  expect(states()).toEqual([
    ['zarvo.github', false],
    ['zarvo.tasks', true],
  ])
  // Forgets the calls but keeps the resolved bundle, so a load that did happen would succeed and
  // be counted.
  load.mockClear()
  await register()
  expect(load).not.toHaveBeenCalled()
})
