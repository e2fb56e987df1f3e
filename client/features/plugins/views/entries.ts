/** What the activity bars read of installed plugins, and the places that this comes to in each bar. */

interface PluginActivity {
  id: string
  title: string
  icon: { path: string }
  /** The plugin's view that draws the sidebar. */
  view: string
  placement?: 'sidebar' | 'mainbar' | 'contextual'
  /** On the left: a view that opens as a tab when the activity is chosen. */
  tab?: string
  /** In context: the views for whose tabs the activity is there. */
  tabs?: readonly string[]
  /** In context: it is there while what is in front has this. */
  follows?: FocusKind
}

export interface PluginWithActivities {
  enabled: boolean
  /** In the interface language. */
  manifest: {
    id: string
    contributes: {
      views: readonly { id: string; title: string }[]
      activities?: readonly PluginActivity[]
    }
  }
  /** How much is unread, by activity. */
  badges: Readonly<Record<string, number>>
}

export type FocusKind = 'relations' | 'comments'

/** The view that a sidebar shows. */
export interface ViewReference {
  pluginId: string
  viewId: string
}

export interface ActivityEntry extends ViewReference {
  key: string
  sidebarId: string
  title: string
  iconPath: string
  activityId: string
  /** As wide as the list of Desks. */
  isWide: boolean
  badge: number
  tab?: { viewId: string; title: string }
}

/** The activities of enabled plugins at the window's left. */
export function activityEntries(plugins: readonly PluginWithActivities[]): ActivityEntry[] {
  return activitiesOf(plugins)
    .filter(({ activity }) => activity.placement !== 'contextual')
    .map(({ plugin, activity }) => {
      const { id, title, placement, tab, view } = activity
      const { manifest, badges } = plugin
      const tabTitle = manifest.contributes.views.find((each) => each.id === tab)?.title
      return {
        ...placeOf(manifest.id, activity),
        sidebarId: `sidebar:${manifest.id}:${id}`,
        activityId: id,
        viewId: view,
        isWide: placement === 'mainbar',
        badge: badges[id] ?? 0,
        ...(tab !== undefined && { tab: { viewId: tab, title: tabTitle ?? title } }),
      }
    })
}

/** Something that the window itself shows beside what it is about. */
export interface ContextualPanel {
  id: string
  title: string
  icon: string
}

export interface ContextualEntry {
  key: string
  sidebarId: string
  title: string
  icon?: string
  iconPath?: string
  /** For an activity of a plugin. */
  plugin?: ViewReference & { activityId: string }
  /** For a panel of the window: its id. */
  panel?: string
}

export interface Context {
  plugins: readonly PluginWithActivities[]
  panels: readonly ContextualPanel[]
  /** The plugin's view whose tab is in front. */
  activeTab?: ViewReference
  /** What the item in front has. */
  focus: Partial<Record<FocusKind, unknown>>
}

/** What can be shown beside whatever is in front now: activities of plugins, then the window's panels. */
export function contextualEntries({
  plugins,
  panels,
  activeTab,
  focus,
}: Context): ContextualEntry[] {
  const isOffered = (pluginId: string, { placement, tabs, follows }: PluginActivity) =>
    placement === 'contextual' &&
    (!tabs || (activeTab?.pluginId === pluginId && tabs.includes(activeTab.viewId))) &&
    (!follows || Boolean(focus[follows]))
  return [
    ...activitiesOf(plugins)
      .filter(({ plugin, activity }) => isOffered(plugin.manifest.id, activity))
      .map(({ plugin: { manifest }, activity }) => {
        const { pluginId, ...place } = placeOf(manifest.id, activity)
        return {
          ...place,
          sidebarId: `contextual-sidebar:${pluginId}:${activity.id}`,
          plugin: { pluginId, activityId: activity.id, viewId: activity.view },
        }
      }),
    ...panels.map(({ id, title, icon }) => ({
      key: `panel:${id}`,
      sidebarId: `contextual-sidebar:${id}`,
      title,
      icon,
      panel: id,
    })),
  ]
}

const activitiesOf = (plugins: readonly PluginWithActivities[]) =>
  plugins
    .filter(({ enabled }) => enabled)
    .flatMap((plugin) =>
      (plugin.manifest.contributes.activities ?? []).map((activity) => ({ plugin, activity })),
    )

const placeOf = (pluginId: string, { id, title, icon }: PluginActivity) => ({
  key: `plugin:${pluginId}:${id}`,
  pluginId,
  title,
  iconPath: icon.path,
})
