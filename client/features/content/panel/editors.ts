/**
 * What shows an item in its tab. Editors are large, and load with the first item that needs them; the
 * next ones show at once, which they could not if each tab declared them anew.
 */
import { defineAsyncComponent } from 'vue'

export const ContentDocument = defineAsyncComponent(() => import('../document/ContentDocument.vue'))
export const ContentCanvas = defineAsyncComponent(() => import('../canvas/ContentCanvas.vue'))
export const FilePanel = defineAsyncComponent(() => import('./FilePanel.vue'))
