/** A running plugin as the window holds it, whatever it runs in. */
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'
import type { PluginViewInstance } from '@zarvo/plugin-sdk/worker-api'
import type { PluginNews } from '../sandbox/messages.ts'

export interface PluginRuntime {
  /** Settles once: when the plugin has started, or with the reason why it did not. */
  readonly ready: Promise<void>
  /** Runs a command, until its handler has ended. */
  invoke(command: string, argument?: unknown): Promise<void>
  /** Searches what can be mentioned; null when the plugin has no search for the type. */
  mentions(type: string, query: string, workId: string): Promise<unknown>
  /** Hands on what one of the plugin's views says. */
  send(view: string, message: unknown, instance: PluginViewInstance): void
  closeView(view: string, instance: PluginViewInstance): void
  tell(news: PluginNews, event: unknown): void
  localeChange(locale: string): void
  dispose(): Promise<void>
}

export interface PluginRuntimeOptions {
  /** It may reach the servers that the build gives it. */
  network: boolean
  /** It ships with the application, and has no limits. */
  core: boolean
  locale: string
  /** Answers what the plugin asks for, or fails with a sentence for its author. */
  request(method: string, args: unknown[]): Promise<unknown>
  /** Called once when the plugin cannot go on. */
  failed(message: string): void
  log(message: string): void
}

export type CreatePluginRuntime = (
  bundle: PluginBundle,
  options: PluginRuntimeOptions,
) => PluginRuntime
