export { default as ContentSaveStatus } from './ContentSaveStatus.vue'
