/**
 * The message channels between a page and the shell, beside those of the workspace calls.
 */

import { PLUGIN_WORD } from './content/identity.ts'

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
/** What the host answers about terminals. */
export type TerminalMethod = TerminalCommand | 'terminalProfiles' | 'terminalSubscribe'

/** The channels of the shell's windows, by family. */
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

/** The UTF-8 bytes of JSON text that one stored value of an installed plugin may hold. */
export const MAX_CLIENT_PLUGIN_DATA_BYTES = 256 * 1024

const clientPluginPattern = new RegExp(`^${PLUGIN_WORD}\\.${PLUGIN_WORD}$`)

export function clientPluginId(value: unknown): value is string {
  return typeof value === 'string' && clientPluginPattern.test(value)
}
