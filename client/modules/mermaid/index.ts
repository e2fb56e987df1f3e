export { default as MermaidDiagram } from './MermaidDiagram.vue'
export { mermaidNodeRect, resolveMermaidNode, withMermaidPosition } from './nodes.ts'
export { createMermaidScene, type MermaidScene, type SceneNode } from './scene.ts'
