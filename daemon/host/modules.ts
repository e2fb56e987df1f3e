/**
 * The modules that run in the host, seen as one: what any of them answers, what runs in all of them,
 * and their common end. One that fails takes neither the host nor the others with it.
 */

import type { Log } from '@zarvo/basics/log'
import { Queue } from '@zarvo/basics/queue'
import { Refusal } from '@zarvo/basics/refusal'
import { hostPath } from '@zarvo/contracts/daemon/workspace-calls'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import type { ChannelMethods } from '../base/channel-method.ts'
import type {
  Activity,
  Call,
  FolderCall,
  HostModule,
  Listeners,
  Runtimes,
  StartModule,
} from '../base/host-module.ts'
import { forPerson, tellLog } from '../base/refusal.ts'
import { within } from '../base/within.ts'

/** How long all modules together may take to end, in milliseconds. */
const CLOSE_PATIENCE = 5000

type Handler = (call: Call | FolderCall) => unknown

export class Modules {
  readonly #running: HostModule[] = []
  /** What is not running yet. A damaged file or a full disk keeps a module here. */
  #missing: readonly StartModule[] = []
  /** Why the last of these could not be started. */
  #reason: Refusal | undefined
  #listeners: Listeners | undefined
  readonly #turns = new Queue()
  /** By the path of the request. */
  readonly #handlers = new Map<string, Handler>()
  readonly #log: Log
  readonly #logFolder: string

  constructor(log: Log, logFolder: string) {
    this.#log = log
    this.#logFolder = logFolder
  }

  /** Fails when two modules answer one request, since only one of them ever could. */
  async start(starts: readonly StartModule[], listeners: Listeners): Promise<void> {
    this.#listeners = listeners
    this.#missing = starts
    await this.#startMissing()
  }

  #startMissing(): Promise<void> {
    return this.#turns.run(async () => {
      const failed: StartModule[] = []
      for (const start of this.#missing) {
        const module = await this.#started(start)
        if (module) this.#add(module)
        else failed.push(start)
      }
      if (failed.length < this.#missing.length) this.#serveDevices()
      this.#missing = failed
    })
  }

  async #started(start: StartModule): Promise<HostModule | undefined> {
    try {
      return await start(this.#listeners as Listeners)
    } catch (failure) {
      // The rest of the service is worth having without it: what it would answer is refused.
      this.#reason = tellLog(forPerson(failure, this.#log), this.#logFolder)
      return undefined
    }
  }

  #add(module: HostModule): void {
    this.#running.push(module)
    for (const [method, handler] of Object.entries(module.handlers ?? {})) {
      const path = hostPath(method)
      if (this.#handlers.has(path)) throw new Error(`Two modules of the host answer "${method}".`)
      this.#handlers.set(path, handler as Handler)
    }
  }

  #serveDevices(): void {
    const offered = this.#running.flatMap(({ channel = {} }) => Object.entries(channel))
    const channel: ChannelMethods = Object.fromEntries(offered)
    if (Object.keys(channel).length < offered.length) {
      throw new Error('Two modules of the host answer the same to other devices.')
    }
    this.#tell((module) => module.serveDevices?.(channel))
  }

  /** What a module offers. When none does, those that are missing are tried once more. */
  async #offered<Offer>(find: () => Offer | undefined, refusal: string): Promise<Offer> {
    const present = find()
    if (present) return present
    await this.#startMissing()
    const offer = find()
    if (offer) return offer
    throw (this.#missing.length > 0 && this.#reason) || new Refusal(refusal)
  }

  handler(path: string): Promise<Handler> {
    return this.#offered(
      () => this.#handlers.get(path),
      'This version of the local Zarvo service does not offer that.',
    )
  }

  runtimes(): Promise<Runtimes> {
    return this.#offered(
      () => this.#running.find((module) => module.runtimes)?.runtimes,
      'This version of the local Zarvo service opens no folders or terminals.',
    )
  }

  get activity(): Omit<Activity, 'clients'> {
    const running = this.#running.map((module) => module.activity?.() ?? {})
    const sum = (key: 'terminals' | 'operations') =>
      running.reduce((total, { [key]: count = 0 }) => total + count, 0)
    return { terminals: sum('terminals'), operations: sum('operations') }
  }

  attached(client: string, target: WorkspaceTarget): void {
    this.#tell((module) => module.attached?.(client, target))
  }

  released(client: string, folderId?: string): void {
    this.#tell((module) => module.released?.(client, folderId))
  }

  #tell(hear: (module: HostModule) => void): void {
    for (const module of this.#running) {
      try {
        hear(module)
      } catch (failure) {
        this.#log.fault(failure)
      }
    }
  }

  /**
   * Ends them all side by side, those first that were started last. In turns, one that hangs would
   * leave no time to the others, and what they started would outlive the host.
   */
  async close(): Promise<void> {
    const ends = this.#running.toReversed().map(async (module) => {
      try {
        await module.close?.()
      } catch (failure) {
        this.#log.fault(failure)
      }
    })
    const ended = await within(
      CLOSE_PATIENCE,
      Promise.all(ends).then(() => undefined),
    )
    if (!ended) this.#log.note('the host ends before all of its modules have')
  }
}
