/**
 * One client's attachment to the host: the stream on which it hears what happens, and the folders
 * that it has attached. A connection whose stream ended stays ended; its owner makes a new one and
 * attaches the same folders again.
 */

import { randomUUID } from 'node:crypto'
import { jsonObject } from '@zarvo/basics/json'
import { tell } from '@zarvo/basics/listeners'
import { AGENT_WRITE_LIMITS } from '@zarvo/contracts/daemon/agent-write'
import { assertFolderSession, isDaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { TerminalEvent, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import { hostPath } from '@zarvo/contracts/daemon/workspace-calls'
import type {
  AgentActivityEvent,
  FileChanges,
  WorkspaceTarget,
} from '@zarvo/contracts/daemon/workspace-events'
import { type HostDescriptor, hostRequest } from './host-request.ts'
import { type HostEvent, openHostStream } from './host-stream.ts'

/** An attached folder, or the environment, with the last activity of the agents of each Desk. */
export interface HostContext {
  target: WorkspaceTarget
  activity: Map<string, AgentActivityEvent>
  /** Whether the host has attached it: its events may come before. */
  isAttached: boolean
}

export interface TerminalListener {
  context: HostContext
  request: TerminalSubscription
  receive(event: TerminalEvent): void
}

export interface HostEvents {
  filesChanged(changes: FileChanges): void
  agentActivity(event: AgentActivityEvent): void
}

const READY_TIMEOUT = 10_000
const REQUEST_TIMEOUT = 120_000
/** What a leaving client waits for the host. */
const FAREWELL_TIMEOUT = 2000

const LOST = 'Local host disconnected. Reconnecting to the workspace…'

export class HostConnection {
  readonly id = randomUUID()
  readonly descriptor: HostDescriptor
  /** By the id of their folder. */
  readonly contexts = new Map<string, HostContext>()
  /** By the id of their subscription. */
  readonly listeners = new Map<string, TerminalListener>()
  ended = false

  readonly #parentOrigin: string
  readonly #events: HostEvents
  readonly #stream = new AbortController()
  #following: Promise<unknown> | undefined

  constructor(descriptor: HostDescriptor, parentOrigin: string, events: HostEvents) {
    this.descriptor = descriptor
    this.#parentOrigin = parentOrigin
    this.#events = events
  }

  /** Opens the stream; resolves when the host is ready for this client. */
  async connect(): Promise<void> {
    const body = { clientId: this.id, parentOrigin: this.#parentOrigin }
    const events = await openHostStream(this.descriptor, body, this.#stream.signal)
    await new Promise<void>((resolve, reject) => {
      const late = setTimeout(() => {
        reject(new ExecutionFailure('Host attachment timed out.', 'timeout'))
        this.#stream.abort()
      }, READY_TIMEOUT)
      const ready = () => {
        clearTimeout(late)
        resolve()
      }
      this.#following = this.#follow(events, ready).catch((failure: unknown) => {
        clearTimeout(late)
        reject(failure)
      })
    })
  }

  /** Attaches a folder or the environment. One that is attached under the same session stays. */
  async attach(target: WorkspaceTarget): Promise<HostContext> {
    const key = target.workspace.daemonFolderId
    const present = this.contexts.get(key)
    if (present?.target.workspace.generation === target.workspace.generation) return present
    if (present) this.#drop(present)
    const context: HostContext = { target, activity: new Map(), isAttached: false }
    this.contexts.set(key, context)
    try {
      await hostRequest(this.descriptor, '/attach', { clientId: this.id, ...target })
      if (!target.environment) {
        const session = await this.request('session', undefined, context)
        assertFolderSession(target.workspace, jsonObject(session) && session.workspace)
      }
      context.isAttached = true
      return context
    } catch (failure) {
      await this.release(context)
      throw failure
    }
  }

  /** The context of this very session, if it can be used at once. */
  attached(session: unknown): HostContext | undefined {
    if (this.ended || !isDaemonFolderSession(session)) return
    const context = this.contexts.get(session.daemonFolderId)
    const isSame = context?.target.workspace.generation === session.generation
    return isSame && context.isAttached ? context : undefined
  }

  async release(context: HostContext): Promise<void> {
    if (!this.#drop(context) || this.ended) return
    await this.#farewell('/release', { workspace: context.target.workspace })
  }

  async request(
    method: string,
    argument: unknown,
    context: HostContext,
    workspace: unknown = context.target.workspace,
  ): Promise<unknown> {
    if (this.ended || this.#stream.signal.aborted || !this.#holds(context)) {
      throw new ExecutionFailure(
        'Local host disconnected. Reopen the project to reconnect.',
        'endpoint-unreachable',
      )
    }
    const before = context.target.workspace
    const answer = await hostRequest(
      this.descriptor,
      hostPath(method),
      { clientId: this.id, workspace, argument },
      timeoutOf(method, argument),
    )
    if (
      method === 'switchBranch' &&
      jsonObject(answer) &&
      isDaemonFolderSession(answer.workspace)
    ) {
      const isLast = context.target.workspace === before || (await this.#isLive(context, answer))
      if (isLast) context.target = { ...context.target, workspace: answer.workspace }
    }
    return answer
  }

  /**
   * Answers and events come on different connections: when the host told of another session while
   * it answered with this one, only the host knows which of them came last.
   */
  async #isLive(context: HostContext, { workspace }: { workspace?: unknown }): Promise<boolean> {
    return this.request('session', undefined, context, workspace).then(
      () => true,
      () => false,
    )
  }

  /** Ends the stream to a host that is gone, before the stream itself has told so. */
  async lose(): Promise<void> {
    this.#stream.abort()
    await this.#following
  }

  /** Tells the host that this client leaves, and ends the stream. A lost host is told nothing more. */
  async close(): Promise<void> {
    if (this.#stream.signal.aborted) return
    const wasLost = this.ended
    this.ended = true
    if (!wasLost) await this.#farewell('/detach', {})
    this.#stream.abort()
    this.listeners.clear()
  }

  /** The host may be gone already, or too busy to say goodbye. */
  async #farewell(path: string, body: object): Promise<void> {
    const request = { clientId: this.id, ...body }
    await hostRequest(this.descriptor, path, request, FAREWELL_TIMEOUT).catch(() => undefined)
  }

  #holds(context: HostContext): boolean {
    return this.contexts.get(context.target.workspace.daemonFolderId) === context
  }

  /** Forgets a context; its views hear why, unless they asked for it themselves. */
  #drop(context: HostContext, error?: string): boolean {
    if (!this.#holds(context)) return false
    this.contexts.delete(context.target.workspace.daemonFolderId)
    this.#resetActivity(context)
    if (error) this.#lost(context, error)
    for (const [id, listener] of this.listeners) {
      if (listener.context !== context) continue
      this.listeners.delete(id)
      if (error) tell(listener.receive, { ...listener.request, type: 'error', error })
    }
    return true
  }

  #lost({ target: { project } }: HostContext, error: string): void {
    this.#events.filesChanged({ project, files: null, tree: true, error })
  }

  #resetActivity({ activity, target: { project } }: HostContext): void {
    activity.clear()
    this.#events.agentActivity({ type: 'reset', project })
  }

  /** Reads the stream to its end, which is always a failure. */
  async #follow(events: AsyncIterable<HostEvent>, ready: () => void): Promise<never> {
    let isReady = false
    try {
      for await (const event of events) {
        if (event.type === 'ready') {
          isReady = true
          ready()
        } else {
          this.#hear(event)
        }
      }
      throw new Error(LOST)
    } catch (failure) {
      // The host ends the stream of a client that says goodbye, which is no loss.
      const left = this.ended
      this.ended = true
      for (const context of this.contexts.values()) this.#resetActivity(context)
      if (!left) this.#tellLoss(isReady || !(failure instanceof Error) ? LOST : failure.message)
      throw failure
    }
  }

  /** The contexts stay, so that the owner can attach them again on a new connection. */
  #tellLoss(error: string): void {
    for (const context of this.contexts.values()) this.#lost(context, error)
    for (const { request, receive } of this.listeners.values()) {
      tell(receive, { ...request, type: 'error', error })
    }
    this.listeners.clear()
  }

  #hear(event: HostEvent): void {
    switch (event.type) {
      case 'workspace':
        return this.#moved(event.workspace)
      case 'released': {
        const context = this.#contextOf(event.workspace)
        if (context) {
          this.#drop(context, 'This execution context was released. Reconnect explicitly.')
        }
        return
      }
      case 'files':
        return this.#events.filesChanged(event.changes as FileChanges)
      case 'terminal': {
        const terminal = event.event as TerminalEvent
        const listener = this.listeners.get(terminal.subscriptionId)
        return listener && tell(listener.receive, terminal)
      }
      case 'agent-activity':
        return this.#active(event.event as AgentActivityEvent)
    }
  }

  #contextOf(session: unknown): HostContext | undefined {
    return isDaemonFolderSession(session) ? this.contexts.get(session.daemonFolderId) : undefined
  }

  #moved(workspace: unknown): void {
    if (!isDaemonFolderSession(workspace)) throw new Error('Invalid host workspace transition.')
    const context = this.#contextOf(workspace)
    if (!context) return
    context.target = { ...context.target, workspace }
    this.#resetActivity(context)
  }

  #active(event: AgentActivityEvent): void {
    for (const context of this.contexts.values()) {
      if (context.target.project !== event.project) continue
      if (event.type === 'reset') context.activity.clear()
      else context.activity.set(event.workId, event)
      this.#events.agentActivity(event)
    }
  }
}

/** A writing run may take minutes; it has half a minute more to tell how it ended. */
function timeoutOf(method: string, argument: unknown): number {
  if (method !== 'workAgent' || !jsonObject(argument) || argument.action !== 'write') {
    return REQUEST_TIMEOUT
  }
  const { timeoutMs, webTimeoutMs } = AGENT_WRITE_LIMITS
  return (argument.web === true ? webTimeoutMs : timeoutMs) + 30_000
}
