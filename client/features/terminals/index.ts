/** This device's terminals: their sessions in the window's tabs, and the lists of them. */
import { defineAsyncComponent } from 'vue'

export type { DeskTerminals } from './desk-terminals.ts'
export { type HomeTerminals, type RecentTerminal, recentTerminals } from './recent-terminals.ts'
export type { TerminalServers } from './server-terminals.ts'
export { useTerminalRenames } from './terminal-renames.ts'
/** Brings the terminal emulator along, which nobody needs who has no terminal. */
export const DeskTerminalSessions = defineAsyncComponent(() => import('./DeskTerminalSessions.vue'))
export const TerminalPlace = defineAsyncComponent(() => import('./TerminalPlace.vue'))
export const TerminalsActivity = defineAsyncComponent(() => import('./TerminalsActivity.vue'))

export const loadDeskTerminals = async () =>
  (await import('./desk-terminals.ts')).createDeskTerminals
