/**
 * The one live connection to the host, and which of its contexts serve the opened folder and this
 * computer's environment. A connection that was lost is made again with all that was attached; when
 * another instance of the host runs by then, nothing is left to attach.
 *
 * Callers run everything here one at a time.
 */

import { Listeners } from '@zarvo/basics/listeners'
import {
  DaemonUpdateRequired,
  type PendingDaemonUpdate,
} from '@zarvo/contracts/daemon/execution-cause'
import type {
  AgentActivityEvent,
  FileChanges,
  WorkspaceTarget,
} from '@zarvo/contracts/daemon/workspace-events'
import { type AttachOptions, attachLocalHost } from './attach.ts'
import { type HostContext, HostConnection } from './host-connection.ts'
import type { HostDescriptor } from './host-request.ts'
import type { ServiceProgram } from './service-program.ts'

export type Slot = 'source' | 'environment'

export interface EndpointWish {
  /** Replaces this instance, which has an update pending. */
  restartInstanceId?: string
  /** The instance that should be running; none is started. */
  existingInstanceId?: string
  /** The folder that is being opened. */
  project?: string
}

export class HostLink {
  readonly program: ServiceProgram
  readonly options: AttachOptions
  readonly fileListeners = new Listeners<FileChanges>()
  readonly activityListeners = new Listeners<AgentActivityEvent>()
  /** An update of the service that waits for the person's review. */
  pendingUpdate: PendingDaemonUpdate | undefined
  connection: HostConnection | undefined

  /** The id of the folder whose context serves each purpose. */
  readonly #slots = new Map<Slot, string>()

  constructor(program: ServiceProgram, options: AttachOptions) {
    this.program = program
    this.options = options
  }

  slot(name: Slot): HostContext | undefined {
    const folder = this.#slots.get(name)
    return folder === undefined ? undefined : this.connection?.contexts.get(folder)
  }

  /** The live connection, made again when it was lost. None when there was none. */
  async live(wish: EndpointWish = {}): Promise<HostConnection | undefined> {
    const lost = this.connection
    if (!lost?.ended) return lost
    // Its old address may be another person's program by now. Where the host is, its lock tells; and
    // one that still runs is met again even if an update waits for it.
    const { instanceId } = lost.descriptor
    const descriptor = await this.#attachHost({ existingInstanceId: instanceId }).catch(() => null)
    if (descriptor?.instanceId !== instanceId) return this.endpoint(wish)
    const again = await this.#replace(this.#connectionTo(descriptor))
    await this.#attachAgain(lost, again)
    return again
  }

  /** Reaches the host, started or restarted as wished. */
  async endpoint(wish: EndpointWish): Promise<HostConnection> {
    const current = this.connection
    if (!wish.restartInstanceId && current && !current.ended) return current
    const descriptor = await this.#attachHost(wish)
    const same = current?.descriptor.instanceId === descriptor.instanceId
    if (current && !current.ended && same && current.descriptor.url === descriptor.url) {
      return current
    }
    if (!current?.ended || !same) return this.moveTo(descriptor)
    const next = await this.#replace(this.#connectionTo(descriptor))
    await this.#attachAgain(current, next)
    return next
  }

  async #attachHost({ project, ...wish }: EndpointWish): Promise<HostDescriptor> {
    try {
      return await attachLocalHost<'attach'>(this.program, this.options, wish)
    } catch (failure) {
      if (failure instanceof DaemonUpdateRequired) {
        this.pendingUpdate = { ...failure.update, ...(project !== undefined && { project }) }
      } else if (project !== undefined) {
        this.pendingUpdate = undefined
      }
      throw failure
    }
  }

  /** Puts an opened folder or the environment to its use, and tells everyone where it stands. */
  async adopt(
    slot: Slot,
    connection: HostConnection,
    target: WorkspaceTarget,
  ): Promise<HostContext> {
    const context = await connection.attach(target)
    this.#slots.set(slot, target.workspace.daemonFolderId)
    if (slot === 'source') this.pendingUpdate = undefined
    const { project } = target
    this.activityListeners.tell({ type: 'reset', project })
    for (const snapshot of context.activity.values()) this.activityListeners.tell(snapshot)
    this.fileListeners.tell({ project, files: null, tree: true })
    return context
  }

  /** Goes on with another host, in which nothing of the old one is attached. */
  async moveTo(descriptor: HostDescriptor): Promise<HostConnection> {
    this.#slots.clear()
    return this.#replace(this.#connectionTo(descriptor))
  }

  async close(): Promise<void> {
    const { connection } = this
    this.connection = undefined
    this.#slots.clear()
    this.fileListeners.clear()
    this.activityListeners.clear()
    await connection?.close()
  }

  #connectionTo(descriptor: HostDescriptor): HostConnection {
    const whileCurrent =
      <Event>(listeners: Listeners<Event>) =>
      (event: Event) => {
        if (this.connection === connection) listeners.tell(event)
      }
    const connection = new HostConnection(descriptor, this.options.parentOrigin, {
      filesChanged: whileCurrent(this.fileListeners),
      agentActivity: whileCurrent(this.activityListeners),
    })
    return connection
  }

  /** Connects first: if that fails, the old connection stays the current one. */
  async #replace(next: HostConnection): Promise<HostConnection> {
    try {
      await next.connect()
    } catch (failure) {
      void next.close()
      throw failure
    }
    const last = this.connection
    this.connection = next
    for (const { target } of last?.contexts.values() ?? []) {
      this.activityListeners.tell({ type: 'reset', project: target.project })
    }
    void last?.close()
    return next
  }

  /**
   * Only the opened folder has to come back; everything else is attached when it is needed. It comes
   * after the environment, whose terminals and agents go on when that folder is gone.
   */
  async #attachAgain(lost: HostConnection, next: HostConnection): Promise<void> {
    const slots = new Map(this.#slots)
    this.#slots.clear()
    for (const slot of ['environment', 'source'] as const) {
      const context = lost.contexts.get(slots.get(slot) ?? '')
      if (!context) continue
      const adopted = this.adopt(slot, next, context.target)
      if (slot === 'source') await adopted
      else await adopted.catch(() => undefined)
    }
    for (const [folder, { target }] of lost.contexts) {
      if (!next.contexts.has(folder)) await next.attach(target).catch(() => undefined)
    }
  }
}
