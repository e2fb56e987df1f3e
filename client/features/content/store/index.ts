export { type ContentStore, useContentStore } from './content-store.ts'
export { currentVersionOf, type VersionReference } from './files.ts'
export type { ListedContent } from './layers.ts'
export type { ContentFields, ListChange } from './lists.ts'
