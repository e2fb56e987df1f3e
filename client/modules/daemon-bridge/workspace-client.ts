/**
 * Holds the folder sessions that the local service handed out and stamps the right one onto every
 * workspace call, so that a save begun in one folder can never land in the folder opened a moment
 * later. The shell's bridge script and the page over the local web bridge each have one, and differ
 * only in how a call is sent.
 */
import type { TerminalMethod } from '@zarvo/contracts/daemon/bridge'
import {
  isDaemonFolderSession,
  type DaemonFolderSession,
} from '@zarvo/contracts/daemon/daemon-folder'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import {
  endpointScoped,
  environmentScoped,
  folderBootstrap,
  sourceMutations,
  workspaceMethods,
  type WorkspaceCalls,
  type WorkspaceMethod,
} from '@zarvo/contracts/daemon/workspace-calls'

/** What a call hears that belongs to a folder while none is open. */
export const NO_FOLDER = 'Open the project before using workspace services.'

export type ClientMethod = WorkspaceMethod | TerminalMethod

export type SendWorkspaceCall = (
  method: ClientMethod,
  argument: unknown,
  session: DaemonFolderSession | null,
) => Promise<ServiceResult>

export interface WorkspaceClient {
  invoke(method: ClientMethod, argument?: unknown): Promise<ServiceResult>
  /** The session that a call would carry now; by default that of the execution environment. */
  session(method?: ClientMethod): DaemonFolderSession | null
}

interface Context {
  session: DaemonFolderSession | null
  /** Counts the calls that open or change the session: only the latest may set it. */
  changes: number
}

export function workspaceClient(send: SendWorkspaceCall): WorkspaceClient {
  /** The folder opened for source tools, and this device's execution environment. */
  const source: Context = { session: null, changes: 0 }
  const environment: Context = { session: null, changes: 0 }
  const stamp = operationStamp()

  const contextOf = (method: ClientMethod) => (environmentScoped(method) ? environment : source)

  /** Takes the session out of an answer that may change it, unless a newer change has begun. */
  function adopt(context: Context, order: number, result: ServiceResult): ServiceResult {
    if (!result.ok || !result.value || order !== context.changes) return result
    const { workspace } = result.value as { workspace?: unknown }
    if (!isDaemonFolderSession(workspace)) {
      return refusal('Invalid workspace session. Restart the host and reconnect.')
    }
    context.session = { ...workspace }
    return result
  }

  return {
    session: (method = 'terminalList') =>
      endpointScoped(method) || folderBootstrap(method) ? null : contextOf(method).session,

    async invoke(method, argument) {
      if (endpointScoped(method)) return send(method, argument, null)

      const context = contextOf(method)
      const opening = folderBootstrap(method)
      if (!opening && !context.session) {
        return refusal(NO_FOLDER)
      }
      const payload = sourceMutations.has(method) ? stamp(argument) : argument
      if (!opening && method !== 'switchBranch') return send(method, payload, context.session)

      const order = ++context.changes
      return adopt(context, order, await send(method, payload, opening ? null : context.session))
    },
  }
}

/** Every workspace call as a function, as both bridges offer them to the page. */
export function workspaceCalls({ invoke }: WorkspaceClient): WorkspaceCalls {
  const calls = workspaceMethods.map((method) => [
    method,
    (argument?: unknown) => invoke(method, argument),
  ])
  return {
    ...(Object.fromEntries(calls) as WorkspaceCalls),
    openExecutionEnvironment: (reattach) =>
      invoke('openExecutionEnvironment', reattach ? { reattach } : {}) as ReturnType<
        WorkspaceCalls['openExecutionEnvironment']
      >,
  }
}

/**
 * Gives a save its operation id, the same one whenever the same object is sent again, so that a
 * repeated save is carried out only once.
 */
export function operationStamp(): (argument: unknown) => unknown {
  const ids = new WeakMap<object, string>()
  return (argument) => {
    if (typeof argument !== 'object' || argument === null) return argument
    const own = 'operationId' in argument ? argument.operationId : undefined
    const operationId = typeof own === 'string' ? own : (ids.get(argument) ?? crypto.randomUUID())
    ids.set(argument, operationId)
    return { ...argument, operationId }
  }
}

const refusal = (error: string): ServiceResult => ({ ok: false, error })
