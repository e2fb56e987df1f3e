/**
 * The message channels between a page and the shell. The desktop bridge and the local web bridge
 * serve the same methods by these names, and both read here which folder session a method carries.
 */

import { PLUGIN_WORD } from './content/identity.ts'

/** The workspace channels: requests that answer with the result envelope, and two events. */
export const IPC = {
  pluginProcess: 'zarvo:plugin:process',
  restartWorkspace: 'zarvo:workspace:restart',
  workCheckout: 'zarvo:work:checkout',
  sourceRecovery: 'zarvo:source:recovery',
  retrySourceRecovery: 'zarvo:source:retry-recovery',
  resolveSourceRecovery: 'zarvo:source:resolve-recovery',
  gitBranches: 'zarvo:git:branches',
  switchBranch: 'zarvo:git:switch-branch',
  workAgent: 'zarvo:work:agent',
  agentConnections: 'zarvo:agent:connections',
  vault: 'zarvo:vault',
  backups: 'zarvo:backups',
  agentBrowsers: 'zarvo:agent:browsers',
  account: 'zarvo:account',
  imports: 'zarvo:imports',
  calendarSync: 'zarvo:calendar-sync',
  serverFiles: 'zarvo:server-files',
  filesChanged: 'zarvo:project:files-changed',
  agentActivity: 'zarvo:agent:activity',
  listDirectory: 'zarvo:project:list-directory',
  mutateProjectFile: 'zarvo:project:mutate-file',
  readProjectFile: 'zarvo:project:read-file',
  saveProjectFile: 'zarvo:project:save-file',
  projectFileHistory: 'zarvo:project:file-history',
  codeIntelligence: 'zarvo:project:intelligence',
  openProject: 'zarvo:project:open',
  openExecutionEnvironment: 'zarvo:execution:open-environment',
  session: 'zarvo:source:session',
} as const
export type WorkspaceMethod = Exclude<keyof typeof IPC, 'filesChanged' | 'agentActivity'>

/** The terminal channels: two requests of their own, the event, and the ten commands. */
export const TERMINAL_IPC = {
  profiles: 'zarvo:terminal:profiles',
  subscribe: 'zarvo:terminal:subscribe',
  event: 'zarvo:terminal:event',
  terminalList: 'zarvo:terminal:list',
  terminalCreate: 'zarvo:terminal:create',
  terminalAcquire: 'zarvo:terminal:acquire',
  terminalRenew: 'zarvo:terminal:renew',
  terminalRelease: 'zarvo:terminal:release',
  terminalWrite: 'zarvo:terminal:write',
  terminalResize: 'zarvo:terminal:resize',
  terminalAcknowledge: 'zarvo:terminal:acknowledge',
  terminalDetach: 'zarvo:terminal:detach',
  terminalTerminate: 'zarvo:terminal:terminate',
} as const
export type TerminalCommand = Exclude<keyof typeof TERMINAL_IPC, 'profiles' | 'subscribe' | 'event'>

/** The other channels of the shell's windows, by family. */
export const SHELL_IPC = {
  updates: {
    /** Reads the state, and also pushes each change of it. */
    state: 'zarvo:updates:state',
    check: 'zarvo:updates:check',
    channel: 'zarvo:updates:channel',
    review: 'zarvo:updates:review',
    install: 'zarvo:updates:install',
  },
  transcription: {
    prepare: 'zarvo:transcription:prepare',
    start: 'zarvo:transcription:start',
    stop: 'zarvo:transcription:stop',
    access: 'zarvo:transcription:access',
    request: 'zarvo:transcription:request',
    settings: 'zarvo:transcription:settings',
    relaunch: 'zarvo:transcription:relaunch',
    audio: 'zarvo:transcription:audio',
    event: 'zarvo:transcription:event',
  },
  miniRecorder: { state: 'zarvo:mini-recorder:state', open: 'zarvo:mini-recorder:open' },
  mini: { state: 'zarvo:mini:state', drag: 'zarvo:mini:drag' },
  app: { info: 'zarvo:app:info' },
  content: { request: 'zarvo:content' },
  execution: {
    request: 'zarvo:execution',
    subscribe: 'zarvo:execution-subscribe',
    event: 'zarvo:execution-event',
  },
  clientPlugins: {
    request: 'zarvo:client-plugins',
    subscribe: 'zarvo:client-plugins-subscribe',
    event: 'zarvo:client-plugins-event',
  },
  browser: {
    create: 'zarvo:browser:create',
    request: 'zarvo:browser:request',
    dispose: 'zarvo:browser:dispose',
    snapshot: 'zarvo:browser:snapshot',
    event: 'zarvo:browser:event',
    page: 'zarvo:browser:page',
  },
  window: {
    reload: 'zarvo:window:reload',
    ready: 'zarvo:window:ready',
    titleBar: 'zarvo:window:title-bar',
    locale: 'zarvo:locale',
  },
  openLink: { take: 'zarvo:open-link:take', pushed: 'zarvo:open-link' },
} as const

const openingMethods = new Set([
  'session',
  'openProject',
  'openExecutionEnvironment',
  'restartWorkspace',
])

const endpointMethods = new Set([
  'agentConnections',
  'vault',
  'agentBrowsers',
  'backups',
  'account',
  'imports',
  'calendarSync',
  'serverFiles',
])

/** The methods that carry an operation id, so that a repeated request is done only once. */
export const sourceMutations: ReadonlySet<string> = new Set([
  'saveProjectFile',
  'projectFileHistory',
])

/** Whether a method opens a folder session, and is therefore sent without one. */
export function folderBootstrap(method: string): boolean {
  return openingMethods.has(method)
}

/** Whether a method is served for the person, with no folder and no session. */
export function endpointScoped(method: string): boolean {
  return endpointMethods.has(method)
}

/** The UTF-8 bytes of JSON text that one stored value of an installed plugin may hold. */
export const MAX_CLIENT_PLUGIN_DATA_BYTES = 256 * 1024

const clientPluginPattern = new RegExp(`^${PLUGIN_WORD}\\.${PLUGIN_WORD}$`)

export function clientPluginId(value: unknown): value is string {
  return typeof value === 'string' && clientPluginPattern.test(value)
}
