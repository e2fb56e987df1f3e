/** What the window gives to its plugins. A window without a service leaves it out. */
import type { PluginManifest, PluginTheme } from '@zarvo/plugin-sdk/manifest/types'
import type { UsageEventName, UsageProperties } from '@zarvo/plugin-sdk/usage-events'
import type { ViewInstanceOptions } from '@zarvo/plugin-sdk/view-records'
import type { PluginWork } from '@zarvo/plugin-sdk/worker-api'

/** What answers a family of requests while a plugin runs. */
export interface Broker {
  request(method: string, args: unknown[]): Promise<unknown>
  dispose(): unknown
}

/** The plugin that a broker is opened for, once for each of its runs. */
export interface BrokerClient {
  manifest: PluginManifest
  /** It ships with the application, and its messages have no limits. */
  core: boolean
  /** Tells the plugin what changed. */
  emit(event: unknown): void
}

type OpenBroker = (client: BrokerClient) => Broker | Promise<Broker>

export type BrokerService =
  | 'openAgents'
  | 'openTasks'
  | 'openCalendar'
  | 'openCalendarSync'
  | 'openSearch'
  | 'openRecords'
  | 'openBases'
  | 'openMeetings'
  | 'openRelations'
  | 'openComments'
  | 'openInbox'
  | 'openConnections'
  | 'openImports'
  | 'openUsage'
  | 'openFolder'
  | 'openProcesses'

/** A Desk that plugins may know of. */
export interface OfferedWork extends PluginWork {
  /** It lies in the person's own store. */
  personal: boolean
}

/** Where a view of a plugin goes: a sidebar, a page of Settings, or else a tab. */
export interface ViewPlacement {
  pluginId: string
  viewId: string
  title: string
  activityId?: string
  settingsId?: string
  instance?: ViewInstanceOptions
}

/** One of the window's own commands. */
export interface WindowCommand {
  id: string
  title: string
  keybinding?: string
  keywords?: string
}

export interface PluginServices extends Partial<Record<BrokerService, OpenBroker>> {
  /** Applies a theme, or the window's own look. */
  applyTheme(theme: PluginTheme | undefined): void
  recordUsage<Name extends UsageEventName>(name: Name, properties: UsageProperties<Name>): void
  /** Shows a notice of the plugins. */
  notify(message: string): void
  openView?(view: ViewPlacement): unknown
  openDialog?(pluginId: string, viewId: string, instance: ViewInstanceOptions): unknown
  /** Whether the person is in Settings, where they also turn plugins off. */
  isInSettings?(): boolean
  setViewTitle?(pluginId: string, viewId: string, key: string, title: string): unknown
  closeView?(pluginId: string, viewId: string, key?: string): unknown
  coreCommands?: { list(): WindowCommand[]; run(id: string): Promise<unknown> }
  /** The Desk that the window shows. */
  selection?(): { id: string; title: string } | undefined
  works?(): OfferedWork[]
  openWork?(id: string): unknown
  /** Resolves with whether the person saved the page. */
  saveWebLink?(page: { url: string; title?: string }): Promise<boolean>
  previewWebLink?(url: string): Promise<Record<string, unknown> | undefined>
}
