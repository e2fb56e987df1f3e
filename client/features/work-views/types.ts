/** Which saved views there can be: enabled plugins bring their types. */
import { contentRecordKind } from '@zarvo/contracts/daemon'
import type { WorkViewSource } from '@zarvo/contracts/daemon/content/work-views'
import type { PluginViewType } from '@zarvo/plugin-sdk/manifest/types'
import { useMessages } from '@zarvo/ui/messages'
import { computed } from 'vue'
import { newViewId } from '../content/index.ts'
import { type PluginInfo, type PluginManager, usePlugins } from '../plugins/index.ts'
import { viewMessages } from './messages/index.ts'

export interface WorkViewType {
  source: WorkViewSource
  title: string
  iconPath: string
  pluginId: string
  /** What it lists, and the plugin's view that shows one of them. */
  items: PluginViewType['items']
  /** The icon of the records that it lists. */
  itemIconPath?: string
  /** The plugin's own view of everything that a Desk has of this. */
  view?: { id: string; title: string }
  create?: PluginViewType['create']
  actions?: PluginViewType['actions']
}

function typesOf({ manifest: { id, contributes } }: PluginInfo): WorkViewType[] {
  return (contributes.viewTypes ?? []).map(({ title, icon, items, view, create, actions }) => {
    const record =
      items.source === 'records' && contributes.resources?.find(({ type }) => type === items.type)
    return {
      source: items.source === 'tasks' ? 'tasks' : contentRecordKind(id, items.type),
      title,
      iconPath: icon.path,
      pluginId: id,
      items,
      ...(record && record.icon && { itemIconPath: record.icon.path }),
      ...(view && {
        view: {
          id: view,
          title: contributes.views.find((declared) => declared.id === view)?.title ?? title,
        },
      }),
      ...(create && { create }),
      ...(actions && { actions }),
    }
  })
}

export function useWorkViewTypes(manager?: PluginManager) {
  const texts = useMessages(viewMessages)
  const { plugins } = usePlugins(manager)
  /** Of two plugins that list the same, the first counts. */
  const types = computed(() => {
    const bySource = new Map<WorkViewSource, WorkViewType>()
    for (const type of plugins.value.filter(({ enabled }) => enabled).flatMap(typesOf)) {
      if (!bySource.has(type.source)) bySource.set(type.source, type)
    }
    return [...bySource.values()]
  })

  return {
    types,
    find: (source: WorkViewSource) => types.value.find((type) => type.source === source),
    menu: computed(() =>
      types.value.map(({ source, title, iconPath }) => ({
        id: newViewId(source),
        label: title,
        group: texts.value.newView,
        iconPath,
      })),
    ),
  }
}
