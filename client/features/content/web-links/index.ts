import { defineAsyncComponent } from 'vue'

export { createWebLinkPreviews, type WebLinkPreviews } from './previews.ts'
export { type PageToSave, useWebLinkSavesStore } from './saves.ts'
export { default as WebLinkView } from './WebLinkView.vue'

export const WebLinkDialog = defineAsyncComponent(() => import('./WebLinkDialog.vue'))
