/** The application's own sections, in the order in which Settings lists them. */

export type SettingsScope = 'personal' | 'workspace'

interface Definition {
  id: string
  scope: SettingsScope
  icon: string
  /**
   * Used as a key into `texts.groups`, so a new group needs a label in both languages.
   */
  group: 'options' | 'extensions' | 'workspace'
}

/**
 * `as const` keeps each id as a literal while `satisfies` still checks the entries; annotating the
 * array as `Definition[]` would widen the ids to `string`. The order counts for groups too:
 * `sectionGroups` lists them as they first appear, here options, extensions, workspace.
 */
export const BUILTIN_SETTINGS = [
  { id: 'account', scope: 'personal', icon: 'user', group: 'options' },
  { id: 'general', scope: 'personal', icon: 'settings', group: 'options' },
  { id: 'appearance', scope: 'personal', icon: 'palette', group: 'options' },
  { id: 'notifications', scope: 'personal', icon: 'bell', group: 'options' },
  { id: 'interface', scope: 'personal', icon: 'layout', group: 'options' },
  { id: 'work-archive', scope: 'personal', icon: 'archive', group: 'options' },
  { id: 'backups', scope: 'personal', icon: 'history', group: 'options' },
  { id: 'shortcuts', scope: 'personal', icon: 'keyboard', group: 'options' },
  { id: 'connections', scope: 'personal', icon: 'mcp', group: 'extensions' },
  { id: 'vault', scope: 'personal', icon: 'lock', group: 'extensions' },
  { id: 'agent-browser', scope: 'personal', icon: 'world', group: 'extensions' },
  { id: 'core-plugins', scope: 'personal', icon: 'component', group: 'extensions' },
  { id: 'community-plugins', scope: 'personal', icon: 'download', group: 'extensions' },
  { id: 'workspace', scope: 'workspace', icon: 'users', group: 'workspace' },
] as const satisfies Definition[]

/**
 * A new entry above widens this union, and the `sections` of both languages then fail to
 * type-check until they describe it.
 */
export type BuiltinSection = (typeof BUILTIN_SETTINGS)[number]['id']
