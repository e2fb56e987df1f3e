/** What the window and a plugin's worker say to each other, through the page that holds the worker. */
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginViewInstance } from '@zarvo/plugin-sdk/worker-api'

/** The families that tell of changes, as their messages are called. */
export type PluginNews =
  | 'agent'
  | 'task'
  | 'calendar'
  | 'record'
  | 'bases'
  | 'meeting'
  | 'relation'
  | 'comment'
  | 'inbox'
  | 'usage'

/** What the window says. The page itself keeps `terminate`. */
export type ToWorker =
  | { kind: 'initialize'; code: string; manifest: PluginManifest; locale: string; core: boolean }
  | { kind: 'response'; id: number; value?: unknown; error?: string }
  | { kind: 'invoke'; id: number; command: string; arg?: unknown }
  | { kind: 'mentions'; id: number; type: string; query: string; workId: string }
  | { kind: 'view'; view: string; message: unknown; instance: PluginViewInstance }
  | { kind: 'view-close'; view: string; instance: PluginViewInstance }
  | { kind: `${PluginNews}-event`; event: unknown }
  | { kind: 'locale'; locale: string }
  | { kind: 'dispose' }

/** What the worker says. The plugin's code can say anything, so the window checks each field. */
export type FromWorker =
  | { kind: 'request'; id: number; method: string; args: unknown[] }
  | { kind: 'result'; id: number; error?: string }
  | { kind: 'mentions-result'; id: number; value?: unknown; error?: string }
  | { kind: 'ready' }
  | { kind: 'fatal' | 'log'; message: string }
  | { kind: 'disposed' }
