/** What enabled plugins make in a Desk, such as a task or an event, from the Desk's own +. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import type { EditorMenuEntry } from '@zarvo/ui/menu'
import { computed, type ComputedRef } from 'vue'
import { type PluginInfo, usePlugins } from '../../plugins/index.ts'

/** What entries begin with that open a plugin's view, and those that run a command of it. */
const VIEW = 'create:'
const COMMAND = 'command:'

function viewItems({ manifest: { id, contributes } }: PluginInfo): EditorMenuEntry[] {
  return (contributes.viewTypes ?? []).flatMap(({ create, icon }) =>
    create ? { id: `${VIEW}${id}:${create.view}`, label: create.title, iconPath: icon.path } : [],
  )
}

function commandItems({ manifest: { id, contributes } }: PluginInfo): EditorMenuEntry[] {
  return (contributes.homeSections ?? []).flatMap(({ create, icon }) =>
    create
      ? { id: `${COMMAND}${id}:${create.command}`, label: create.title, iconPath: icon.path }
      : [],
  )
}

export function usePluginItems(): ComputedRef<EditorMenuEntry[]> {
  const { plugins } = usePlugins()
  return computed(() => {
    const enabled = plugins.value.filter((plugin) => plugin.enabled)
    // What a plugin makes in a view it may offer on Home as well, by a command.
    const others = enabled.filter((plugin) => viewItems(plugin).length === 0)
    return [...enabled.flatMap(viewItems), ...others.flatMap(commandItems)]
  })
}

/** Runs an entry of a plugin for a Desk; answers nothing for entries that are no plugin's. */
export function useDeskPluginRunner() {
  const { manager } = usePlugins()
  return (item: string, { id: workId }: WorkResource): Promise<unknown> | undefined => {
    const prefix = [VIEW, COMMAND].find((each) => item.startsWith(each))
    if (!prefix) return undefined
    const [pluginId = '', name = ''] = item.slice(prefix.length).split(':')
    if (prefix === COMMAND) return manager.execute(pluginId, name, { workId })
    const types = manager.info(pluginId)?.manifest.contributes.viewTypes
    const create = types?.find((type) => type.create?.view === name)?.create
    return manager.openView(pluginId, name, {
      key: name,
      title: create?.title ?? name,
      state: { workId },
    })
  }
}
