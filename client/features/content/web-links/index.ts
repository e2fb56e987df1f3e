export { createWebLinkPreviews, type WebLinkPreviews } from './previews.ts'
export { type PageToSave, useWebLinkSavesStore } from './saves.ts'
