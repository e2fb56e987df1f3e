/**
 * The mounted parts of the window that services and commands act on. Each is there while it is in the
 * page; the component that draws it hands it in.
 */
import type { ActiveView } from '@zarvo/features/content'
import type { ViewInstanceOptions } from '@zarvo/plugin-sdk/view-records'
import type { DockSide } from '@zarvo/ui/dock'
import { shallowReactive } from 'vue'

/** A bar whose activities plugins add to. */
export interface PluginActivities {
  hosts(pluginId: string, activityId: string): boolean
  /** Shows the sidebar of an activity. */
  openView(pluginId: string, activityId: string): void
}

export interface Activities extends PluginActivities {
  openWorkspace(): void
  openTerminals(): void
  openEnvironments(): void
}

/** What the chosen Desk holds, and the ways to make something new in it. */
export interface DeskSidebar {
  newWork(): unknown
  newContent(kind: 'page' | 'folder' | 'file'): unknown
  newCanvas(): unknown
  /** Brings a Desk into sight. */
  revealWork(id: string): unknown
}

/** What belongs to whatever is in front. */
export interface Contextual extends PluginActivities {
  /** There is something to show. */
  readonly available: boolean
  openPanel(id: string): void
  reveal(id: string): void
}

/** The tabs in which content opens. */
export interface TabWorkspace {
  /** Home is the active tab. */
  readonly homeActive: boolean
  showHome(): void
  /** Shows a terminal of this computer, beside another one when a side is given. */
  showResource(paneId: string, referencePaneId?: string, side?: DockSide): void
  closeResource(paneId: string): void
  resourceActive(paneId: string): boolean
  showFolder(): void
  closeFolder(): void
  /** The view of a plugin that is the active tab, with what it was opened for. */
  readonly activePlugin?: ActiveView
  showPluginView(
    pluginId: string,
    viewId: string,
    title: string,
    instance?: ViewInstanceOptions,
  ): void
  hasPluginView(pluginId: string, viewId: string): boolean
  setPluginViewTitle(pluginId: string, viewId: string, key: string | undefined, title: string): void
  closePluginView(pluginId: string, viewId: string, key?: string): void
}

/** The folder that is open in a tab. */
export interface OpenedFolder {
  /** Saves what is typed there. Whether the folder can be left. */
  leave(): Promise<boolean>
}

export interface Regions {
  activities?: Activities
  deskSidebar?: DeskSidebar
  workspace?: TabWorkspace
  contextual?: Contextual
  folder?: OpenedFolder
}

export const createRegions = (): Regions => shallowReactive<Regions>({})
