export { default as RelativeTime } from './RelativeTime.vue'
