/**
 * The window's end of one running plugin. The plugin runs in a worker within a hidden frame that shares
 * no origin with the window. Whatever comes from there may be forged, so the window checks each field
 * and keeps the limits of plugins from elsewhere itself.
 */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { errorMessage } from '@zarvo/modules/errors'
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'
import type { PluginViewInstance } from '@zarvo/plugin-sdk/worker-api'
import type { PluginNews, ToWorker } from '../sandbox/messages.ts'
import { pluginHostUrl } from './host-url.ts'
import { createMessagePacer } from './pacer.ts'
import type { CreatePluginRuntime, PluginRuntime, PluginRuntimeOptions } from './types.ts'

/** How long a plugin from elsewhere may take to start, and for each command. */
const PATIENCE = 10_000
/**
 * One request more than this stops the plugin, while a command too many is merely refused.
 */
const MOST_REQUESTS = 64
const MOST_COMMANDS = 16
/**
 * The most characters kept of a log line or failure message from a plugin that is not core.
 */
const LINE = 1000
/** How long a plugin has to end in order. */
const FAREWELL = 250

/**
 * The open end of a promise that a message from the plugin settles. Without a timer it waits until
 * the answer or the stop.
 */
interface Waiting {
  resolve(value?: unknown): void
  reject(failure: Error): void
  timer?: ReturnType<typeof setTimeout>
}

/** `workerSource` gives the script that every worker begins with. */
export function pluginRuntimes(workerSource: () => Promise<string>): CreatePluginRuntime {
  return (bundle, options) => new SandboxedRuntime(bundle, options, workerSource)
}

class SandboxedRuntime implements PluginRuntime {
  readonly ready: Promise<void>
  readonly #options: PluginRuntimeOptions
  readonly #frame: HTMLIFrameElement
  readonly #channel = crypto.randomUUID()
  readonly #commands = new Map<number, Waiting>()
  readonly #searches = new Map<number, Waiting>()
  readonly #pacer: ReturnType<typeof createMessagePacer<JsonObject>> | undefined
  /**
   * Set inside the promise's executor, which runs at once in the constructor; the compiler cannot
   * see that.
   */
  #start!: Waiting
  #locale: string
  /**
   * Commands and searches draw from the same count, so an id stands in one of the two tables at
   * most.
   */
  #lastId = 0
  #requests = 0
  #isInitialized = false
  #isClosed = false
  /**
   * Does nothing until `dispose` puts its own resolve here, so a 'disposed' that comes too early
   * has no effect.
   */
  #ended = () => {}

