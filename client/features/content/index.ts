/** Content for other features: the window's store of it, and the navigation that reads and writes it. */
export * from './navigation/index.ts'
export { type ContentStore, useContentStore } from './store/index.ts'
