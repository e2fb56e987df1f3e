/** The places in the window where plugins show something. Each loads when it is first needed. */
import { defineAsyncComponent } from 'vue'

export const PluginView = defineAsyncComponent(() => import('./PluginView.vue'))
export type { WebLinkCommand } from './types.ts'
