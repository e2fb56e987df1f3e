export { default as MermaidDiagram } from './MermaidDiagram.vue'
