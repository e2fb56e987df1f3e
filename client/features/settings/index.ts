/** How Settings are organised: their sections, the search among them, and the list to choose from. */
export { BUILTIN_SETTINGS, type BuiltinSection, type SettingsScope } from './builtin.ts'
export { settingsMessages } from './messages/index.ts'
export {
  useSettingsNavigation,
  type SettingsNavigation,
  type SettingsNavigationOptions,
  type SettingsScopeOption,
  type SettingsWorkspaces,
} from './navigation.ts'
export type { PluginWithSettings, SettingsGroup, SettingsSection } from './sections.ts'
export { default as SettingsSidebar } from './SettingsSidebar.vue'
