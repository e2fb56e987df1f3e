import { IPC, SHELL_IPC, type WorkspaceMethod } from '@zarvo/contracts/daemon/bridge'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { DesktopBridge } from '@zarvo/modules/daemon-bridge'
import { workspaceClient } from '@zarvo/modules/daemon-bridge/workspace-client'
import { ask, askValue, listen, send, subscribe } from './messages.ts'
import { callChannels, desktopTerminals } from './terminals.ts'

const client = workspaceClient((method, argument, session) =>
  ask<ServiceResult>(callChannels[method], argument ?? null, session),
)

/** A workspace method; what its answer holds is between the local service and the page. */
function call<Value>(method: WorkspaceMethod, argument?: unknown): Promise<ServiceResult<Value>> {
  return client.invoke(method, argument) as Promise<ServiceResult<Value>>
}

const { app, content, execution, clientPlugins, openLink, transcription, updates, window } =
  SHELL_IPC

export const desktopBridge: DesktopBridge = {
  content: { request: (request) => askValue(content.request, request) },
  execution: {
    request: (request) => ask(execution.request, request),
    subscribe: (listener) => subscribe(execution, listener, { type: 'endpoint' }),
  },
  clientPlugins: {
    request: (request) => ask(clientPlugins.request, request),
    subscribe: (listener) => subscribe(clientPlugins, listener, { type: 'changed' }),
  },

  pluginProcess: (request) => call('pluginProcess', request),
  restartWorkspace: (instanceId) => call('restartWorkspace', instanceId),
  workCheckout: (request) => call('workCheckout', request),
  gitBranches: () => call('gitBranches'),
  switchBranch: (request) => call('switchBranch', request),
  sourceRecovery: (id) => call('sourceRecovery', id),
  retrySourceRecovery: (id) => call('retrySourceRecovery', id),
  resolveSourceRecovery: (request) => call('resolveSourceRecovery', request),
  workAgent: (request) => call('workAgent', request),
  agentConnections: (command) => call('agentConnections', command),
  vault: (command) => call('vault', command),
  backups: (command) => call('backups', command),
  agentBrowsers: (command) => call('agentBrowsers', command),
  account: (command) => call('account', command),
  imports: (command) => call('imports', command),
  calendarSync: (command) => call('calendarSync', command),
  serverFiles: (request) => call('serverFiles', request),
  listDirectory: (directory) => call('listDirectory', directory),
  mutateProjectFile: (request) => call('mutateProjectFile', request),
  readProjectFile: (file) => call('readProjectFile', file),
  saveProjectFile: (request) => call('saveProjectFile', request),
  projectFileHistory: (request) => call('projectFileHistory', request),
  codeIntelligence: (request) => call('codeIntelligence', request),
  openProject: (folder) => call('openProject', folder),
  openExecutionEnvironment: (reattach) =>
    call('openExecutionEnvironment', reattach ? { reattach } : {}),
  session: () => call('session'),
  onFilesChanged: (listener) => listen(IPC.filesChanged, listener),
  onAgentActivity: (listener) => listen(IPC.agentActivity, listener),

  terminal: desktopTerminals(client),

  reloadWindow: () => send(window.reload),
  windowReady: () => send(window.ready),
  setLocale: (locale) => send(window.locale, locale),
  setTitleBar: (report) => send(window.titleBar, report),
  appInfo: () => ask(app.info),
  updates: {
    state: () => ask(updates.state),
    check: () => ask(updates.check),
    setChannel: (channel) => ask(updates.channel, channel),
    review: () => ask(updates.review),
    install: (instanceId) => ask(updates.install, instanceId),
    onState: (listener) => listen(updates.state, listener),
  },
  transcription: {
    prepare: (download) => done(transcription.prepare, download),
    start: (id) => done(transcription.start, id),
    audio: (id, channel, samples) => send(transcription.audio, id, channel, samples),
    stop: (id) => done(transcription.stop, id),
    onEvent: (listener) => listen(transcription.event, listener),
    access: () => askValue(transcription.access),
    request: (channel) => askValue(transcription.request, channel),
    openSettings: (channel) => done(transcription.settings, channel),
    relaunch: () => done(transcription.relaunch),
  },
  openLinks: {
    take: () => ask(openLink.take),
    onLink: (listener) => listen(openLink.pushed, listener),
  },
}

/** An ask whose answer says no more than that it was done. */
async function done(channel: string, ...args: unknown[]): Promise<void> {
  await askValue(channel, ...args)
}
