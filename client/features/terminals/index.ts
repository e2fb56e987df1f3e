/** This device's terminals: their sessions in the window's tabs, and the lists of them. */
import { defineAsyncComponent } from 'vue'

export { createDeskTerminals, type DeskTerminals } from './desk-terminals.ts'
export { default as TerminalPlace } from './TerminalPlace.vue'
/** Brings the terminal emulator along, which nobody needs who has no terminal. */
export const DeskTerminalSessions = defineAsyncComponent(() => import('./DeskTerminalSessions.vue'))
export { default as WorkTerminals } from './WorkTerminals.vue'
