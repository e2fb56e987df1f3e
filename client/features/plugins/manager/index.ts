/** The window's plugins: what is installed, and what of it runs. */
export { type BuiltinPlugin, registrationOf } from './builtins.ts'
export type { PluginInfo, PluginStatus } from './entry.ts'
export { usePluginKeybindings } from './keybindings.ts'
export { PluginManager } from './manager.ts'
export type { MentionGroup } from './mentions.ts'
export type { Broker, BrokerClient, PluginServices } from './services.ts'
export { DaemonPluginStorage, type UnloadablePlugin } from './storage.ts'
export { pluginManagerKey, usePlugins } from './use-plugins.ts'
export { usePluginViewIcon, usePluginViewTitle } from './view-faces.ts'

/** Asks all plugins what a text could mention; this loads with the first that somebody types. */
export const searchMentions: typeof import('./mentions.ts').searchMentions = async (...asked) =>
  (await import('./mentions.ts')).searchMentions(...asked)
