/**
 * The window's one owner of plugins: it installs them, keeps those that are on running, and applies the
 * theme that the person chose among theirs.
 */
import { plainCopy } from '@zarvo/basics/json'
import { Listeners } from '@zarvo/basics/listeners'
import { Queue } from '@zarvo/basics/queue'
import type { AgentThemes } from '@zarvo/contracts/daemon/agent-themes'
import { agentToolPrefix } from '@zarvo/contracts/daemon/agent-tools'
import { errorMessage } from '@zarvo/modules/errors'
import { isSameBundle, type PluginBundle, validateBundle } from '@zarvo/plugin-sdk/bundle'
import { pluginsShareTools } from '@zarvo/plugin-sdk/manifest/agent-contributions'
import { manifestIn } from '@zarvo/plugin-sdk/manifest/localization'
import { pluginUsesBuiltins, pluginUsesBundledAccess } from '@zarvo/plugin-sdk/manifest/manifest'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { pluginViewInstance, type ViewInstanceOptions } from '@zarvo/plugin-sdk/view-records'
import { DEFAULT_LOCALE } from '@zarvo/ui/messages'
import { type AskingPlugin, REVOKED } from '../gate/asking.ts'
import type { Gate } from '../gate/requests.ts'
import type { CreatePluginRuntime, PluginRuntime } from '../runtime/types.ts'
import {
  endSession,
  type PluginEntry,
  type PluginInfo,
  type PluginSession,
  viewOf,
} from './entry.ts'
import { answerCommandRequest } from './commands.ts'
import { pluginManagerMessages } from './messages.ts'
import type { PluginServices } from './services.ts'
import {
  type DaemonPluginStorage,
  type SavedInstall,
  storedPluginId,
  type UnloadablePlugin,
} from './storage.ts'
import { PluginThemes, type ThemeChoice } from './themes.ts'
import { type ConnectedView, PluginViews } from './views.ts'

const MOST_PLUGINS = 32
const MOST_LOG_LINES = 50
const LOG_LINE = 1000
/** Lines that come together are told together: a plugin may write hundreds in a second. */
const LOG_PAUSE = 100
/** A plugin that stops once more often than this within the time stays off. */
const RESTARTS = 3
const RESTART_MEMORY = 300_000

/** Whose values say which of the application's own plugins were registered before. */
export const BUILTINS = '@zarvo/builtins'
/** Kept once the person has turned one of the application's own plugins on or off themselves. */
const chosenKey = (id: string) => `chosen.${id}`

const CLOSED = 'Plugin manager closed.'
const CANCELLED = 'Plugin activation cancelled.'

