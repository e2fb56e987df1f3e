/** Agents and terminals: where new ones start. */
import { defineAsyncComponent } from 'vue'

export const NewTerminalSession = defineAsyncComponent(
  () => import('./new-session/NewTerminalSession.vue'),
)
