/** The Git changes of a folder. */
import { defineAsyncComponent } from 'vue'

export const CheckoutChanges = defineAsyncComponent(() => import('./CheckoutChanges.vue'))
export type { CheckoutBridge } from './use-changes.ts'
