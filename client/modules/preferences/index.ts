/**
 * What the person chose for the window on this device. The choices never leave the device, and the
 * boot screen reads the language among them before anything else has loaded.
 */
export { default as AppearanceSettings } from './AppearanceSettings.vue'
export {
  defaultClientPreferences,
  deskSidebarPlacements,
  interfaceFontSizes,
  mainbarWidthRange,
  sidebarWidthRange,
  type ClientPreferences,
} from './preferences.ts'
export { useClientPreferencesStore } from './store.ts'
