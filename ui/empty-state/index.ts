export { default as EditorEmptyState } from './EditorEmptyState.vue'
