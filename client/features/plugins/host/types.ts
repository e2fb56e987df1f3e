/** How the window shows a view of a plugin, and what it hears of it. */
import type { JsonObject } from '@zarvo/basics/json'
import type { DockEvent } from '@zarvo/plugin-sdk/view-api'
import type { HeaderAction, PluginDockState } from '@zarvo/plugin-sdk/view-records'

/** The saved link that a view shows. The window reads only whether it can be changed. */
export interface ShownWebLink extends JsonObject {
  editable: boolean
}

export interface WebLinkCommand {
  type: 'update' | 'open-external'
  url: string
}

export interface PluginViewProps {
  pluginId: string
  viewId: string
  /** What the view is opened for. */
  context?: object
  /** The file that a file viewer shows. */
  file?: Uint8Array
  webLink?: ShownWebLink
  /** Changes the link, or opens an address outside of the application. */
  webLinkRequest?: (command: WebLinkCommand) => unknown
  /** Browser tabs stand inside the view, also where the window could draw them over itself. */
  embeddedBrowser?: boolean
  /** The view is all there is in a dialog. */
  dialog?: boolean
  /** Its owner shows the view's heading actions. */
  header?: boolean
  /** The view covers the window while a sheet is open in it. */
  liftSheets?: boolean
  dock?: boolean
  section?: boolean
}

export interface PluginViewEvents {
  close: []
  header: [actions: HeaderAction[]]
  /** Its document has loaded and shows. */
  painted: []
  dock: [state: PluginDockState]
  /** It asks for its card in another dock. */
  dockShow: []
  dockAct: [from: string, id: string]
  section: [state: { height: number }]
}

/** What its owner can ask of a view. */
export interface PluginViewHandle {
  /** Runs a heading action; what opens of it stands below the button. */
  headerAction(id: string, button: Element): void
  dockEvent(event: DockEvent): void
}
