export { default as EditorConfirmDialog } from './EditorConfirmDialog.vue'
export { default as EditorLargeDialog } from './EditorLargeDialog.vue'
export { default as EditorDialog } from './EditorDialog.vue'
export { openModals, removeModal } from './open-modals.ts'
