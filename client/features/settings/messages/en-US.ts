/** The English texts of the settings' navigation. */
import type { BuiltinSection } from '../builtin.ts'

/**
 * All three texts are searched as one: `matchSections` joins them with blanks and folds the
 * result, so the words of a query may be spread over title, description and keywords.
 */
export type SectionTexts = {
  title: string
  description: string
  /** What the section is found by besides, separated by blanks. */
  keywords: string
}

/**
 * The record needs an entry for each built-in id and takes no others. Its keywords serve more than
 * English: `builtinSections` appends them to those of the language in use, so `hotkeys` finds
 * `Atalhos de teclado` as well, and removing a word here removes it from the Portuguese search.
 * Words match as parts of the text, so `key` already finds `hotkeys`.
 */
const sections: Record<BuiltinSection, SectionTexts> = {
  account: {
    title: 'Account',
    description: 'Your Zarvo account: picture, name and sync.',
    keywords: 'account profile avatar picture photo name email sync devices sign in sign out',
  },
  general: {
    title: 'General',
    description: 'Zarvo on this device, at a glance.',
    keywords:
      'version about client desktop browser phone workspace project storage profile local device update updates upgrade channel beta release restart',
  },
  appearance: {
    title: 'Appearance',
    description: 'Make Zarvo feel like yours.',
    keywords: 'color theme light dark font text size palette language locale english portuguese',
  },
  notifications: {
    title: 'Notifications',
    description: 'Choose what reaches you, and where.',
    keywords:
      'notifications notify alerts alert push phone desktop email mention mentions reply replies assignment assigned inbox unread badge sound',
  },
  interface: {
    title: 'Interface',
    description: 'Choose how you move around Zarvo.',
    keywords:
      'sidebar navigation show hide stack stacked drill in back nested inside tree expand collapse Desk list layout panels terminal accessibility screen reader',
  },
  'work-archive': {
    title: 'Archive & trash',
    description: 'Restore an archived or deleted Desk, or delete it permanently.',
    keywords:
      'desk work archive archived unarchive trash deleted delete restore recover purge permanently bin',
  },
  backups: {
    title: 'Backups',
    description: 'Snapshots of Zarvo’s data on this device. Restore one if something went wrong.',
    keywords:
      'backup backups snapshot snapshots restore recover recovery undo data disk storage upgrade',
  },
  shortcuts: {
    title: 'Keyboard shortcuts',
    description: 'Keep your hands on the keyboard.',
    keywords: 'hotkeys keybindings settings save file find search escape',
  },
  connections: {
    title: 'MCP Connections',
    description: 'Connect MCP servers once; every agent in every Desk can use their tools.',
    keywords:
      'mcp server tools oauth sign in linear github notion integrations agents claude codex cursor gemini opencode',
  },
  vault: {
    title: 'Vault',
    description:
      'API keys, OAuth apps and sign-ins your connections use. Values are never shown again.',
    keywords: 'vault secrets api key token password credentials keychain oauth sign in security',
  },
  'agent-browser': {
    title: 'Agent Browser',
    description:
      'Which agents may use your own browsers, such as Chrome or Vivaldi, signed in as you.',
    keywords:
      'agent browser chrome edge brave vivaldi chromium remote debugging cdp allow permission sign in take back revoke web',
  },
  'core-plugins': {
    title: 'Core plugins',
    description:
      'Features that ship with Zarvo. Turn off the ones you don’t use; their data stays.',
    keywords:
      'plugins core built-in enable disable turn off agent tasks calendar links github linear telemetry import extensions',
  },
  'community-plugins': {
    title: 'Community plugins',
    description: 'Plugins you install, saved on this device for every Zarvo window.',
    keywords:
      'plugins community install uninstall browse enable disable update extensions themes kubernetes packages',
  },
  workspace: {
    title: 'Workspace',
    description: 'Members, teamspaces and access.',
    keywords:
      'workspace team teamspace members invite collaborators roles access share shared workspace organization sync',
  },
}

/**
 * Sets the shape that the Portuguese texts must have, since they are typed as `typeof english`. It
 * has no `as const`: literal types would refuse any translated string. In `scopes`, `workspace`
 * does two jobs: with no team it is the option's label, with `noWorkspace` as suffix; with a team
 * called Docs the label is `Docs` and `workspace` becomes the suffix.
 */
export const english = {
  sections,
  groups: { options: 'Options', extensions: 'Extensions', workspace: 'Workspace' },
  plugin: {
    // Stands in only where a plugin's page declares no description of its own.
    description: (plugin: string) => `Settings for ${plugin}.`,
    // Only the label of the group, whose identity is `plugin:` and the plugin's id: two plugins of
    // the same name keep separate groups under equal labels. The search does not look at it.
    group: (plugin: string) => `Plugins > ${plugin}`,
    // Lets a page be found by its plugin even if its title doesn't name it: for a plugin called
    // Notes, `notes plugin` matches a page titled `Sync`.
    keywords: (plugin: string) => `${plugin} plugin`,
  },
  scopes: {
    label: 'Settings scope',
    personal: 'Personal',
    device: 'This device',
    workspace: 'Workspace',
    noWorkspace: 'No workspace yet',
  },
  search: {
    label: 'Search settings',
    placeholder: 'Search settings…',
    // Takes the count as text, whereas `elsewhere` in the navigation holds a number, so it has to
    // be turned into a string first. `3` and `Workspace` give `3 in Workspace`.
    elsewhere: (count: string, scope: string) => `${count} in ${scope}`,
  },
  navigation: {
    personal: 'Personal settings categories',
    workspace: 'Workspace settings categories',
  },
  noMatch: {
    personal: 'No matching personal settings.',
    workspace: 'No matching workspace settings.',
  },
}
