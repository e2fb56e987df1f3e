export { createWebLinkPreviews, type WebLinkPreviews } from './previews.ts'
