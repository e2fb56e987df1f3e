export { default as EditorPage } from './EditorPage.vue'
export { default as EditorViewBar } from './EditorViewBar.vue'
export { default as SettingRow } from './SettingRow.vue'
