/** Whether a package from elsewhere may come in beside the plugins that are there. */
import { agentToolPrefix } from '@zarvo/contracts/daemon/agent-tools'
import { pluginsShareTools } from '@zarvo/plugin-sdk/manifest/agent-contributions'
import { pluginUsesBuiltins, pluginUsesBundledAccess } from '@zarvo/plugin-sdk/manifest/manifest'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import type { pluginManagerMessages } from './messages.ts'

export const MOST_PLUGINS = 32

export interface InstalledPlugins {
  /** The ids of all that are saved, also of those that don't load. */
  ids: readonly string[]
  manifests: readonly PluginManifest[]
  isCore(id: string): boolean
}

export function checkPackage(
  manifest: PluginManifest,
  { ids, manifests, isCore }: InstalledPlugins,
  texts: ReturnType<typeof pluginManagerMessages>,
): void {
  const { id, name } = manifest
  if (!ids.includes(id) && ids.length >= MOST_PLUGINS) throw new Error(texts.profileLimit)
  if (isCore(id)) throw new Error(texts.coreReplace(name))
  if (pluginUsesBuiltins(manifest)) throw new Error(texts.builtins)
  if (pluginUsesBundledAccess(manifest)) throw new Error(texts.bundledAccess)
  const other = manifests.find((installed) => pluginsShareTools(installed, manifest))
  if (other) throw new Error(texts.toolPrefix(name, agentToolPrefix(id), other.name))
}
