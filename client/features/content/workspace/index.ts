export { default as ContentWorkspace } from './ContentWorkspace.vue'
export type { TabOperations } from './operations.ts'
export type { TabFace } from './tab-faces.ts'
export type { PluginTab, RemoteTab } from './tab-kinds.ts'
