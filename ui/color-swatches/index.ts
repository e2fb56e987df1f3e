export { default as ColorSwatches } from './ColorSwatches.vue'
