/** The window's plugins for what is drawn in it, as they are at the moment. */
import { inject, type InjectionKey, type ShallowRef, shallowRef } from 'vue'
import type { PluginInfo } from './entry.ts'
import type { PluginManager } from './manager.ts'
import type { UnloadablePlugin } from './storage.ts'

export const pluginManagerKey: InjectionKey<PluginManager> = Symbol('plugin-manager')

export interface Plugins {
  manager: PluginManager
  plugins: Readonly<ShallowRef<readonly PluginInfo[]>>
  unloadable: Readonly<ShallowRef<readonly UnloadablePlugin[]>>
}

const shared = new WeakMap<PluginManager, Plugins>()

/**
 * All who look at the plugins share one copy of their list, which is made anew at every change. Whoever
 * provides the manager has to name it.
 */
export function usePlugins(given?: PluginManager): Plugins {
  const manager = given ?? inject(pluginManagerKey)
  if (!manager) throw new Error('Missing plugin manager.')
  const known = shared.get(manager)
  if (known) return known
  const plugins = shallowRef(manager.list())
  const unloadable = shallowRef(manager.unloadablePlugins())
  manager.subscribe(() => {
    plugins.value = manager.list()
    unloadable.value = manager.unloadablePlugins()
  })
  const live = { manager, plugins, unloadable }
  shared.set(manager, live)
  return live
}
