/** Where the views of plugins go in the window: a page of Settings, a sidebar, a dialog or a tab. */
import type { PluginServices } from '@zarvo/features/plugins'
import { useMessages } from '@zarvo/ui/messages'
import { shallowReactive } from 'vue'
import { shellMessages } from '../messages.ts'
import type { Regions } from './regions.ts'
import type { SettingsState } from './settings.ts'

/** A view that stands over the window, alone. */
export interface PluginDialogRequest {
  /** Tells one request from the next. */
  number: number
  pluginId: string
  viewId: string
  title: string
  context: { kind: 'instance'; key: string; state: unknown }
}

/**
 * Regions are looked up in each call and not kept, because the component that draws a part hands
 * it in and the part may be gone later.
 */
export function createPluginViews(regions: Regions, settings: SettingsState) {
  const texts = useMessages(shellMessages)
  let dialogs = 0
  const places = shallowReactive({ dialog: undefined as PluginDialogRequest | undefined })

  // For calls that cannot go on without the tabs. Renaming and closing a view use `?.` instead and
  // do nothing while there are none.
  function tabs() {
    if (!regions.workspace) throw new Error(texts.value.plugins.desksLoading)
    return regions.workspace
  }

  const services = {
    openView({ pluginId, viewId, title, activityId, settingsId, instance }) {
      // A settings id wins over an activity id. With plugin `zarvo.tasks` and settings id
      // `general`, the section is `plugin:zarvo.tasks:general`.
      if (settingsId !== undefined) return settings.open(`plugin:${pluginId}:${settingsId}`)
      settings.close()
      if (activityId === undefined) {
        return tabs().showPluginView(pluginId, viewId, title, instance)
      }
      const { activities, contextual } = regions
      // The contextual bar is asked first; the activity bar takes whatever that one does not host,
      // without being asked.
      const host = contextual?.hosts(pluginId, activityId) ? contextual : activities
      if (!host) throw new Error(texts.value.plugins.activityBar)
      host.openView(pluginId, activityId)
    },
    openDialog(pluginId, viewId, { key, title, state }) {
      const context = { kind: 'instance', key, state: state ?? null } as const
      // A new request replaces the one that shows. The object is replaced whole, since `places` is
      // only shallowly reactive.
      places.dialog = { number: ++dialogs, pluginId, viewId, title, context }
    },
    setViewTitle: (pluginId, viewId, key, title) =>
      regions.workspace?.setPluginViewTitle(pluginId, viewId, key, title),
    isInSettings: () => settings.isOpen,
    closeView: (pluginId, viewId, key) => regions.workspace?.closePluginView(pluginId, viewId, key),
  } satisfies Partial<PluginServices>

  // Assigning onto `places` keeps its reactive proxy; a spread copy would hold `dialog` as it was
  // at this moment.
  return Object.assign(places, {
    services,
    /** An activity's own tab, unless it is open already. */
    openActivityTab(pluginId: string, viewId: string, title: string) {
      const { workspace } = regions
      if (!workspace?.hasPluginView(pluginId, viewId))
        tabs().showPluginView(pluginId, viewId, title)
    },
  })
}
