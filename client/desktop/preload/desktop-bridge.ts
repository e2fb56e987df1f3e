/*
 * Builds the object through which the interface page reaches the shell, turning method calls into
 * messages on named channels. The helper chosen decides how a call ends: `ask` hands back the
 * handler's answer as it is, `askValue` opens a result envelope and throws its error, and `send`
 * waits for nothing. Listeners get back a function that removes them. The workspace calls and the
 * terminals share one client.
 */
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import { IPC } from '@zarvo/contracts/daemon/workspace-calls'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { DesktopBridge } from '@zarvo/modules/daemon-bridge'
import { workspaceCalls, workspaceClient } from '@zarvo/modules/daemon-bridge/workspace-client'
import { ask, askValue, listen, send, subscribe } from './messages.ts'
import { callChannels, desktopTerminals } from './terminals.ts'

/**
 * A missing argument travels as null, so that the session keeps its place as the second one. The
 * client receives the result envelope unopened.
 */
const client = workspaceClient((method, argument, session) =>
  ask<ServiceResult>(callChannels[method], argument ?? null, session),
)

const { app, content, execution, clientPlugins, openLink, transcription, updates, window } =
  SHELL_IPC

export const desktopBridge: DesktopBridge = {
  content: { request: (request) => askValue(content.request, request) },
  execution: {
    request: (request) => ask(execution.request, request),
    // If the shell refuses the subscription, the listener hears this `endpoint` event once, as
    // though the shell had pushed it.
    subscribe: (listener) => subscribe(execution, listener, { type: 'endpoint' }),
  },
  clientPlugins: {
    request: (request) => ask(clientPlugins.request, request),
    subscribe: (listener) => subscribe(clientPlugins, listener, { type: 'changed' }),
  },

  ...workspaceCalls(client),
  onFilesChanged: (listener) => listen(IPC.filesChanged, listener),
  onAgentActivity: (listener) => listen(IPC.agentActivity, listener),

  terminal: desktopTerminals(client),

  reloadWindow: () => send(window.reload),
  windowReady: () => send(window.ready),
  setLocale: (locale) => send(window.locale, locale),
  setTitleBar: (report) => send(window.titleBar, report),
  appInfo: () => ask(app.info),
  updates: {
    // The same channel serves both directions: the page asks on it here, and `onState` hears what
    // the shell pushes on it.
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
    // Frames go one way, without an answer, so a frame that the shell turns down raises no error
    // here.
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
  // The wait matters although the value is dropped: a failed envelope throws here and so rejects
  // the caller's promise.
  await askValue(channel, ...args)
}
