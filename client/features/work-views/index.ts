/** Saved views of tasks and records, for the plugins that bring them. */
import { defineAsyncComponent } from 'vue'

export { CATEGORY_ICONS, projectedOccurrence } from './tasks.ts'
export { useWorkViewTypes } from './types.ts'
/** A view as the content of a tab; it loads with the first one. */
export const WorkViewPanel = defineAsyncComponent(() => import('./WorkViewPanel.vue'))
