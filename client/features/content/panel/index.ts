export { default as ContentPanel } from './ContentPanel.vue'
export { default as FirstDesk } from './FirstDesk.vue'
