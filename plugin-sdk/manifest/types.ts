/** A plugin's manifest, as it is after its check. */
import type { AgentThemes } from '@zarvo/contracts/daemon/agent-themes'
import type { ObjectSchema } from '@zarvo/contracts/daemon/extensions'
import type { Permission } from '../permissions.ts'
import type { PluginThemeToken } from '../theme-tokens.ts'

export interface PluginManifest {
  /** Two words joined by a point: whose plugin it is, and which. */
  id: string
  name: string
  version: string
  apiVersion: 1
  runtime: 'client'
  /** The script that its worker runs. Only a plugin of nothing but themes has none. */
  main?: string
  description?: string
  permissions: Permission[]
  /** The programs that it may start, by their names on the PATH. */
  executables?: string[]
  /** The servers that its worker may reach. For plugins that ship with the application. */
  network?: string[]
  contributes: PluginContributions
  /** By language tag: the translations of the texts that people read. */
  l10n?: Record<string, Translations>
}

/** A text as the manifest writes it, and what it is in another language. */
export type Translations = Record<string, string>

/**
 * Plugins from elsewhere have no keybindings, web link viewers, note docks or note sections, and neither
 * present what is built in nor run it.
 */
export interface PluginContributions {
  commands: PluginCommand[]
  views: PluginView[]
  activities?: PluginActivity[]
  settings?: PluginSettingsPage[]
  viewTypes?: PluginViewType[]
  homeSections?: PluginHomeSection[]
  themes?: PluginTheme[]
  cards?: PluginCardRenderer[]
  fileViewers?: PluginFileViewer[]
  webLinkViewers?: PluginWebLinkViewer[]
  resources?: PluginResource[]
  agentTools?: PluginAgentTool[]
  predicates?: PluginPredicate[]
  noteDocks?: PluginNoteDock[]
  noteSections?: PluginNoteSection[]
  menus?: PluginMenuAction[]
}

/** An outline, drawn in the colour of the text around it. */
export interface IconPath {
  path: string
}

interface Titled {
  id: string
  title: string
}

export interface PluginCommand extends Titled {
  /** Such as `Mod+Shift+K`; Mod is the Command key on a Mac and Ctrl elsewhere. */
  keybinding?: string
  keywords?: string
}

export interface PluginView extends Titled {
  html: string
  icon?: IconPath & { fill?: true }
  /** Drawn in the application's own look. */
  theme?: 'zarvo'
  /** A tab unless given. */
  presentation?: 'dialog'
}

export interface PluginActivity extends Titled {
  icon: IconPath
  view: string
  placement?: 'sidebar' | 'mainbar' | 'contextual'
  tabs?: string[]
  follows?: 'relations' | 'comments'
  tab?: string
}

export interface PluginSettingsPage extends Titled {
  description?: string
  icon?: IconPath
  view: string
}

export interface PluginViewType extends Titled {
  icon: IconPath
  items: { source: 'tasks'; view: string } | { source: 'records'; type: string; view: string }
  view?: string
  create?: { title: string; view: string }
  actions?: (Titled & { view: string })[]
}

export interface PluginHomeSection extends Titled {
  icon: IconPath
  items: { source: 'tasks'; view: string } | { source: 'events' | 'agents' }
  create?: { title: string; command: string }
}

export interface PluginTheme extends Titled {
  colorScheme: 'light' | 'dark'
  tokens: Partial<Record<PluginThemeToken, string>>
  agentThemes?: AgentThemes
}

export interface PluginCardRenderer extends Titled {
  view: string
  match?: { extensions: string[]; contentIncludes?: string }
  filePreview?: boolean
}

export interface PluginFileViewer extends Titled {
  view: string
  extensions: string[]
}

export interface PluginWebLinkViewer extends Titled {
  view: string
}

/** Records that the plugin owns, or a kind of the application's own that it presents. */
export type PluginResource = PluginRecordType | PluginBuiltinType

interface ResourceLook {
  type: string
  title: string
  icon: IconPath
  /** Where a record opens, also from where it is mentioned. */
  view?: string
}

export interface PluginRecordType extends ResourceLook {
  builtin?: undefined
  schema: ObjectSchema
  titleField: string
  searchFields?: string[]
  mention?: boolean | { search: true }
  agents?: { read?: boolean; write?: boolean }
  markdown?: string
}

export interface PluginBuiltinType extends ResourceLook {
  builtin: string
  mention?: boolean
}

export interface PluginAgentTool {
  name: string
  description: string
  access: 'read' | 'write' | 'execute'
  inputSchema: ObjectSchema
  handler: string
}

export interface PluginPredicate {
  code: string
  label: string
  inverseLabel: string
}

export interface PluginNoteSection {
  id: string
  view: string
  on: 'notes' | 'ruzavures'
  fields?: string[]
}

export interface PluginNoteDock extends PluginNoteSection {
  place: 'start' | 'fill'
}

export interface PluginMenuAction extends Titled {
  place: 'event'
  command: string
  icon?: string
}
