export { default as FileExplorer } from './FileExplorer.vue'
export type { MutateFolder } from './file-changes.ts'
export type { FolderBridge } from './folder-tree.ts'
