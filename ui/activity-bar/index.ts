export { default as ActivityBar } from './ActivityBar.vue'
export type { ActivityItem } from './items.ts'
