/** What plugins add to Home. */
import type { PluginHomeSection } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginInfo } from '../plugins/index.ts'

export interface HomeSection extends PluginHomeSection {
  pluginId: string
  key: string
}

/** Today's sections: events before tasks, each in the order of their plugins. */
export function todaySections(plugins: readonly PluginInfo[]): HomeSection[] {
  const sections = plugins
    .filter(({ enabled }) => enabled)
    .flatMap(({ manifest: { id: pluginId, contributes } }) =>
      (contributes.homeSections ?? []).map((section) => ({
        ...section,
        pluginId,
        key: `${pluginId}:${section.id}`,
      })),
    )
  const listing = (source: PluginHomeSection['items']['source']) =>
    sections.filter(({ items }) => items.source === source)
  return [...listing('events'), ...listing('tasks')]
}
