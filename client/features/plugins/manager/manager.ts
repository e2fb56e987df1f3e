/**
 * The window's one owner of plugins: it installs them, keeps those that are on running, and applies the
 * theme that the person chose among theirs.
 */
import { plainCopy } from '@zarvo/basics/json'
import { Listeners } from '@zarvo/basics/listeners'
import { Queue } from '@zarvo/basics/queue'
import type { AgentThemes } from '@zarvo/contracts/daemon/agent-themes'
import { errorMessage } from '@zarvo/modules/errors'
import { isSameBundle, type PluginBundle, validateBundle } from '@zarvo/plugin-sdk/bundle'
import { manifestIn } from '@zarvo/plugin-sdk/manifest/localization'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { pluginViewInstance, type ViewInstanceOptions } from '@zarvo/plugin-sdk/view-records'
import { DEFAULT_LOCALE } from '@zarvo/ui/messages'
import { type AskingPlugin, REVOKED } from '../gate/asking.ts'
import type { Gate } from '../gate/requests.ts'
import type { CreatePluginRuntime, PluginRuntime } from '../runtime/types.ts'
import { checkPackage, MOST_PLUGINS } from './check-package.ts'
import { answerCommandRequest } from './commands.ts'
import {
  type PluginEntry,
  type PluginInfo,
  pluginInfo,
  type PluginSession,
  viewOf,
} from './entry.ts'
import { pluginManagerMessages } from './messages.ts'
import { presentView } from './present-view.ts'
import { PluginRuns } from './runs.ts'
import type { PluginServices } from './services.ts'
import {
  type DaemonPluginStorage,
  type SavedInstall,
  storedPluginId,
  type UnloadablePlugin,
} from './storage.ts'
import { PluginThemes, type ThemeChoice } from './themes.ts'
import { type ConnectedView, PluginViews } from './views.ts'

/** What a plugin may change hundreds of times in a second is told together. */
const PAUSE = 100

/** Whose values say which of the application's own plugins were registered before. */
export const BUILTINS = '@zarvo/builtins'
/** Kept once the person has turned one of the application's own plugins on or off themselves. */
const chosenKey = (id: string) => `chosen.${id}`

const CLOSED = 'Plugin manager closed.'

export class PluginManager {
  readonly #storage: DaemonPluginStorage
  readonly #services: PluginServices
  readonly #core: Set<string>
  /** In the order in which they first came. */
  readonly #entries = new Map<string, PluginEntry>()
  readonly #unloadable = new Map<string, UnloadablePlugin>()
  readonly #views = new PluginViews()
  readonly #themes: PluginThemes
  readonly #runs: PluginRuns
  readonly #gate: Gate
  readonly #listeners = new Listeners<void>()
  /** Whatever changes installs, one after another. */
  readonly #operations = new Queue()
  #locale: string = DEFAULT_LOCALE
  /** Manifests as people read them. All who ask share them, so that to ask costs nothing. */
  #localizedManifests = new WeakMap<PluginManifest, PluginManifest>()
  #toTell: ReturnType<typeof setTimeout> | undefined
  #isDisposed = false

