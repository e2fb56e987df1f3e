/**
 * The person's account: the window's copy of it, the screens on the way in, and what shows it in the
 * application.
 */
export { useAttention } from './attention/use-attention.ts'
export { default as SyncStatusItem } from './attention/SyncStatusItem.vue'
export { default as AccountMenu } from './menu/AccountMenu.vue'
export { accountMessages } from './messages/index.ts'
export { useAccountPreferencesStore } from './preferences/index.ts'
export { default as AccountScreen } from './screens/AccountScreen.vue'
export { default as PreparingScreen } from './screens/PreparingScreen.vue'
export { default as RemovedScreen } from './screens/RemovedScreen.vue'
export { default as AccountSettings } from './settings/AccountSettings.vue'
export { default as SignInScreen } from './sign-in/SignInScreen.vue'
export { SYNCING, useAccountStore, type SignInService } from './store/index.ts'
export { default as WaitingScreen } from './screens/WaitingScreen.vue'
