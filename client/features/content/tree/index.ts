/** A Desk's notes and files as a tree. */
export { default as DocsTree } from './DocsTree.vue'
export { docsActions } from './docs-actions.ts'
export { useDocsDrop } from './use-docs-drop.ts'
export { useResourceEditing } from './use-resource-editing.ts'
