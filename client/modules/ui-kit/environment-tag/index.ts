export { default as EnvironmentTag } from './EnvironmentTag.vue'
export { useAvailability } from './availability.ts'
