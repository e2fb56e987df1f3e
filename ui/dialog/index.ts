export { default as EditorConfirmDialog } from './EditorConfirmDialog.vue'
export { default as EditorLargeDialog } from './EditorLargeDialog.vue'
export { default as EditorDialog } from './EditorDialog.vue'
export { openModals } from './open-modals.ts'
