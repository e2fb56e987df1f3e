/** One plugin in its worker: it loads the plugin's script and carries messages both ways. */
import { fieldsOf } from '@zarvo/basics/json'
import type { Plugin } from '@zarvo/plugin-sdk/worker-api'
import type { FromWorker, PluginNews, ToWorker } from '../messages.ts'
import { AgentEvents } from './agent-events.ts'
import { type Behind, workerApi } from './api.ts'
import { Registrations } from './registrations.ts'
import { Requests } from './requests.ts'

/**
 * Longest log message, in UTF-16 units, for a plugin that is not core; a line of 1200 loses its
 * last 200.
 */
const LOG_LINE = 1000

/** The listeners that hear each kind of news. */
const HEARD_BY: Record<Exclude<PluginNews, 'agent' | 'calendar' | 'usage'>, string> = {
  task: 'tasks.onChange',
  record: 'records.onChange',
  bases: 'bases.onChange',
  meeting: 'meetings.onEvent',
  relation: 'relations.onChange',
  comment: 'comments.onChange',
  inbox: 'inbox.onChange',
}

/**
 * What the class needs of the worker around it, handed in so that it can also run without one.
 */
export interface Surroundings {
  post(message: FromWorker): void
  /** Ends the worker. */
  close(): void
  /**
   * The export is Partial because nothing has checked it yet; `#start` looks for `activate` before
   * calling it.
   */
  load(code: string): Promise<{ default?: Partial<Plugin> }>
}

export class PluginWorker {
  readonly #around: Surroundings
  readonly #requests: Requests
  readonly #agentEvents = new AgentEvents()
  readonly #registrations = new Registrations()
  /**
   * This map and the two below are shared with the API made in `#start`: the plugin's calls fill
   * them and incoming messages look them up. Listeners are kept by method name, with the view's id
   * after a space where there is one, as in `views.onMessage page`.
   */
  readonly #listeners: Behind['listeners'] = new Map()
  readonly #commands: Behind['commands'] = new Map()
  readonly #mentionSearches: Behind['mentionSearches'] = new Map()
  /**
   * Stays undefined when loading fails, so `#dispose` has to allow for that.
   */
  #plugin: Partial<Plugin> | undefined
  #locale = 'en-US'
  /**
   * Lifts the cut of log lines here, and the limit and timeouts of requests in `Requests`.
   */
  #isCore = false
  #isClosed = false

  constructor(around: Surroundings) {
    this.#around = around
    this.#requests = new Requests(around.post)
  }

  /** A line for the plugin's log, which its author reads. */
  readonly log = (...values: unknown[]): void => {
    const line = values.map(textOf).join(' ')
    this.#around.post({ kind: 'log', message: this.#isCore ? line : line.slice(0, LOG_LINE) })
  }

  /** What fails in a handler of the plugin's is its author's to read, and stops nothing else. */
  async receive(message: ToWorker): Promise<void> {
    try {
      // Awaited so that a later rejection also lands in the catch below; a bare return would let
      // it pass by.
      await this.#handle(message)
    } catch (failure) {
      this.log(failure)
    }
  }

  async #handle(message: ToWorker): Promise<void> {
    switch (message.kind) {
      case 'initialize':
        return this.#start(message)
      case 'response':
        return this.#requests.settle(message)
      case 'invoke':
        return this.#invoke(message)
      case 'mentions':
        return this.#searchMentions(message)
      case 'view':
        return this.#tell(`views.onMessage ${message.view}`, message.message, message.instance)
      case 'view-close':
        return this.#tell(`views.onClose ${message.view}`, message.instance)
      case 'locale':
        // A repeated locale is dropped, so listeners hear real changes only.
        if (!isTag(message.locale) || message.locale === this.#locale) return
        this.#locale = message.locale
        return this.#tell('locale.onChange', message.locale)
      case 'dispose':
        return this.#dispose()
      default:
        // The kinds left over are the news, whose names all end in `-event`.
        return this.#hear(message.kind, message.event)
    }
  }

