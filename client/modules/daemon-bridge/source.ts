/**
 * The workspace API: folders, files, branches, agents' work and the account's services. It is the
 * desktop bridge where the shell has installed one, and the same operations over the local web
 * bridge elsewhere.
 */
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { sourceMutations } from '@zarvo/contracts/daemon/workspace-calls'
import { subscribeAgentActivity } from './agent-activity.ts'
import { subscribeBridgeEvents } from './bridge-events.ts'
import type { DesktopBridge, FileChanges, SourceBridge } from './desktop-bridge.ts'
import { browserBridgeFetch, wordLostRequest } from './web-bridge.ts'
import {
  operationStamp,
  workspaceCalls,
  workspaceClient,
  type SendWorkspaceCall,
} from './workspace-client.ts'

export const browserWorkspaceRequest: SendWorkspaceCall = async (method, argument, session) => {
  const response = await browserBridgeFetch(method, {
    headers: { 'X-Zarvo-Workspace': JSON.stringify(session) },
    value: argument ?? null,
  }).catch(wordLostRequest)
  if (!response.ok) {
    throw new Error(`Local source bridge returned ${response.status}. Reload the editor.`)
  }
  return (await response.json()) as ServiceResult
}

export const browserWorkspace = workspaceClient(browserWorkspaceRequest)

export function subscribeFileChanges(listener: (changes: FileChanges) => void): () => void {
  return subscribeBridgeEvents('files', (event) => listener(event as FileChanges))
}

export function browserBridge(): SourceBridge {
  return {
    ...workspaceCalls(browserWorkspace),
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
  const calls = desktop as unknown as Record<string, (argument: unknown) => unknown>
  const saves = [...sourceMutations].map((method) => [
    method,
    (argument: unknown) => calls[method]?.(stamp(argument)),
  ])
  return { ...desktop, ...Object.fromEntries(saves) }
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
