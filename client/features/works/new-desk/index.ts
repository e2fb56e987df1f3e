/** The dialog that makes a Desk. It loads when it is first asked for, with the editor that it needs. */
import { defineAsyncComponent } from 'vue'

export const NewWorkDialog = defineAsyncComponent(() => import('./NewWorkDialog.vue'))
