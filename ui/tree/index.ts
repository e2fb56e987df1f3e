export { default as OutlineTree, type OutlineRow } from './OutlineTree.vue'
export { useRowWindow } from './row-window.ts'
export { default as TreeEmpty } from './TreeEmpty.vue'
export { default as TreeRow } from './TreeRow.vue'
export {
  useTreeKeys,
  type TreeKeyActions,
  type TreeKeyRow,
  type TreeKeys,
} from './use-tree-keys.ts'
