export { default as RuntimeInspector } from './RuntimeInspector.vue'
