/** The places in the window where plugins show something. Each loads when it is first needed. */
import { defineAsyncComponent } from 'vue'

export const PluginView = defineAsyncComponent(() => import('./PluginView.vue'))
export type { WebLinkCommand } from './types.ts'
export const PluginDialog = defineAsyncComponent(() => import('./PluginDialog.vue'))
export const NoteDock = defineAsyncComponent(() => import('./notes/NoteDock.vue'))
export const NoteSection = defineAsyncComponent(() => import('./notes/NoteSection.vue'))
