export { createDock, type Dock, type DockTab } from './dock.ts'
export { default as EditorDock } from './EditorDock.vue'
export type { Box, DockGroup, DockPlace, DockSide, Size } from './layout.ts'
export {
  coveredBy,
  type DockTarget,
  type DropPoint,
  sideAt,
  styleOf,
  underPoint,
} from './places.ts'
export { leavesContent } from './leave-key.ts'
export type { DockLayout } from './saved.ts'
export { dockTabCloseTargets } from './tab-menu.ts'
