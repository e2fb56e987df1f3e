export { default as ContentDocument } from './ContentDocument.vue'