  /**
   * `core` are the ids of all the plugins that ship with the application, also of those that have not
   * been registered: whatever is stored, no package can ever take one of them.
   */
  constructor(
    storage: DaemonPluginStorage,
    createRuntime: CreatePluginRuntime,
    services: PluginServices,
    core: readonly string[] = [],
  ) {
    this.#storage = storage
    this.#services = services
    this.#core = new Set(core)
    this.#themes = new PluginThemes(storage, services.applyTheme, () =>
      [...this.#entries.values()].flatMap(({ enabled, manifest }) => (enabled ? manifest : [])),
    )
    this.#runs = new PluginRuns({
      createRuntime,
      isCore: (id) => this.#core.has(id),
      locale: () => this.#locale,
      answer: async (entry, session, method, args) => {
        // The window shows before any plugin runs.
        const { answerRequest } = await import('../gate/requests.ts')
        if (!session.alive) throw new Error(REVOKED)
        return answerRequest(this.#gate, this.#asking(entry, session), method, args)
      },
      ended: (session) => this.#views.drop(session),
      changed: () => this.#changed(),
      changedSoon: () => this.#changedSoon(),
    })
    this.#gate = {
      services,
      storage,
      views: this.#views,
      localized: (manifest) => this.#localized(manifest),
      changed: () => this.#changedSoon(),
      present: (entry, viewId, instance) => this.#present(entry, viewId, instance),
      commandRequest: (method, args) =>
        answerCommandRequest(this, services.coreCommands, method, args),
    }
  }

  /** Calls back at once after every change. */
  readonly subscribe = this.#listeners.add

  list(): PluginInfo[] {
    return [...this.#entries.values()].map((entry) => this.#infoOf(entry))
  }

  info(id: string): PluginInfo | undefined {
    const entry = this.#entries.get(id)
    return entry && this.#infoOf(entry)
  }

  unloadablePlugins(): UnloadablePlugin[] {
    return plainCopy([...this.#unloadable.values()])
  }

  /** Reads what was saved. Nothing runs before `start`. */
  initialize(): Promise<void> {
    return this.#serial(async () => {
      const installs = await this.#storage.list()
      for (const install of installs) this.#record(install)
      if (installs.length > MOST_PLUGINS) this.#services.notify(this.#texts.tooManyInstalled)
      await this.#themes.read()
      this.#changed()
    })
  }

  /** From now on every plugin that is on runs. */
  start(): void {
    this.#runs.start(this.#entries.values())
  }

  /** Puts a plugin of the application's own in the place of whatever was saved of it. */
  registerBuiltin(given: PluginBundle, { enabled: startsOn = true } = {}): Promise<void> {
    return this.#serial(async () => {
      const bundle = validateBundle(given)
      const { id } = bundle.manifest
      this.#core.add(id)
      const entry = this.#entries.get(id)
      const before = entry ?? this.#unloadable.get(id)
      // One that is on only because it once came switched on goes off with the new default.
      const wasChosen = async () => (await this.#storage.get(BUILTINS, chosenKey(id))) === true
      const isUnchosen = !startsOn && before?.enabled === true && !(await wasChosen())
      if (entry && !isUnchosen && isSameBundle(entry.bundle, bundle)) return

      // Registered before and not saved any more: an earlier build deleted it, and it comes back off.
      const isNew = async () => (await this.#storage.get(BUILTINS, id)) !== true
      const enabled = !isUnchosen && (before ? before.enabled : startsOn && (await isNew()))
      if (entry) await this.#runs.halt(entry)
      await this.#storage.put({ bundle, enabled })
      await this.#storage.set(BUILTINS, id, true)
      this.#record({ bundle, enabled })
      this.#changed()
    })
  }

  /** Installs a plugin from elsewhere, or another version of it. It is off until the person turns it on. */
  install(given: unknown): Promise<void> {
    return this.#serial(async () => {
      const bundle = validateBundle(given)
      const { id } = bundle.manifest
      const installed = {
        ids: [...this.#entries.keys(), ...this.#unloadable.keys()],
        manifests: [...this.#entries.values()].map(({ manifest }) => manifest),
        isCore: (pluginId: string) => this.#core.has(pluginId),
      }
      checkPackage(bundle.manifest, installed, this.#texts)
      await this.#storage.put({ bundle, enabled: false })
      const entry = this.#entries.get(id)
      if (entry) await this.#runs.halt(entry)
      this.#record({ bundle, enabled: false })
      this.#changed()
      this.#services.recordUsage('plugin_installed', { plugin: this.usageId(id) })
    })
  }

  /** Turning a plugin on that is on already starts it again. */
  setEnabled(id: string, enabled: boolean): Promise<void> {
    return this.#serial(async () => {
      const entry = this.#entry(id)
      await this.#storage.put({ bundle: entry.bundle, enabled })
      if (this.#core.has(id)) await this.#storage.set(BUILTINS, chosenKey(id), true)
      await this.#runs.halt(entry)
      const event = enabled ? 'plugin_enabled' : 'plugin_disabled'
      this.#services.recordUsage(event, { plugin: this.usageId(id) })
      this.#runs.resume(entry, enabled)
    })
  }

  reload(id: string): Promise<void> {
    return this.#serial(async () => {
      const entry = this.#entry(id)
      const { enabled } = entry
      await this.#runs.halt(entry)
      this.#runs.resume(entry, enabled)
    })
  }

  remove(id: string): Promise<void> {
    return this.#serial(async () => {
      if (this.#core.has(id)) throw new Error(this.#texts.coreRemove)
      if (!this.#unloadable.has(id)) this.#entry(id)
      await this.#storage.remove(id)
      await this.#forget(id)
      this.#changed()
    })
  }

  /** Takes over what another client saved. */
  sync(): Promise<void> {
    return this.#serial(async () => {
      const installs = await this.#storage.list()
      const saved = new Set(installs.map(storedPluginId))
      for (const id of [...this.#entries.keys(), ...this.#unloadable.keys()]) {
        if (!saved.has(id)) await this.#forget(id)
      }
      for (const install of installs) {
        const entry = this.#entries.get(storedPluginId(install))
        if (entry && 'bundle' in install) {
          const { enabled, bundle } = install
          if (entry.enabled === enabled && isSameBundle(entry.bundle, bundle)) continue
          await this.#runs.halt(entry)
        } else if (entry) {
          await this.#forget(entry.manifest.id)
        }
        this.#record(install)
      }
      await this.#themes.read()
      this.#changed()
    })
  }

  /** Starts a plugin that is on, or joins the start that is under way. */
  async activate(id: string): Promise<PluginRuntime> {
    if (this.#isDisposed) throw new Error(CLOSED)
    const entry = this.#entry(id)
    if (!entry.enabled) throw new Error(this.#texts.enableFirst)
    return this.#runs.activate(entry)
  }

  /** Runs a command, until its handler has ended. */
  async execute(id: string, command: string, argument?: unknown): Promise<void> {
    const entry = this.#entry(id)
    if (!entry.manifest.contributes.commands.some((declared) => declared.id === command)) {
      throw new Error('Unknown plugin command.')
    }
    try {
      const runtime = await this.activate(id)
      if (entry.session) entry.session.askedAt = performance.now()
      await runtime.invoke(command, argument)
    } catch (failure) {
      this.#runs.log(entry, errorMessage(failure) || 'Command failed.')
      throw failure
    }
  }

  /** Shows a view where it belongs. One that opens in tabs may be given an instance of its own. */
  async openView(id: string, viewId: string, given?: unknown): Promise<void> {
    const entry = this.#entry(id)
    viewOf(entry, viewId)
    const instance = given === undefined ? undefined : pluginViewInstance(given, this.#core.has(id))
    const runtime = await this.activate(id)
    if (!entry.enabled || entry.session?.runtime !== runtime) throw new Error(REVOKED)
    await this.#present(entry, viewId, instance)
  }

  /** The page of a view whose plugin runs. */
  viewHtml(id: string, viewId: string): string {
    const { entry, view } = this.#runningView(id, viewId)
    return entry.bundle.files[view.html] ?? ''
  }

  /** Joins a view that stands in the window to its plugin. `context` says what it was opened for. */
  connectView(
    id: string,
    viewId: string,
    context: unknown,
    deliver: (message: unknown) => void,
  ): ConnectedView {
    const { entry, session, view } = this.#runningView(id, viewId)
    return this.#views.connect(this.#asking(entry, session), view, context, deliver)
  }

  /** Revokes something outside of a view's frame as soon as its plugin stops. Answers how to forget it. */
  trackViewResource(id: string, viewId: string, revoke: () => void): () => void {
    const { viewResources } = this.#runningView(id, viewId).session
    viewResources.add(revoke)
    return () => void viewResources.delete(revoke)
  }

  themes(): ThemeChoice[] {
    return this.#themes.list((manifest) => this.#localized(manifest))
  }

  /** The theme that shows. */
  themeId(): string {
    return this.#themes.id
  }

  selectTheme(id: string): Promise<void> {
    return this.#serial(async () => {
      if (!this.#themes.has(id)) throw new Error(this.#texts.enableForTheme)
      await this.#themes.choose(id)
      this.#changed()
      const color_scheme = this.#themes.colorScheme
      this.#services.recordUsage('theme_changed', { color_scheme })
    })
  }

  agentThemes(): AgentThemes | undefined {
    return this.#themes.forAgents()
  }

  readonly setLocale = (locale: string): void => {
    if (locale === this.#locale) return
    this.#locale = locale
    this.#localizedManifests = new WeakMap()
    for (const { session } of this.#entries.values()) session?.runtime?.localeChange(locale)
    this.#changed()
  }

  /** Whether anything that ships with the application reports usage. */
  observesUsage(): boolean {
    return [...this.#entries.values()].some(
      ({ enabled, manifest }) =>
        enabled && this.#core.has(manifest.id) && manifest.permissions.includes('usage'),
    )
  }

  /** Usage never names what a person installed from elsewhere. */
  usageId(id: string): string {
    return this.#core.has(id) ? id : 'third-party'
  }

  async dispose(): Promise<void> {
    this.#isDisposed = true
    clearTimeout(this.#toTell)
    const ended = this.#runs.close(this.#entries.values())
    this.#changed()
    this.#listeners.clear()
    await ended
  }

  get #texts() {
    return pluginManagerMessages(this.#locale)
  }

  #localized(manifest: PluginManifest): PluginManifest {
    const known = this.#localizedManifests.get(manifest)
    if (known) return known
    const localized = frozen(manifestIn(this.#locale, manifest))
    this.#localizedManifests.set(manifest, localized)
    return localized
  }

  #entry(id: string): PluginEntry {
    const entry = this.#entries.get(id)
    if (!entry) throw new Error(this.#texts.notInstalled)
    return entry
  }

  #asking(entry: PluginEntry, session: PluginSession): AskingPlugin {
    return { entry, session, isCore: this.#core.has(entry.manifest.id) }
  }

  #runningView(id: string, viewId: string) {
    const entry = this.#entry(id)
    const { enabled, status, session, manifest } = entry
    const view = manifest.contributes.views.find((declared) => declared.id === viewId)
    if (!enabled || status !== 'active' || !session || !view) {
      throw new Error(this.#texts.viewUnavailable)
    }
    return { entry, session, view }
  }

  async #present(
    { manifest }: PluginEntry,
    viewId: string,
    instance?: ViewInstanceOptions,
  ): Promise<void> {
    const around = { services: this.#services, texts: this.#texts }
    await presentView(around, this.#localized(manifest), viewId, instance)
  }

  #infoOf(entry: PluginEntry): PluginInfo {
    const { id } = entry.manifest
    return pluginInfo(entry, this.#localized(entry.manifest), this.#core.has(id))
  }

  #serial<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.#operations.run(() => {
      if (this.#isDisposed) throw new Error(CLOSED)
      return work()
    })
  }

  /** Every change ends here. */
  #changed(): void {
    this.#runs.startIdle(this.#entries.values())
    this.#themes.update(this.#isDisposed)
    this.#listeners.tell()
  }

  #changedSoon(): void {
    this.#toTell ??= setTimeout(() => {
      this.#toTell = undefined
      this.#changed()
    }, PAUSE)
  }

  /** Takes a saved install over. Whatever ran under its name has been stopped before. */
  #record(install: SavedInstall): void {
    if (!('bundle' in install)) return void this.#unloadable.set(install.id, install)
    const { bundle, enabled } = install
    const { manifest } = bundle
    this.#unloadable.delete(manifest.id)
    const replaced = this.#entries.get(manifest.id)
    this.#entries.set(manifest.id, {
      bundle,
      manifest,
      enabled,
      status: enabled ? 'idle' : 'disabled',
      revision: replaced ? replaced.revision + 1 : 0,
      logs: [],
      session: undefined,
    })
  }

  async #forget(id: string): Promise<void> {
    this.#unloadable.delete(id)
    const entry = this.#entries.get(id)
    if (!entry) return
    await this.#runs.halt(entry)
    this.#entries.delete(id)
  }
}

function frozen<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null) Object.values(value).forEach(frozen)
  return Object.freeze(value)
}
