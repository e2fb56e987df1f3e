/** Has the window show a view where it belongs: in Settings, a sidebar, a dialog or a tab. */
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import type { ViewInstanceOptions } from '@zarvo/plugin-sdk/view-records'
import type { pluginManagerMessages } from './messages.ts'
import type { PluginServices } from './services.ts'

interface Around {
  services: PluginServices
  /**
   * The texts of one language, as the messages function returns them, not that function itself.
   */
  texts: ReturnType<typeof pluginManagerMessages>
}

/** The manifest is in the interface language. */
export async function presentView(
  { services: { openView, openDialog }, texts }: Around,
  { id: pluginId, contributes }: PluginManifest,
  viewId: string,
  instance?: ViewInstanceOptions,
): Promise<void> {
  const { views, activities, settings } = contributes
  const view = views.find((declared) => declared.id === viewId)
  // A viewId that matches no declared view gives an empty title.
  const title = view?.title ?? ''
  const activityId = activities?.find((activity) => activity.view === viewId)?.id
  const settingsId = settings?.find((page) => page.view === viewId)?.id
  // One match is enough: a view shown by an activity or a settings page takes no instance, though
  // it still opens without one.
  if (instance && (activityId ?? settingsId) !== undefined) {
    throw new Error('Only docked plugin views open keyed instances.')
  }
  if (view?.presentation === 'dialog') {
    if (!openDialog) throw new Error('Plugin dialogs are unavailable.')
    // Without an instance the dialog gets one keyed by the view's own id, with no state.
    await openDialog(pluginId, viewId, instance ?? { key: viewId, title, state: null })
    return
  }
  if (!openView) throw new Error(texts.viewUnavailable)
  // When both ids are undefined, the view goes to a tab.
  await openView({ pluginId, viewId, title, activityId, settingsId, instance })
}
