/** The saved views of Notes & Files, which plugins know how to list. */
import { savedViewsKey } from '@zarvo/features/content'
import type { PluginManager } from '@zarvo/features/plugins'
import { useWorkViewTypes, WorkViewPanel } from '@zarvo/features/work-views'
import { provide } from 'vue'

export function provideSavedViews(plugins: PluginManager): void {
  const { find, menu } = useWorkViewTypes(plugins)
  provide(savedViewsKey, { panel: WorkViewPanel, find, menu })
}
