export { ageOf } from './age.ts'
export { default as RelativeTime } from './RelativeTime.vue'
export { useNow } from './use-now.ts'
