export { default as EnvironmentTag } from './EnvironmentTag.vue'