  constructor(
    { manifest, files }: PluginBundle,
    options: PluginRuntimeOptions,
    workerSource: () => Promise<string>,
  ) {
    const code = manifest.main === undefined ? undefined : files[manifest.main]
    if (code === undefined) throw new Error('Theme-only plugins have no runtime.')
    this.#options = options
    this.#locale = options.locale

    this.ready = new Promise<void>((resolve, reject) => {
      this.#start = { resolve: () => resolve(), reject }
    })
    // A failure is told by `failed`, also when nobody waits here.
    this.ready.catch(() => undefined)
    // Core plugins have neither a start deadline nor a pacer; their messages are handled as they
    // arrive.
    if (!options.core) {
      this.#start.timer = this.#deadline('Plugin activation timed out.')
      this.#pacer = createMessagePacer({
        handle: (message) => this.#handle(message),
        overflow: () => this.#fail('Plugin exceeded its message budget.'),
      })
    }

    this.#frame = document.createElement('iframe')
    this.#frame.hidden = true
    this.#frame.title = `${manifest.name} runtime`
    // Scripts may run, but without 'allow-same-origin' the frame gets an opaque origin and cannot
    // reach into the window's document.
    this.#frame.setAttribute('sandbox', 'allow-scripts')
    this.#frame.src = pluginHostUrl(options.network ? manifest.id : undefined)
    const initialize = async () => {
      const source = await workerSource()
      // Fetching the source takes time, in which the runtime may have been stopped, or a second
      // load event may have initialized it already.
      if (this.#isClosed || this.#isInitialized) return
      this.#isInitialized = true
      const { core } = options
      // Read after the wait, so a locale that changed in the meantime is the one sent.
      const locale = this.#locale
      this.#post({
        kind: 'initialize',
        mode: 'worker',
        workerSource: source,
        code,
        manifest,
        locale,
        core,
      })
    }
    this.#frame.addEventListener('load', () => {
      initialize().catch((failure: unknown) => this.#fail(errorMessage(failure)))
    })
    // Listening starts before the frame is attached, since attaching it is what makes it load.
    addEventListener('message', this.#receive)
    document.body.append(this.#frame)
  }

  async invoke(command: string, argument?: unknown): Promise<void> {
    const { core } = this.#options
    // After a stop the limit is passed over, so that `#ask` can reject with the real reason.
    if (!core && this.#commands.size >= MOST_COMMANDS && !this.#isClosed) {
      throw new Error('Too many running plugin commands.')
    }
    const arg = argument === undefined ? {} : { arg: argument }
    await this.#ask(
      this.#commands,
      (id) => ({ kind: 'invoke', id, command, ...arg }),
      () => (core ? undefined : this.#deadline('Plugin command timed out; runtime stopped.')),
    )
  }

  /**
   * Has no deadline: a search without an answer stays open until the runtime stops.
   */
  mentions(type: string, query: string, workId: string): Promise<unknown> {
    return this.#ask(this.#searches, (id) => ({ kind: 'mentions', id, type, query, workId }))
  }

  send(view: string, message: unknown, instance: PluginViewInstance): void {
    this.#say({ kind: 'view', view, message, instance })
  }

  closeView(view: string, instance: PluginViewInstance): void {
    this.#say({ kind: 'view-close', view, instance })
  }

  tell(news: PluginNews, event: unknown): void {
    this.#say({ kind: `${news}-event`, event })
  }

  localeChange(locale: string): void {
    this.#locale = locale
    // Before initialization it is enough to keep the locale, since the first message carries it.
    if (this.#isInitialized) this.#say({ kind: 'locale', locale })
  }

  /**
   * Stops in a fixed order: close, reject all who wait, ask the plugin to end, give it up to 250
   * milliseconds, then terminate the worker and remove the frame. The listener stays until last
   * because it has to hear 'disposed'. These messages use `#post`, since `#say` is silent once
   * closed.
   */
  async dispose(): Promise<void> {
    if (this.#isClosed) return
    this.#isClosed = true
    this.#pacer?.dispose()
    const stopped = new Error('Plugin stopped.')
    // The start is among them for a plugin stopped before it was ready; if it is already settled,
    // the rejection changes nothing.
    for (const waiting of [this.#start, ...this.#commands.values(), ...this.#searches.values()]) {
      clearTimeout(waiting.timer)
      waiting.reject(stopped)
    }
    this.#commands.clear()
    this.#searches.clear()
    await new Promise<void>((resolve) => {
      this.#ended = resolve
      setTimeout(resolve, FAREWELL)
      this.#post({ kind: 'dispose' })
    })
    this.#post({ kind: 'terminate' })
    this.#frame.remove()
    removeEventListener('message', this.#receive)
  }

  /** Says something that waits for its answer; after a stop there is none. */
  #ask(
    table: Map<number, Waiting>,
    message: (id: number) => ToWorker,
    deadline: () => Waiting['timer'] = () => undefined,
  ): Promise<unknown> {
    // Whatever throws in here rejects the promise, also a message that cannot be cloned; it then
    // leaves no entry in the table. Registering after posting is early enough, because an answer
    // can only arrive in a later task.
    return new Promise((resolve, reject) => {
      if (this.#isClosed) throw new Error('Plugin stopped.')
      const id = ++this.#lastId
      this.#post(message(id))
      table.set(id, { resolve, reject, timer: deadline() })
    })
  }

  #deadline(sentence: string): Waiting['timer'] {
    return setTimeout(() => this.#fail(sentence), PATIENCE)
  }

  #say(message: ToWorker): void {
    if (!this.#isClosed) this.#post(message)
  }

  /** The frame's origin has no name, so the channel and the frame itself tell who is meant. */
  #post(message: JsonObject | ToWorker): void {
    // The channel comes last, so no field of the message can replace it. The target is '*' because
    // an opaque origin cannot be named. Once the frame is removed there is no window to post to,
    // and nothing happens.
    this.#frame.contentWindow?.postMessage({ ...message, channel: this.#channel }, '*')
  }

  readonly #receive = (event: MessageEvent): void => {
    // First, since to look at the data of somebody else's message costs as much as reading it.
    if (event.source !== this.#frame.contentWindow) return
    const message = fieldsOf(event.data)
    if (message.channel !== this.#channel) return
    // Comes before the check for closed and past the pacer, since by the time this answer arrives
    // the runtime is closed and the pacer takes nothing more.
    if (message.kind === 'disposed') this.#ended()
    else if (this.#isClosed) return
    else if (this.#pacer) this.#pacer.push(message)
    else this.#handle(message)
  }

  #handle(message: JsonObject): void {
    if (this.#isClosed) return
    if (message.kind === 'ready') {
      clearTimeout(this.#start.timer)
      this.#start.resolve()
    } else if (message.kind === 'fatal') {
      this.#fail(this.#line(message.message) || 'Plugin failed.')
    } else if (message.kind === 'log') {
      this.#options.log(this.#line(message.message))
    } else if (message.kind === 'result') {
      // Commands report only success or failure; a value sent along is thrown away.
      settle(this.#commands, { ...message, value: undefined })
    } else if (message.kind === 'mentions-result') {
      settle(this.#searches, message)
    } else if (message.kind === 'request') {
      void this.#answer(message)
    }
  }

  async #answer({ id, method, args }: JsonObject): Promise<void> {
    // A malformed request gets no answer, as there may be no usable id to answer to.
    if (!Number.isSafeInteger(id) || typeof method !== 'string' || !Array.isArray(args)) return
    // With 64 requests pending, the next one ends the plugin instead of being queued.
    if (!this.#options.core && this.#requests >= MOST_REQUESTS) {
      return this.#fail('Too many pending plugin requests.')
    }
    this.#requests += 1
    const response = { kind: 'response', id: id as number } as const
    try {
      const value = await this.#options.request(method, args)
      // Stands within the try, so a value that cannot be cloned is answered with an error as well.
      // If the plugin was stopped meanwhile, the answer is dropped.
      this.#say({ ...response, value })
    } catch (failure) {
      const error = failure instanceof Error ? failure.message : 'Plugin request failed.'
      this.#say({ ...response, error })
    } finally {
      this.#requests -= 1
    }
  }

  #line(text: unknown): string {
    const line = typeof text === 'string' ? text : ''
    return this.#options.core ? line : line.slice(0, LINE)
  }

  /** The plugin cannot go on. Who watches over it hears so at once, before anything else moves. */
  #fail(message: string): void {
    if (this.#isClosed) return
    // Before `dispose`, which would reject the start with 'Plugin stopped.'; the first rejection
    // counts, so whoever awaits `ready` learns the cause.
    this.#start.reject(new Error(message))
    this.#options.failed(message)
    void this.dispose()
  }
}

/**
 * Settles the entry with the message's id and removes it. An unknown id, or a second answer to the
 * same one, finds nothing and is ignored.
 */
function settle(table: Map<number, Waiting>, { id, value, error }: JsonObject): void {
  const waiting = table.get(id as number)
  if (!waiting) return
  clearTimeout(waiting.timer)
  table.delete(id as number)
  // Any `error` other than undefined is a failure; one that is not a string gets a general
  // sentence.
  if (error === undefined) waiting.resolve(value)
  else waiting.reject(new Error(typeof error === 'string' ? error : 'Plugin request failed.'))
}
