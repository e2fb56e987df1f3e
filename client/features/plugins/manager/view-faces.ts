/** What stands on the tabs of plugins' views, as long as their plugins are there to say it. */
import type { PluginView } from '@zarvo/plugin-sdk/manifest/types'
import { type PluginPanelRef, pluginPanelRef } from '@zarvo/plugin-sdk/panels'
import { usePlugins } from './use-plugins.ts'

function useDeclaredViews(): (tab: PluginPanelRef) => PluginView | undefined {
  const { plugins } = usePlugins()
  return ({ pluginId, viewId }) =>
    plugins.value
      .find(({ manifest }) => manifest.id === pluginId)
      ?.manifest.contributes.views.find(({ id }) => id === viewId)
}

/** The icon of a tab by the tab's id. */
export function usePluginViewIcon(): (panelId: string) => PluginView['icon'] {
  const declared = useDeclaredViews()
  return (panelId) => {
    const tab = pluginPanelRef(panelId)
    return tab ? declared(tab)?.icon : undefined
  }
}

/** The title of a tab by the tab's id. One of several tabs of a view has the title that its plugin gave it. */
export function usePluginViewTitle(): (panelId: string) => string | undefined {
  const declared = useDeclaredViews()
  return (panelId) => {
    const tab = pluginPanelRef(panelId)
    return tab && tab.key === undefined ? declared(tab)?.title : undefined
  }
}
