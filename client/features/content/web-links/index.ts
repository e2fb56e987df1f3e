import { defineAsyncComponent } from 'vue'

export { createWebLinkPreviews, type WebLinkPreviews } from './previews.ts'
export { type PageToSave, useWebLinkSavesStore } from './saves.ts'

export const WebLinkView = defineAsyncComponent(() => import('./WebLinkView.vue'))
export const WebLinkDialog = defineAsyncComponent(() => import('./WebLinkDialog.vue'))
