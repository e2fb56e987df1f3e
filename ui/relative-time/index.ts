export { default as RelativeTime } from './RelativeTime.vue'
export { useNow } from './use-now.ts'
