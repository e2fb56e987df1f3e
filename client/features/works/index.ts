/** Desks: their list, the chosen Desk's sidebar, and what people do with a Desk as a whole. */
export { default as WorkArchiveSettings } from './archive/WorkArchiveSettings.vue'
export { default as WorkCards } from './list/WorkCards.vue'
export { NewWorkDialog } from './new-desk/index.ts'
export { default as ContentSidebar } from './sidebar/ContentSidebar.vue'
export { useWorkPinsStore } from './pins.ts'
