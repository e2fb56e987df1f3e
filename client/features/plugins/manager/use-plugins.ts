/** The window's plugins for what is drawn in it, as they are at the moment. */
import { inject, type InjectionKey, onScopeDispose, type ShallowRef, shallowRef } from 'vue'
import type { PluginInfo } from './entry.ts'
import type { PluginManager } from './manager.ts'
import type { UnloadablePlugin } from './storage.ts'

export const pluginManagerKey: InjectionKey<PluginManager> = Symbol('plugin-manager')

export interface Plugins {
  manager: PluginManager
  plugins: Readonly<ShallowRef<readonly PluginInfo[]>>
  unloadable: Readonly<ShallowRef<readonly UnloadablePlugin[]>>
}

export function usePlugins(): Plugins {
  const manager = inject(pluginManagerKey)
  if (!manager) throw new Error('Missing plugin manager.')
  const plugins = shallowRef(manager.list())
  const unloadable = shallowRef(manager.unloadablePlugins())
  onScopeDispose(
    manager.subscribe(() => {
      plugins.value = manager.list()
      unloadable.value = manager.unloadablePlugins()
    }),
  )
  return { manager, plugins, unloadable }
}
