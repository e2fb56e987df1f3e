/** Plugins in the window, and the activity bar that their activities share with the window's own. */
export { default as CommunityPluginsSettings } from './catalog/CommunityPluginsSettings.vue'
export { shortcutLabel } from './chords.ts'
export * from './host/index.ts'
export * from './manager/index.ts'
export * from './renderers.ts'
export { pluginRuntimes } from './runtime/runtime.ts'
export { default as ThemePicker } from './themes/ThemePicker.vue'
export * from './views/index.ts'
