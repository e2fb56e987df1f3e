/** Starts plugins and ends them, and keeps those that are on running. */
import { errorMessage } from '@zarvo/modules/errors'
import { REVOKED } from '../gate/asking.ts'
import type { CreatePluginRuntime, PluginRuntime } from '../runtime/types.ts'
import { endSession, type PluginEntry, type PluginSession } from './entry.ts'

const MOST_LOG_LINES = 50
const LOG_LINE = 1000
/** A plugin that stops once more often than this within the time stays off. */
const RESTARTS = 3
const RESTART_MEMORY = 300_000

const CANCELLED = 'Plugin activation cancelled.'

export interface RunsParts {
  createRuntime: CreatePluginRuntime
  isCore(id: string): boolean
  locale(): string
  /** Answers what a plugin asks for, or fails with a sentence for its author. */
  answer(
    entry: PluginEntry,
    session: PluginSession,
    method: string,
    args: unknown[],
  ): Promise<unknown>
  /** The run is over, and its views belong to nobody. */
  ended(session: PluginSession): void
  changed(): void
  /** For what may change hundreds of times in a second. */
  changedSoon(): void
}

export class PluginRuns {
  readonly #parts: RunsParts
  /** When each plugin stopped by itself lately. */
  readonly #stops = new Map<string, number[]>()
  #isStarted = false
  #isOver = false

  constructor(parts: RunsParts) {
    this.#parts = parts
  }

  /** From now on every plugin that is on runs; before, only those that somebody needs. */
  start(entries: Iterable<PluginEntry>): void {
    this.#isStarted = true
    this.startIdle(entries)
  }

  startIdle(entries: Iterable<PluginEntry>): void {
    if (!this.#isStarted || this.#isOver) return
    for (const entry of entries) {
      const { enabled, status, manifest } = entry
      if (enabled && status === 'idle' && manifest.main !== undefined) this.#begin(entry)
    }
  }

  /** Starts a plugin that is on, or joins the start that is under way. */
  activate(entry: PluginEntry): Promise<PluginRuntime> {
    if (entry.manifest.main === undefined) throw new Error('Theme-only plugins have no runtime.')
    return (entry.session ?? this.#begin(entry)).ready
  }

  /** Stops a plugin that nothing may start until its change is done. */
  async halt(entry: PluginEntry): Promise<void> {
    entry.enabled = false
    entry.status = 'disabled'
    await this.#stop(entry)
  }

  /** The change is done. */
  resume(entry: PluginEntry, enabled: boolean): void {
    entry.enabled = enabled
    entry.status = enabled ? 'idle' : 'disabled'
    this.#parts.changed()
  }

  log(entry: PluginEntry, message: string): void {
    const { isCore, changedSoon } = this.#parts
    entry.logs.push(isCore(entry.manifest.id) ? message : message.slice(0, LOG_LINE))
    entry.logs.splice(0, entry.logs.length - MOST_LOG_LINES)
    changedSoon()
  }

  /** Ends all of them, for good. */
  async close(entries: Iterable<PluginEntry>): Promise<void> {
    this.#isOver = true
    await Promise.all([...entries].map((entry) => this.#stop(entry)))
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
      askedAt: -Infinity,
      shown: [],
    }
    // The log says why it did not start, also when nobody waits for it.
    session.ready.catch(() => undefined)
    entry.session = session
    entry.status = 'activating'
    this.#parts.changed()
    return session
  }

  /** Everything that comes later asks first whether this run is still the plugin's present one. */
  async #run(entry: PluginEntry, session: PluginSession): Promise<PluginRuntime> {
    const { createRuntime, isCore, locale, answer, changed } = this.#parts
    const { id, network } = entry.manifest
    const isCurrent = () =>
      !this.#isOver && session.alive && entry.session === session && entry.enabled
    const checkCurrent = (sentence: string) => {
      if (!isCurrent()) throw new Error(sentence)
    }
    const crashed = (message: string) => {
      if (isCurrent()) this.#crash(entry, message)
    }
    try {
      checkCurrent(CANCELLED)
      const runtime = createRuntime(entry.bundle, {
        network: isCore(id) && network !== undefined,
        core: isCore(id),
        locale: locale(),
        request: async (method, args) => {
          checkCurrent(REVOKED)
          return answer(entry, session, method, args)
        },
        failed: crashed,
        log: (message) => isCurrent() && this.log(entry, message),
      })
      session.runtime = runtime
      await runtime.ready
      checkCurrent(CANCELLED)
      entry.status = 'active'
      changed()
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
  #crash(entry: PluginEntry, message: string): void {
    const { id } = entry.manifest
    const now = Date.now()
    const lately = (this.#stops.get(id) ?? []).filter((time) => now - time < RESTART_MEMORY)
    this.#stops.set(id, [...lately, now])
    void this.#stop(entry)
    entry.status = lately.length < RESTARTS ? 'idle' : 'error'
    this.log(entry, message)
    this.#parts.changed()
  }

  async #stop(entry: PluginEntry): Promise<void> {
    const { session } = entry
    entry.session = undefined
    entry.revision += 1
    if (!session) return
    this.#parts.ended(session)
    await endSession(session)
  }
}
