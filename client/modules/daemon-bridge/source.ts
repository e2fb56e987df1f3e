/**
 * The workspace API: folders, files, branches, agents' work and the account's services. It is the
 * desktop bridge where the shell has installed one, and the same operations over the local web
 * bridge elsewhere.
 */
import type { WorkspaceMethod } from '@zarvo/contracts/daemon/bridge'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { subscribeAgentActivity } from './agent-activity.ts'
import { subscribeBridgeEvents } from './bridge-events.ts'
import type { DesktopBridge, FileChanges, SourceBridge } from './desktop-bridge.ts'
import { browserBridgeFetch } from './web-bridge.ts'
import { operationStamp, workspaceClient, type SendWorkspaceCall } from './workspace-client.ts'

export const browserWorkspaceRequest: SendWorkspaceCall = async (method, argument, session) => {
  const response = await browserBridgeFetch(method, {
    headers: { 'Content-Type': 'application/json', 'X-Zarvo-Workspace': JSON.stringify(session) },
    body: JSON.stringify(argument ?? null),
  })
  if (!response.ok) {
    throw new Error(`Local source bridge returned ${response.status}. Reload the editor.`)
  }
  return (await response.json()) as ServiceResult
}

export const browserWorkspace = workspaceClient(browserWorkspaceRequest)

export function subscribeFileChanges(listener: (changes: FileChanges) => void): () => void {
  return subscribeBridgeEvents('files', (event) => listener(event as FileChanges))
}

const PLAIN_METHODS = [
  'pluginProcess',
  'restartWorkspace',
  'workCheckout',
  'gitBranches',
  'switchBranch',
  'sourceRecovery',
  'retrySourceRecovery',
  'resolveSourceRecovery',
  'workAgent',
  'agentConnections',
  'vault',
  'backups',
  'agentBrowsers',
  'account',
  'imports',
  'calendarSync',
  'serverFiles',
  'listDirectory',
  'mutateProjectFile',
  'readProjectFile',
  'saveProjectFile',
  'projectFileHistory',
  'codeIntelligence',
  'openProject',
  'session',
] as const satisfies WorkspaceMethod[]

export function browserBridge(): SourceBridge {
  const calls = PLAIN_METHODS.map((method) => [
    method,
    (argument?: unknown) => browserWorkspace.invoke(method, argument),
  ])
  return {
    ...(Object.fromEntries(calls) as Pick<SourceBridge, (typeof PLAIN_METHODS)[number]>),
    openExecutionEnvironment: (reattach) =>
      browserWorkspace.invoke(
        'openExecutionEnvironment',
        reattach ? { reattach } : {},
      ) as ReturnType<SourceBridge['openExecutionEnvironment']>,
    onFilesChanged: subscribeFileChanges,
    onAgentActivity: subscribeAgentActivity,
  }
}

/**
 * Arguments are copied on their way to the bridge script, which could therefore not tell a save
 * that is repeated from a new one. The operation id is given here, where the object is still the
 * caller's own.
 */
function stampSaves(desktop: DesktopBridge): SourceBridge {
  const stamp = operationStamp()
  return {
    ...desktop,
    saveProjectFile: (request) => desktop.saveProjectFile(stamp(request) as object),
    projectFileHistory: (request) => desktop.projectFileHistory(stamp(request) as object),
  }
}

const bridges = new WeakMap<object, SourceBridge>()

/** The page's workspace API; the choice of the road is made once for a window. */
export function sourceBridge(): SourceBridge {
  const road = window.zarvo ?? window
  const bridge = bridges.get(road) ?? (window.zarvo ? stampSaves(window.zarvo) : browserBridge())
  bridges.set(road, bridge)
  return bridge
}

/** The shell refuses a navigation that the page starts itself, so the window is asked to reload. */
export function reloadEditor(): void {
  if (window.zarvo) window.zarvo.reloadWindow()
  else location.reload()
}
