export { useAccountPreferencesStore } from './store.ts'
