export { default as EditorTabs, type EditorTabItem } from './EditorTabs.vue'
