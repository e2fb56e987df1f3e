/**
 * The shell's one client of the local service's host. It finds the folder or environment that each
 * call is about and carries the call there.
 *
 * Calls that may change which host or which folders are attached run one at a time. All others wait
 * only until their folder is found, and what is about terminals and agents not even for that once it
 * is attached: opening a folder or switching a branch must not hold up a key typed in a terminal.
 */

import { setTimeout as pause } from 'node:timers/promises'
import { Queues } from '@zarvo/basics/queue'
import { jsonObject, type JsonObject } from '@zarvo/basics/json'
import { tell } from '@zarvo/basics/listeners'
import { parseBackupCommand } from '@zarvo/contracts/daemon/backup-command'
import { assertFolderSession, isDaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import { DaemonUpdateRequired, ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { LocalReview } from '@zarvo/contracts/daemon/shell'
import {
  WORKSPACE_CALLS,
  type WorkspaceCall,
  type WorkspaceMethod,
} from '@zarvo/contracts/daemon/workspace-calls'
import type {
  AgentActivityEvent,
  FileChanges,
  WorkspaceTarget,
} from '@zarvo/contracts/daemon/workspace-events'
import { type AttachOptions, attachLocalHost } from './attach.ts'
import type { HostConnection, HostContext } from './host-connection.ts'
import { HostLink } from './host-link.ts'
import { HostGone, hostRequest } from './host-request.ts'
import { type FoundContext, HostTerminals } from './host-terminals.ts'
import type { ServiceProgram } from './service-program.ts'
import type { WorkspaceHost } from './workspace-host.ts'

/** What leaving may take, however busy the host is. */
const FAREWELL_TIMEOUT = 2000

/** A connection's local server is downloaded before it is started. */
const INSTALL_TIMEOUT = 360_000

/** The queue of all that may change the connection. */
const HOST = 'host'

export class WorkspaceHostClient implements WorkspaceHost {
  readonly terminals: HostTerminals
  readonly #link: HostLink
  readonly #queues = new Queues()
  #closed: Promise<void> | undefined

  constructor(program: ServiceProgram, options: AttachOptions) {
    this.#link = new HostLink(program, options)
    this.terminals = new HostTerminals(
      (session) => this.#findNow(session),
      () => this.#link.connection,
    )
  }

  async run(method: WorkspaceMethod, argument: unknown, session?: unknown): Promise<unknown> {
    const { route, writes, environment }: WorkspaceCall = WORKSPACE_CALLS[method]
    if (route !== undefined) return this.#askService(method, route, argument)
    const given = session === undefined ? this.#fallback()?.target.workspace : session
    const ask = ({ connection, context }: FoundContext) =>
      connection.request(method, argument, context, given)
    switch (method) {
      case 'openExecutionEnvironment':
        return this.#alone(() => this.#openEnvironment(argument))
      case 'openProject':
        return this.#alone(() => this.#openProject(argument))
      case 'restartWorkspace':
        return this.#alone(() => this.#restart(argument))
      case 'session':
        return this.#alone(async () => sessionOf(await this.#openedFolder()))
      case 'switchBranch':
        return this.#alone(async () => ask(await this.#find(given)))
    }
    if (environment) return ask(await this.#findNow(given))
    const findAndAsk = async () => ask(await this.#alone(() => this.#find(given)))
    if (!writes) return findAndAsk()
    const folder = jsonObject(given) ? String(given.daemonFolderId) : ''
    return this.#queues.run(`files of ${folder}`, findAndAsk)
  }

  /** The listener first hears that anything may have changed in what is open. */
  onFilesChanged(listener: (changes: FileChanges) => void): () => void {
    const { fileListeners, connection } = this.#link
    const stop = fileListeners.add(listener)
    for (const { target } of connection?.contexts.values() ?? []) {
      tell(listener, { project: target.project, files: null, tree: true })
    }
    return stop
  }

  /** The listener first hears what is known of every Desk's agents. */
  onAgentActivity(listener: (event: AgentActivityEvent) => void): () => void {
    const { activityListeners, connection } = this.#link
    const stop = activityListeners.add(listener)
    for (const { activity } of connection?.contexts.values() ?? []) {
      for (const snapshot of activity.values()) tell(listener, snapshot)
    }
    return stop
  }

  reviewLocal(): Promise<LocalReview> {
    return attachLocalHost<'review'>(this.#link.program, this.#link.options, { review: true })
  }

  async stopLocal(instanceId: string | null): Promise<void> {
    const { program, options } = this.#link
    await this.#alone(() => attachLocalHost<'stop'>(program, options, { stop: { instanceId } }))
    await this.close()
  }

  /** Ends within two seconds, whatever still waits for the host; later calls are refused. */
  close(): Promise<void> {
    const leave = async () => {
      await this.#queues.idle(HOST)
      await this.#link.close()
    }
    this.#closed ??= Promise.race([leave(), pause(FAREWELL_TIMEOUT, undefined, { ref: false })])
    return this.#closed
  }

  /** Runs alone among all that may change the connection or what is attached to it. */
  #alone<Result>(work: () => Promise<Result>): Promise<Result> {
    const openOnly = () => {
      if (this.#closed) throw new Error('Workspace is closed.')
    }
    openOnly()
    return this.#queues.run(HOST, async () => {
      openOnly()
      return work()
    })
  }

  #fallback(): HostContext | undefined {
    return this.#link.slot('source') ?? this.#link.slot('environment')
  }

  /** As `#find`, at once when the context is attached on a live connection. */
  async #findNow(session: unknown): Promise<FoundContext> {
    const connection = this.#closed ? undefined : this.#link.connection
    const context = connection?.attached(session)
    if (connection && context) return { connection, context }
    return this.#alone(() => this.#find(session))
  }

  /** The context that a call's folder session names; refuses a session that is not the live one. */
  async #find(session: unknown): Promise<FoundContext> {
    const connection = await this.#link.live()
    const named = isDaemonFolderSession(session) && connection?.contexts.get(session.daemonFolderId)
    const context = named || this.#fallback()
    const found = connection && context ? { connection, context } : await this.#configured()
    assertFolderSession(found.context.target.workspace, session)
    return found
  }

  async #openedFolder(): Promise<FoundContext> {
    const connection = await this.#link.live()
    const context = this.#link.slot('source')
    return connection && context ? { connection, context } : this.#configured()
  }

  /** The folder that the application was started with. */
  #configured(): Promise<FoundContext> {
    const { project } = this.#link.options
    if (!project) throw new Error('Connect an authorized folder before using source tools.')
    return this.#openFolder(project)
  }

  async #openFolder(project: string, restartInstanceId?: string): Promise<FoundContext> {
    const connection = await this.#link.endpoint({ restartInstanceId, project })
    const { parentOrigin } = this.#link.options
    const target = await hostRequest(connection.descriptor, '/open', { project, parentOrigin })
    const context = await this.#link.adopt('source', connection, target as WorkspaceTarget)
    return { connection, context }
  }

  async #openProject(folder: unknown): Promise<unknown> {
    if (typeof folder !== 'string' || !folder.trim()) {
      throw new Error('Enter a local project folder path.')
    }
    return sessionOf(await this.#openFolder(folder))
  }

  /** Attaches the environment; with `reattach`, the very runtime that the window had and no other. */
  async #openEnvironment(argument: unknown): Promise<unknown> {
    const reattach = jsonObject(argument) && jsonObject(argument.reattach) && argument.reattach
    const wanted = reattach ? String(reattach.instanceId) : undefined
    const wish = { existingInstanceId: wanted }
    const live = await this.#link.live(wish)
    const held = [...(live?.contexts.values() ?? [])].find(({ target }) => target.environment)
    if (live && held && (!reattach || isSame(live, held, reattach))) {
      return this.#environment(live, held.target)
    }
    const connection = await this.#link.endpoint(wish)
    if (wanted !== undefined && connection.descriptor.instanceId !== wanted) {
      throw new ExecutionFailure(
        'Local execution was replaced by another instance. Reconnect explicitly.',
        'identity-mismatch',
      )
    }
    const target = await hostRequest(connection.descriptor, '/environment/open', {
      parentOrigin: this.#link.options.parentOrigin,
      ...(reattach && { reattach: { generation: reattach.generation } }),
    })
    return this.#environment(connection, target as WorkspaceTarget)
  }

  async #environment(connection: HostConnection, target: WorkspaceTarget): Promise<unknown> {
    const context = await this.#link.adopt('environment', connection, target)
    return { ...context.target, instanceId: connection.descriptor.instanceId }
  }

  /** Restarts into the pending update, if the person reviewed what that one would end. */
  async #restart(instanceId: unknown): Promise<unknown> {
    const update = this.#link.pendingUpdate
    if (!update) {
      throw new Error('There is no pending workspace update. Reconnect to the project.')
    }
    if (instanceId !== update.instanceId) throw new DaemonUpdateRequired(update)
    if (update.project !== undefined) {
      return sessionOf(await this.#openFolder(update.project, update.instanceId))
    }
    await this.#link.endpoint({ restartInstanceId: update.instanceId })
    this.#link.pendingUpdate = undefined
    return null
  }

  async #askService(method: WorkspaceMethod, route: string, argument: unknown): Promise<unknown> {
    const { connection: last } = this.#link
    const live = last?.ended ? undefined : last
    const type = jsonObject(argument) ? argument.type : undefined
    if (method === 'backups' && type === 'restore') return this.#restoreBackup(argument)
    // What only tells of a running host starts none.
    if (!live && method === 'backups' && type === 'problems') return { problems: [] }
    if (!live && method === 'agentBrowsers') {
      if (type === 'list') return { browsers: [] }
      throw new ExecutionFailure('Local execution is not connected.', 'endpoint-unreachable')
    }
    const { parentOrigin } = this.#link.options
    const body = method === 'imports' ? { argument, parentOrigin } : { argument }
    const installs = method === 'agentConnections' && type === 'add-local'
    const reach = () => this.#alone(() => this.#link.endpoint({}))
    const ask = ({ descriptor }: HostConnection) =>
      hostRequest(descriptor, route, body, installs ? INSTALL_TIMEOUT : undefined)
    const connection = live ?? (await reach())
    try {
      return await ask(connection)
    } catch (failure) {
      if (!(failure instanceof HostGone)) throw failure
      await connection.lose()
      return ask(await reach())
    }
  }

  async #restoreBackup(argument: unknown): Promise<unknown> {
    const command = parseBackupCommand(argument)
    if (command.type !== 'restore') throw new Error('Invalid backup command.')
    const { snapshot, instanceId } = command
    return this.#alone(async () => {
      const { program, options } = this.#link
      const restore = { snapshot, instanceId }
      const { descriptor, restored } = await attachLocalHost<'restore'>(program, options, {
        restore,
      })
      await this.#link.moveTo(descriptor)
      return { restored }
    })
  }
}

/** What the host says of an opened folder beside its session. */
function sessionOf({ connection, context }: FoundContext): Promise<unknown> {
  return connection.request('session', undefined, context)
}

function isSame(
  connection: HostConnection,
  { target }: HostContext,
  reattach: JsonObject,
): boolean {
  return (
    connection.descriptor.instanceId === reattach.instanceId &&
    target.workspace.generation === reattach.generation
  )
}
