export { createWebLinkPreviews, type WebLinkPreviews } from './previews.ts'
export { type PageToSave, useWebLinkSavesStore } from './saves.ts'
export { default as WebLinkDialog } from './WebLinkDialog.vue'
export { default as WebLinkView } from './WebLinkView.vue'
