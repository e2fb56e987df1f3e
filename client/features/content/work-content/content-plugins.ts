/** What enabled plugins say of content: the types that they keep, and the views that show an item. */
import { contentRecordKind } from '@zarvo/contracts/daemon'
import type { IconPath, PluginContributions } from '@zarvo/plugin-sdk/manifest/types'

export interface PluginMentions {
  /** The plugin's name. */
  plugin: string
  kind: string
  icon: IconPath
  titleField: string
  results: { title: string; fields: Record<string, unknown>; detail?: string }[]
  /** Why there are none. */
  notice?: string
}

/** The window's plugins, as far as content needs them. */
export interface ContentPlugins {
  /** Those that are on, in their order and in the interface language. */
  enabled: () => readonly { id: string; contributes: PluginContributions }[]
  openView: (
    pluginId: string,
    viewId: string,
    instance: { key: string; title: string; state: unknown },
  ) => Promise<void>
  searchMentions: (workId: string, text: string) => Promise<readonly PluginMentions[]>
}

export interface ContentType {
  pluginId: string
  /** The kind of its items. */
  kind: string
  title: string
  icon: IconPath
  isBuiltin: boolean
  isMentioned: boolean
  view?: string
}

export const contentTypes = (plugins: ContentPlugins): ContentType[] =>
  plugins.enabled().flatMap(({ id: pluginId, contributes }) =>
    (contributes.resources ?? []).map(({ type, title, icon, builtin, mention, view }) => ({
      pluginId,
      kind: builtin ?? contentRecordKind(pluginId, type),
      title,
      icon,
      isBuiltin: builtin !== undefined,
      isMentioned: Boolean(mention),
      ...(view !== undefined && { view }),
    })),
  )

/** The view that shows one item of a list of tasks or records, which saved views bring. */
export function itemView(
  plugins: ContentPlugins,
  kind: string,
): { pluginId: string; view: string } | undefined {
  for (const { id: pluginId, contributes } of plugins.enabled()) {
    for (const { items } of contributes.viewTypes ?? []) {
      const listed = items.source === 'tasks' ? 'task' : contentRecordKind(pluginId, items.type)
      if (listed === kind) return { pluginId, view: items.view }
    }
  }
  return undefined
}