export class PluginManager {
  readonly #storage: DaemonPluginStorage
  readonly #createRuntime: CreatePluginRuntime
  readonly #services: PluginServices
  readonly #core: Set<string>
  /** In the order in which they first came. */
  readonly #entries = new Map<string, PluginEntry>()
  readonly #unloadable = new Map<string, UnloadablePlugin>()
  readonly #views = new PluginViews()
  readonly #themes: PluginThemes
  readonly #gate: Gate
  readonly #listeners = new Listeners<void>()
  /** Whatever changes installs, one after another. */
  readonly #operations = new Queue()
  /** When each plugin stopped by itself lately. */
  readonly #stops = new Map<string, number[]>()
  #locale: string = DEFAULT_LOCALE
  #logTold: ReturnType<typeof setTimeout> | undefined
  #isStarted = false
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
    this.#createRuntime = createRuntime
    this.#services = services
    this.#core = new Set(core)
    this.#themes = new PluginThemes(storage, services.applyTheme, () =>
      [...this.#entries.values()].flatMap(({ enabled, manifest }) => (enabled ? manifest : [])),
    )
    this.#gate = {
      services,
      storage,
      views: this.#views,
      localized: (manifest) => this.#localized(manifest),
      changed: () => this.#changed(),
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
    this.#isStarted = true
    this.#startEnabled()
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
      if (entry) await this.#halt(entry)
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
      this.#checkPackage(bundle.manifest)
      await this.#storage.put({ bundle, enabled: false })
      const entry = this.#entries.get(id)
      if (entry) await this.#halt(entry)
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
      await this.#halt(entry)
      const event = enabled ? 'plugin_enabled' : 'plugin_disabled'
      this.#services.recordUsage(event, { plugin: this.usageId(id) })
      this.#resume(entry, enabled)
    })
  }

  reload(id: string): Promise<void> {
    return this.#serial(async () => {
      const entry = this.#entry(id)
      const { enabled } = entry
      await this.#halt(entry)
      this.#resume(entry, enabled)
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
          await this.#halt(entry)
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
    if (entry.manifest.main === undefined) throw new Error('Theme-only plugins have no runtime.')
    return (entry.session ?? this.#begin(entry)).ready
  }

  /** Runs a command, until its handler has ended. */
  async execute(id: string, command: string, argument?: unknown): Promise<void> {
    const entry = this.#entry(id)
    if (!entry.manifest.contributes.commands.some((declared) => declared.id === command)) {
      throw new Error('Unknown plugin command.')
    }
    try {
      await (await this.activate(id)).invoke(command, argument)
    } catch (failure) {
      this.#log(entry, errorMessage(failure) || 'Command failed.')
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
    clearTimeout(this.#logTold)
    this.#changed()
    this.#listeners.clear()
    await Promise.all([...this.#entries.values()].map((entry) => this.#stop(entry)))
  }

  get #texts() {
    return pluginManagerMessages(this.#locale)
  }

  #localized(manifest: PluginManifest): PluginManifest {
    return manifestIn(this.#locale, manifest)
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
    const { id: pluginId, contributes } = this.#localized(manifest)
    const { views, activities, settings } = contributes
    const view = views.find((declared) => declared.id === viewId)
    const title = view?.title ?? ''
    const activityId = activities?.find((activity) => activity.view === viewId)?.id
    const settingsId = settings?.find((page) => page.view === viewId)?.id
    if (instance && (activityId ?? settingsId) !== undefined) {
      throw new Error('Only docked plugin views open keyed instances.')
    }
    const { openView, openDialog } = this.#services
    if (view?.presentation === 'dialog') {
      if (!openDialog) throw new Error('Plugin dialogs are unavailable.')
      await openDialog(pluginId, viewId, instance ?? { key: viewId, title, state: null })
      return
    }
    if (!openView) throw new Error(this.#texts.viewUnavailable)
    await openView({ pluginId, viewId, title, activityId, settingsId, instance })
  }

  #infoOf({ manifest, enabled, status, revision, logs, session }: PluginEntry): PluginInfo {
    return {
      manifest: this.#localized(manifest),
      core: this.#core.has(manifest.id),
      enabled,
      status,
      revision,
      logs: [...logs],
      docks: plainCopy(Object.fromEntries(session?.docks ?? [])),
      sections: plainCopy(Object.fromEntries(session?.sections ?? [])),
      badges: Object.fromEntries(session?.badges ?? []),
    }
  }

  #serial<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.#operations.run(() => {
      if (this.#isDisposed) throw new Error(CLOSED)
      return work()
    })
  }

  /** Every change ends here. */
  #changed(): void {
    this.#startEnabled()
    this.#themes.update(this.#isDisposed)
    this.#listeners.tell()
  }

  #startEnabled(): void {
    if (!this.#isStarted || this.#isDisposed) return
    for (const entry of this.#entries.values()) {
      const { enabled, status, manifest } = entry
      if (enabled && status === 'idle' && manifest.main !== undefined) this.#begin(entry)
    }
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
    await this.#halt(entry)
    this.#entries.delete(id)
  }

  /** Whether a package from elsewhere may come in. */
  #checkPackage(manifest: PluginManifest): void {
    const { id, name } = manifest
    const texts = this.#texts
    const isNew = !this.#entries.has(id) && !this.#unloadable.has(id)
    if (isNew && this.#entries.size + this.#unloadable.size >= MOST_PLUGINS) {
      throw new Error(texts.profileLimit)
    }
    if (this.#core.has(id)) throw new Error(texts.coreReplace(name))
    if (pluginUsesBuiltins(manifest)) throw new Error(texts.builtins)
    if (pluginUsesBundledAccess(manifest)) throw new Error(texts.bundledAccess)
    const other = [...this.#entries.values()].find((entry) =>
      pluginsShareTools(entry.manifest, manifest),
    )
    if (other) throw new Error(texts.toolPrefix(name, agentToolPrefix(id), other.manifest.name))
  }

  #begin(entry: PluginEntry): PluginSession {
    const session: PluginSession = {
      alive: true,
      // On the next turn, when the session is the entry's.
      ready: Promise.resolve().then(() => this.#run(entry, session)),
      brokers: new Map(),
      viewResources: new Set(),
      docks: new Map(),
      sections: new Map(),
      badges: new Map(),
    }
    // The log says why it did not start, also when nobody waits for it.
    session.ready.catch(() => undefined)
    entry.session = session
    entry.status = 'activating'
    this.#changed()
    return session
  }

  /** Everything that comes later asks first whether this run is still the plugin's present one. */
  async #run(entry: PluginEntry, session: PluginSession): Promise<PluginRuntime> {
    const isCurrent = () =>
      !this.#isDisposed && session.alive && entry.session === session && entry.enabled
    const checkCurrent = (sentence: string) => {
      if (!isCurrent()) throw new Error(sentence)
    }
    const crashed = (message: string) => {
      if (isCurrent()) void this.#crash(entry, message)
    }
    try {
      checkCurrent(CANCELLED)
      const { id } = entry.manifest
      const runtime = this.#createRuntime(entry.bundle, {
        network: this.#core.has(id) && entry.manifest.network !== undefined,
        core: this.#core.has(id),
        locale: this.#locale,
        request: async (method, args) => {
          // The window shows before any plugin runs.
          const { answerRequest } = await import('../gate/requests.ts')
          checkCurrent(REVOKED)
          return answerRequest(this.#gate, this.#asking(entry, session), method, args)
        },
        failed: crashed,
        log: (message) => isCurrent() && this.#log(entry, message),
      })
      session.runtime = runtime
      await runtime.ready
      checkCurrent(CANCELLED)
      entry.status = 'active'
      this.#changed()
      return runtime
    } catch (failure) {
      crashed(errorMessage(failure) || 'Plugin activation failed.')
      throw failure
    }
  }

  /**
   * The plugin stopped by itself. What follows is decided at once, before anybody hears of the stop: who
   * waits for the rest of it to end must not start a plugin again that is to stay off.
   */
  #crash(entry: PluginEntry, message: string): Promise<void> {
    const { id } = entry.manifest
    const now = Date.now()
    const lately = (this.#stops.get(id) ?? []).filter((time) => now - time < RESTART_MEMORY)
    this.#stops.set(id, [...lately, now])
    const stopped = this.#stop(entry)
    entry.status = lately.length < RESTARTS ? 'idle' : 'error'
    this.#log(entry, message)
    this.#changed()
    return stopped
  }

  #log(entry: PluginEntry, message: string): void {
    entry.logs.push(this.#core.has(entry.manifest.id) ? message : message.slice(0, LOG_LINE))
    entry.logs.splice(0, entry.logs.length - MOST_LOG_LINES)
    this.#logTold ??= setTimeout(() => {
      this.#logTold = undefined
      this.#changed()
    }, LOG_PAUSE)
  }

  /** Stops a plugin that nothing may start until its change is done. */
  async #halt(entry: PluginEntry): Promise<void> {
    entry.enabled = false
    entry.status = 'disabled'
    await this.#stop(entry)
  }

  #resume(entry: PluginEntry, enabled: boolean): void {
    entry.enabled = enabled
    entry.status = enabled ? 'idle' : 'disabled'
    this.#changed()
  }

  async #stop(entry: PluginEntry): Promise<void> {
    const { session } = entry
    entry.session = undefined
    entry.revision += 1
    if (!session) return
    this.#views.drop(session)
    await endSession(session)
  }
}