  async #start({ code, manifest, locale, core }: Extract<ToWorker, { kind: 'initialize' }>) {
    this.#isCore = core === true
    if (isTag(locale)) this.#locale = locale
    const api = workerApi({
      manifest,
      registrations: this.#registrations,
      agentEvents: this.#agentEvents,
      listeners: this.#listeners,
      commands: this.#commands,
      mentionSearches: this.#mentionSearches,
      // Given as a function, so that a later `locale` message shows in what the API answers.
      locale: () => this.#locale,
      request: (method, args) => this.#requests.send(method, args, this.#isCore),
    })
    // Failures of loading and activating are caught here, as they must reach the window as `fatal`
    // and not as a line in the log.
    try {
      this.#plugin = (await this.#around.load(code)).default
      if (typeof this.#plugin?.activate !== 'function') {
        throw new Error('Export default { activate(context) } from the plugin entry.')
      }
      await this.#plugin.activate(api)
      // Looked for after `activate` has finished, so a plugin may register its commands after
      // awaiting something.
      const missing = manifest.contributes.commands.find(({ id }) => !this.#commands.has(id))
      if (missing) throw new Error(`Command was not registered: ${missing.id}`)
      this.#around.post({ kind: 'ready' })
    } catch (failure) {
      this.#around.post({ kind: 'fatal', message: textOf(failure) })
    }
  }

  async #invoke({ id, command, arg }: Extract<ToWorker, { kind: 'invoke' }>): Promise<void> {
    // The map keeps its commands after disposal, so the flag is what makes them unavailable.
    const handler = this.#isClosed ? undefined : this.#commands.get(command)
    try {
      if (!handler) throw new Error('Plugin command is unavailable.')
      await handler(arg)
      // What the handler returns is not passed on; the window learns only that the command is
      // done.
      this.#around.post({ kind: 'result', id })
    } catch (failure) {
      this.#around.post({ kind: 'result', id, error: textOf(failure) })
    }
  }

  async #searchMentions(message: Extract<ToWorker, { kind: 'mentions' }>): Promise<void> {
    const { id, type, query, workId } = message
    try {
      if (this.#isClosed) throw new Error('Plugin stopped.')
      const search = this.#mentionSearches.get(type)
      // Null says that no search exists for this type; a search that returns nothing gives an
      // empty list.
      const value = search ? ((await search(query, { workId })) ?? []) : null
      this.#around.post({ kind: 'mentions-result', id, value })
    } catch (failure) {
      this.#around.post({ kind: 'mentions-result', id, error: textOf(failure) })
    }
  }

  async #hear(kind: `${PluginNews}-event`, event: unknown): Promise<void> {
    const news = kind.slice(0, -'-event'.length) as PluginNews
    const { type } = fieldsOf(event)
    if (news === 'agent') {
      // Undefined means that there is nothing to tell, as with a piece whose event is not complete
      // yet.
      const whole = this.#agentEvents.receive(event)
      if (whole !== undefined) await this.#tell('agents.onActivity', whole)
    } else if (news === 'calendar') {
      await this.#tell(type === 'sync' ? 'calendarSync.onChange' : 'calendar.onChange', event)
    } else if (news === 'usage') {
      // Usage listeners are given the inner field, not the event around it.
      if (type === 'event') await this.#tell('usage.onEvent', fieldsOf(event).event)
      if (type === 'context') await this.#tell('usage.onContext', fieldsOf(event).context)
    } else if (Object.hasOwn(HEARD_BY, news)) {
      await this.#tell(HEARD_BY[news], event)
    }
  }

  async #tell(name: string, ...news: unknown[]): Promise<void> {
    // One after another, each awaited before the next is called. A name without listeners tells
    // nobody.
    for (const listener of this.#listeners.get(name) ?? []) await listener(...news)
  }

  async #dispose(): Promise<void> {
    // Set before anything is awaited, so commands that arrive during `deactivate` are refused.
    // Closing the requests next rejects those still pending, so `deactivate` cannot hang on an old
    // answer.
    this.#isClosed = true
    this.#requests.close()
    await this.#plugin?.deactivate?.()
    await this.#registrations.disposeAll()
    // Posted first, since the worker cannot tell anything once it has ended.
    this.#around.post({ kind: 'disposed' })
    this.#around.close()
  }
}

/**
 * Looks at type and length only: 64 units pass, 65 do not.
 */
const isTag = (value: unknown) => typeof value === 'string' && value.length <= 64

function textOf(value: unknown): string {
  if (value instanceof Error) return value.message
  if (typeof value !== 'object' || value === null) return String(value)
  try {
    // Stringify gives undefined when a `toJSON` does, and throws on a cycle or a BigInt; both
    // cases fall back to String.
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value)
  }
}
