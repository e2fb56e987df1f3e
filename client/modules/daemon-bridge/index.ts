/**
 * How the interface reaches the local service. Each bridge offers the same operations in the
 * desktop window, through the shell, and in an ordinary browser, through the local web bridge, so
 * that stores and views never know which road they use.
 */
export { contentBridge, type ContentBridge } from './content.ts'
export { executionBridge, type ExecutionBridge } from './execution.ts'
export { clientPluginBridge, type ClientPluginBridge } from './plugin-storage.ts'
export { sourceBridge, reloadEditor } from './source.ts'
export type * from './desktop-bridge.ts'
export { onPageRefused, type PageRefusal, wordLostScreens } from './web-bridge.ts'
export { NO_FOLDER } from './workspace-client.ts'
