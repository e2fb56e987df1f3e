/**
 * The person's account: the window's copy of it, the screens on the way in, and what shows it in the
 * application.
 */
import { defineAsyncComponent } from 'vue'

export { useAttention } from './attention/use-attention.ts'
export { default as SyncStatusItem } from './attention/SyncStatusItem.vue'
export { default as AccountMenu } from './menu/AccountMenu.vue'
export { accountMessages } from './messages/index.ts'
export { useAccountPreferencesStore } from './preferences/index.ts'
export { default as AccountScreen } from './screens/AccountScreen.vue'
export { default as AccountSettings } from './settings/AccountSettings.vue'
export { SYNCING, useAccountStore, type SignInService } from './store/index.ts'
export { default as WaitingScreen } from './screens/WaitingScreen.vue'

/** Nearly everybody is in when the window opens, and never sees these. */
export const SignInScreen = defineAsyncComponent(() => import('./sign-in/SignInScreen.vue'))
export const PreparingScreen = defineAsyncComponent(() => import('./screens/PreparingScreen.vue'))
export const RemovedScreen = defineAsyncComponent(() => import('./screens/RemovedScreen.vue'))
