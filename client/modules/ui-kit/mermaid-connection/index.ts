export { default as MermaidConnectionPopover } from './MermaidConnectionPopover.vue'
